import { useQuery } from '@tanstack/react-query';
import { useMemo } from 'react';
import { SearchableSelect } from '~/kit/choose/searchable-select';
import { Field } from '~/kit/fields/field';
import { itemMastersQuery } from './stock-queries';

interface ItemSelectProps {
  id?: string;
  label?: string;
  width: string;
  value: string;
  /** The item's name, for one that isn't listed. */
  valueLabel?: string;
  placeholder?: string;
  disabled?: boolean;
  required?: boolean;
  /** The name of no item, where a list may show all of them. */
  clearLabel?: string;
  /** The screen or the form begins at this field. */
  begins?: boolean;
  onChoose: (id: string) => void;
}

/** Chooses one of the items in stock; the charges of bills aren't offered. */
export function ItemSelect(props: ItemSelectProps) {
  const { label = 'Item', placeholder = 'Choose an item', clearLabel, begins = false } = props;
  const { data, isPending } = useQuery(itemMastersQuery);
  const options = useMemo(
    () =>
      (data ?? [])
        .filter(({ entry_type }) => entry_type === 'ITEM')
        .map(({ id, name, sku, company_name, technical_name }) => ({
          value: id,
          label: name,
          description: sku,
          keywords: [company_name, technical_name].filter(Boolean).join(' '),
        })),
    [data],
  );
  return (
    <div data-autofocus={begins ? '' : undefined} style={{ maxWidth: '100%' }}>
      <Field label={label} htmlFor={props.id} width={props.width}>
        <SearchableSelect
          options={options}
          loading={isPending}
          value={props.value}
          // An item that was merged into another one may still stand in an address.
          valueLabel={props.valueLabel || (data && 'Deleted item')}
          disabled={props.disabled}
          required={props.required}
          placeholder={placeholder}
          allowClear={clearLabel !== undefined}
          clearLabel={clearLabel}
          onValueChange={props.onChoose}
        />
      </Field>
    </div>
  );
}
