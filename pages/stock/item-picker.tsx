/*
 * A field for choosing one stock item, with its company, page and stock beside the name. The
 * caller owns both the items and the chosen id: the items are turned into sorted options for the
 * lookup, and a choice goes straight back through onSelect without being kept here.
 */
import type { StockItem } from '@zarvo/native-contract/books/items/items';
import { useMemo } from 'react';
import type { PickOption } from '~/kit/choose/fuzzy-search';
import { Lookup } from '~/kit/choose/lookup';
import type { LookupColumn } from '~/kit/choose/lookup-rows';
import { optionsByLabel } from '~/kit/choose/option-order';
import { Field } from '~/kit/fields/field';
import { formatReportQuantity } from '~/kit/figures/formats';
import { useFreshLookups } from '~/masters/fresh-lookups';
import styles from './item-picker.module.css';
import { itemMastersQuery } from './stock-queries';

interface ItemOption extends PickOption {
  company: string;
  page: string;
  onHand: number;
}

const COLUMNS: readonly LookupColumn<ItemOption>[] = [
  { key: 'item', title: 'Item', width: 'minmax(0, 1fr)', render: option => option.label },
  { key: 'company', title: 'Company', width: '9rem', render: option => option.company },
  { key: 'page', title: 'Page', width: '3.5rem', align: 'right', render: option => option.page },
  {
    key: 'stock',
    title: 'Stock',
    width: '4.5rem',
    align: 'right',
    // Only a stock below zero is marked: -3 gets the class, 0 doesn't.
    render: ({ onHand }) => (
      <span className={onHand < 0 ? styles.belowZero : undefined}>{formatReportQuantity(onHand)}</span>
    ),
  },
];

/**
 * Made once outside the component, so that the hook gets the same array on each render.
 */
const LOOKED_UP = [itemMastersQuery.queryKey];

interface ItemPickerProps {
  id: string;
  label?: string;
  items: readonly StockItem[];
  loading: boolean;
  /** The chosen item's id, and its name for as long as the items don't tell it. */
  value: string;
  name: string;
  autoFocus: boolean;
  onSelect: (item: PickOption) => void;
}

/** Chooses the one item that a report is about. */
export function ItemPicker(props: ItemPickerProps) {
  const { id, label = 'Item', items, loading, value, name, autoFocus, onSelect } = props;
  const refresh = useFreshLookups(LOOKED_UP);
  // Sorted again whenever items is another array, so a caller should pass the same one until its
  // content changes.
  const options = useMemo(() => optionsByLabel(items.map(itemOption)), [items]);
  return (
    <Field label={label} htmlFor={id} width="26rem">
      <Lookup
        id={id}
        columns={COLUMNS}
        panelWidth={640}
        placeholder={`Type the ${label.toLowerCase()} name (F2 lists all)`}
        data-autofocus={autoFocus ? '' : undefined}
        data-enter-advance=""
        options={options}
        value={value}
        label={name}
        loading={loading}
        onRefresh={refresh}
        onSelect={onSelect}
      />
    </Field>
  );
}

/**
 * The keywords let an item be found by more than its name. Empty parts are left out before
 * joining: code N1 and page 12 without a company or technical name give "N1 12".
 */
function itemOption(item: StockItem): ItemOption {
  const { id, name, sku, company_name, technical_name, register_page, quantity_on_hand } = item;
  return {
    value: id,
    label: name,
    keywords: [sku, company_name, technical_name, register_page].filter(Boolean).join(' '),
    company: company_name,
    page: register_page,
    onHand: quantity_on_hand,
  };
}
