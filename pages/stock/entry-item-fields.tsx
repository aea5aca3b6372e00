/*
 * Draws the fields that entries of hand-moved stock have in common, around the quantity fields
 * given as children. The caller owns the entry and hears of changes through callbacks. The item
 * list supplies the stock figure and the item that goes with a chosen product.
 */
import { useQuery } from '@tanstack/react-query';
import { datedAheadDoubt } from '@zarvo/bill-model/bill-dates';
import type { StockItem } from '@zarvo/native-contract/books/items/items';
import { type ReactNode, useState } from 'react';
import { DateInput } from '~/kit/fields/date-input/date-input';
import { Field } from '~/kit/fields/field';
import { formatReportQuantity } from '~/kit/figures/formats';
import { doubtProps } from '~/kit/form/doubts';
import { useKeysAhead } from '~/kit/keyboard/keys-ahead';
import { useWorkingDate } from '~/runtime/working-date';
import { LineFact } from './entry-line';
import { ItemSelect } from './item-select';
import { itemMastersQuery } from './stock-queries';

interface EntryItemFieldsProps {
  entry: { id: string; product: string; item_name: string };
  dateName: string;
  date: string;
  onDate: (date: string) => void;
  /**
   * The item is undefined when the item list doesn't hold the product, so callers must cope with
   * an id alone.
   */
  onProduct: (product: string, item: StockItem | undefined) => void;
  /** Whether the entry's other lists have come. */
  isReady?: boolean;
  /** The fields for how much of the item was moved. */
  children: ReactNode;
}

/** The fields of stock that was moved by hand: what, when and how much, with the item's stock beside it. */
export function EntryItemFields(props: EntryItemFieldsProps) {
  const { entry, dateName, date, onDate, onProduct, isReady = true, children } = props;
  const { data: items = [], isPending } = useQuery(itemMastersQuery);
  // Counts as ready only once the item list and the caller's own lists are there.
  useKeysAhead(isReady && !isPending);
  const itemOf = (product: string) => items.find(({ id }) => id === product);
  const item = itemOf(entry.product);
  // Decides where typing begins: at the product for a new entry, at the date for a saved one.
  const isNew = entry.id === '';
  const today = useWorkingDate();
  // Keeps the date of the first render, as later values of `date` don't change the state. An entry
  // opened with a date ahead of today raises no doubt until another date is typed, and none again
  // when the old one is put back. The entry line is keyed by the entry's id, so another entry
  // starts afresh.
  const [openedDate] = useState(date);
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
        onChoose={product => onProduct(product, itemOf(product))}
      />
      <Field label="Date" name={dateName} width="9.5rem">
        <DateInput
          required
          when="past"
          data-autofocus={isNew ? undefined : ''}
          {...doubtProps(date === openedDate ? '' : datedAheadDoubt(date, today))}
          value={date}
          onChange={({ target }) => onDate(target.value)}
        />
      </Field>
      {children}
      {item && <LineFact>In stock {formatReportQuantity(item.quantity_on_hand)}</LineFact>}
    </>
  );
}
