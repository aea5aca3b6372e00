import { useQuery } from '@tanstack/react-query';
import type { StockAdjustment } from '@zarvo/native-contract/books/stock-adjustments/stock-adjustments';
import { splitBatches } from '@zarvo/values/batch-dates';
import { DateInput } from '~/kit/fields/date-input/date-input';
import { Field } from '~/kit/fields/field';
import { SelectField } from '~/kit/fields/select';
import { TextField } from '~/kit/fields/text-field';
import { formatReportQuantity } from '~/kit/figures/formats';
import { LineFact } from '../entry-line';
import { ItemSelect } from '../item-select';
import { QuantityField } from '../quantity-field';
import { batchChoices } from '../stock-entries';
import { itemMastersQuery } from '../stock-queries';
import { withQuantity } from './model';

interface AdjustmentFieldsProps {
  entry: StockAdjustment;
  /** More was counted than the books had. */
  isFound: boolean;
  onChange: (changes: Partial<StockAdjustment>) => void;
}

export function AdjustmentFields({ entry, isFound, onChange }: AdjustmentFieldsProps) {
  const { data: items = [] } = useQuery(itemMastersQuery);
  const item = items.find(({ id }) => id === entry.product);
  const isNew = entry.id === '';
  const hasBatches = splitBatches(item?.batches).numbered.length > 0 || entry.stock_batch !== '';
  return (
    <>
      <ItemSelect
        label="Product"
        width="24rem"
        required
        begins={isNew}
        placeholder={entry.item_name || 'Choose a product'}
        value={entry.product}
        valueLabel={entry.item_name}
        onChoose={product => onChange({ product, stock_batch: '' })}
      />
      <Field label="Date" name="adjustment_date" width="9.5rem">
        <DateInput
          required
          data-autofocus={isNew ? undefined : ''}
          value={entry.adjustment_date}
          onChange={({ target }) => onChange({ adjustment_date: target.value })}
        />
      </Field>
      <QuantityField
        label={isFound ? 'Qty added' : 'Qty lost'}
        name="quantity_change"
        required
        value={entry.quantity_change}
        onChange={typed => onChange(withQuantity(typed, isFound))}
      />
      {hasBatches && (
        <SelectField
          label="Batch"
          name="stock_batch"
          fieldWidth="20rem"
          value={entry.stock_batch}
          options={batchChoices(item?.batches, {
            value: entry.stock_batch,
            number: entry.batch_number,
            withStock: true,
          })}
          onValueChange={stock_batch => onChange({ stock_batch })}
        />
      )}
      <TextField
        label="Note"
        name="narration"
        fieldWidth="20rem"
        value={entry.narration}
        onChange={({ target }) => onChange({ narration: target.value })}
      />
      {item && <LineFact>In stock {formatReportQuantity(item.quantity_on_hand)}</LineFact>}
    </>
  );
}
