import { useQuery } from '@tanstack/react-query';
import { formatBatchDate, parseBatchDate, splitBatches, tidyBatchDate } from '@zarvo/values/batch-dates';
import { useMemo } from 'react';
import { SearchableSelect } from '~/kit/choose/searchable-select';
import { Field } from '~/kit/fields/field';
import { SelectField } from '~/kit/fields/select';
import { TextField } from '~/kit/fields/text-field';
import { ranksByType, recordPickerOptions } from '~/masters/account-lookup';
import { accountsQuery, accountTypesQuery } from '~/masters/account-queries';
import { EntryItemFields } from '../entry-item-fields';
import { LineBreak } from '../entry-line';
import { QuantityField } from '../quantity-field';
import { batchChoices } from '../stock-entries';
import { withConversionBasis } from '../stock-operations';
import { itemMastersQuery } from '../stock-queries';
import { chooseBatch, chooseProduct, type GoodsEntry, NEW_BATCH, typedQuantity } from './model';

interface GoodsFieldsProps {
  entry: GoodsEntry;
  onChange: (changes: Partial<GoodsEntry>) => void;
}

export function GoodsFields({ entry, onChange }: GoodsFieldsProps) {
  const { isPending } = useQuery(accountsQuery);
  const text = (name: 'document_reference' | 'reference' | 'narration', label: string, width: string) => (
    <TextField
      label={label}
      name={name}
      fieldWidth={width}
      value={entry[name]}
      onChange={({ target }) => onChange({ [name]: target.value })}
    />
  );
  return (
    <>
      <EntryItemFields
        entry={entry}
        isReady={!isPending}
        dateName="movement_date"
        date={entry.movement_date}
        onDate={movement_date => onChange({ movement_date })}
        onProduct={(product, item) => onChange(chooseProduct(entry, product, item))}
      >
        <QuantityField
          label="Qty"
          name="quantity_change"
          required
          value={entry.quantity_change}
          onChange={typed => onChange({ quantity_change: typedQuantity(entry, typed) })}
        />
        <QuantityField
          label="Cases"
          name="case_quantity"
          width="8rem"
          value={entry.case_quantity}
          onChange={typed =>
            onChange(withConversionBasis(entry, { case_quantity: typedQuantity(entry, typed) }))
          }
        />
        <QuantityField
          // Another item brings its own number, and with it a new field.
          key={entry.product}
          label="Per case"
          name="pieces_per_case"
          width="8rem"
          step="1"
          value={entry.pieces_per_case}
          onChange={typed => onChange(withConversionBasis(entry, { pieces_per_case: Number(typed) || 0 }))}
        />
      </EntryItemFields>
      <LineBreak />
      <PartySelect entry={entry} onChange={onChange} />
      {text('document_reference', 'D.C. No', '11rem')}
      {text('reference', 'Ref', '9rem')}
      <BatchFields entry={entry} onChange={onChange} />
      <QuantityField
        label="Quoted price"
        name="quoted_unit_price"
        width="12rem"
        placeholder="Not recorded"
        value={entry.quoted_unit_price}
        onChange={typed => onChange({ quoted_unit_price: Number(typed) || 0 })}
      />
      {text('narration', 'Note', '16rem')}
    </>
  );
}

function PartySelect({ entry, onChange }: GoodsFieldsProps) {
  const { data: accounts, isPending } = useQuery(accountsQuery);
  const { data: types, isPending: awaitsTypes } = useQuery(accountTypesQuery);
  const party = entry.business_purpose.startsWith('purchase') ? 'Supplier' : 'Customer';
  const options = useMemo(
    () => recordPickerOptions(accounts ?? [], ranksByType(types ?? [], party)),
    [accounts, types, party],
  );
  const choose = (id: string) => {
    const account = accounts?.find(other => other.id === id);
    const party_name = account?.display_name || account?.trade_name || entry.party_name;
    onChange({ party_account: id, party_name: id ? party_name : '' });
  };
  return (
    <Field label="Party" width="22rem">
      <SearchableSelect
        aria-label="Party account"
        options={options}
        loading={isPending || awaitsTypes}
        value={entry.party_account}
        valueLabel={entry.party_name}
        placeholder={entry.party_name || 'Supplier or customer'}
        allowClear
        clearLabel="No account"
        onValueChange={choose}
      />
    </Field>
  );
}

function BatchFields({ entry, onChange }: GoodsFieldsProps) {
  const { data: items = [] } = useQuery(itemMastersQuery);
  const item = items.find(({ id }) => id === entry.product);
  const isTyped = entry.stock_batch === NEW_BATCH;
  const { noBatch } = splitBatches(item?.batches);
  const value = entry.stock_batch === noBatch?.id ? '' : entry.stock_batch;
  const choices = batchChoices(item?.batches, {
    value: isTyped ? '' : value,
    number: entry.batch_number,
    withStock: false,
  });
  const isReceipt = entry.movement_type === 'receipt';
  const date = (name: 'manufactured' | 'expiry', label: string) => (
    <TextField
      label={label}
      name={name}
      fieldWidth="9.5rem"
      placeholder="DD/MM/YYYY"
      maxLength={10}
      aria-invalid={(entry[name] !== '' && !parseBatchDate(entry[name])) || undefined}
      value={formatBatchDate(entry[name])}
      onChange={({ target }) => onChange({ [name]: target.value })}
      onBlur={({ target }) => {
        const date = tidyBatchDate(target.value);
        if (date !== target.value) onChange({ [name]: date });
      }}
    />
  );
  return (
    <>
      <SelectField
        label="Batch"
        name="stock_batch"
        fieldWidth="16rem"
        value={value}
        options={isReceipt ? [...choices, { value: NEW_BATCH, label: 'New batch…' }] : choices}
        onValueChange={batch => onChange(chooseBatch(batch, item))}
      />
      {isTyped && (
        <>
          <TextField
            label="Batch no"
            name="batch_number"
            fieldWidth="11rem"
            value={entry.batch_number}
            onChange={({ target }) => onChange({ batch_number: target.value.toUpperCase() })}
          />
          {date('manufactured', 'Mfg')}
          {date('expiry', 'Exp')}
        </>
      )}
    </>
  );
}
