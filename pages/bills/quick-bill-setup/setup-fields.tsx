import { useQuery } from '@tanstack/react-query';
import { salePrice } from '@zarvo/bill-model/item-line';
import type { StockItem } from '@zarvo/native-contract/books/items/items';
import {
  LONGEST_PRINTER_NAME,
  MOST_QUICK_BILL_COPIES,
  MOST_QUICK_BILL_ITEMS,
  type QuickBillSetup,
} from '@zarvo/native-contract/books/quick-bill/quick-bill';
import { type Ref, useEffect } from 'react';
import { twoDecimals } from '~/entry/grid-formats';
import { Lookup } from '~/kit/choose/lookup';
import type { LookupColumn } from '~/kit/choose/lookup-rows';
import { optionsByLabel } from '~/kit/choose/option-order';
import { Checkbox } from '~/kit/fields/checkbox';
import { Field } from '~/kit/fields/field';
import { SelectField } from '~/kit/fields/select';
import { TextField } from '~/kit/fields/text-field';
import { formatReportQuantity } from '~/kit/figures/formats';
import { focusedElement } from '~/kit/keyboard/focus-context';
import { focusMainStart } from '~/kit/keyboard/screen-start';
import { type ItemOption, itemOption } from '../item-option';
import { nativePrintersQuery, printerOptions } from '../print-choices';
import { bookLabel, QUICK_BILL_FIELDS, type QuickBillBook, soldInQuickBook } from '../quick-bill-books';
import { itemCalled, soldElsewhere } from '../sold-elsewhere';
import styles from './screen.module.css';

const LOOKUP_WIDTH = 720;
const QUICK_BILL_LAYOUTS = [
  { value: '', label: 'Usual (half page without a GSTIN)' },
  { value: 'half-a4', label: 'Half page, 2 per A4' },
  { value: 'half-a5', label: 'Half page on A5' },
  { value: 'full', label: 'Full page A4' },
] as const;

interface SetupFieldsProps {
  ref: Ref<HTMLFieldSetElement>;
  setup: QuickBillSetup;
  books: readonly QuickBillBook[];
  items: readonly StockItem[];
  disabled: boolean;
  change: (patch: Partial<QuickBillSetup>) => void;
  /** Called when one more item was chosen than there is room for. */
  onFull: () => void;
}

export function SetupFields({ ref, setup, books, items, disabled, change, onFull }: SetupFieldsProps) {
  const { shown } = setup;
  useEffect(() => {
    // The set-up had to load first, so that the screen found no field to begin at until now.
    if (!focusedElement() || focusedElement()?.matches('[data-page-heading]')) focusMainStart();
  }, []);
  const [only, second] = books;
  const noBook = only && !second ? `${only.series} (the only sale book)` : 'Choose on each bill';
  return (
    <fieldset ref={ref} disabled={disabled} className={styles.fields}>
      <SelectField
        label="Bill book"
        name="book"
        fieldWidth="22rem"
        data-autofocus=""
        options={[
          { value: '', label: noBook },
          ...books.map(book => ({ value: book.id, label: bookLabel(book) })),
        ]}
        value={setup.book}
        onValueChange={book => change({ book })}
      />
      <PrinterField printer={setup.printer} onPrinter={printer => change({ printer })} />
      <SelectField
        label="Layout"
        name="layout"
        fieldWidth="22rem"
        options={QUICK_BILL_LAYOUTS}
        value={setup.layout}
        onValueChange={layout => change({ layout })}
      />
      <TextField
        label="Copies"
        name="copies"
        fieldWidth="7rem"
        inputMode="numeric"
        maxLength={2}
        placeholder="2"
        value={setup.copies || ''}
        onChange={({ target }) => {
          const copies = Number(target.value.replace(/\D/g, ''));
          if (copies <= MOST_QUICK_BILL_COPIES) change({ copies });
        }}
      />
      <fieldset className={styles.shown}>
        <legend>Show on opening</legend>
        {QUICK_BILL_FIELDS.map(({ key, label }) => (
          <Checkbox
            key={key}
            label={label}
            checked={shown.includes(key)}
            onCheckedChange={checked =>
              change({ shown: checked ? [...shown, key] : shown.filter(other => other !== key) })
            }
          />
        ))}
      </fieldset>
      <Field label="Add item" htmlFor="quick-bill-item" width="30rem">
        <Lookup
          mustChoose
          collects
          placeholder="Type an item name or code"
          options={itemOptions(items, setup, books)}
          columns={ITEM_COLUMNS}
          panelWidth={LOOKUP_WIDTH}
          value=""
          label=""
          elsewhere={typed => missingItemText(typed, items, setup, books)}
          onSelect={({ value }) =>
            setup.items.length < MOST_QUICK_BILL_ITEMS ? change({ items: [...setup.items, value] }) : onFull()
          }
        />
      </Field>
    </fieldset>
  );
}

function PrinterField({ printer, onPrinter }: { printer: string; onPrinter: (printer: string) => void }) {
  const { data: printers } = useQuery(nativePrintersQuery);
  if (printers) {
    return (
      <SelectField
        label="Main printer"
        name="printer"
        fieldWidth="26rem"
        options={printerOptions(printers, printer)}
        value={printer}
        onValueChange={onPrinter}
      />
    );
  }
  return (
    <TextField
      label="Main printer"
      name="printer"
      fieldWidth="26rem"
      maxLength={LONGEST_PRINTER_NAME}
      placeholder="The main device's default printer"
      value={printer}
      onChange={({ target }) => onPrinter(target.value)}
    />
  );
}

/** The items that the book sells and the quick bill doesn't list yet. */
function itemOptions(
  items: readonly StockItem[],
  setup: QuickBillSetup,
  books: readonly QuickBillBook[],
): ItemOption[] {
  const listed = new Set(setup.items);
  const free = items.filter(
    item => item.entry_type === 'ITEM' && !listed.has(item.id) && soldInQuickBook(item, setup, books),
  );
  return optionsByLabel(free.map(itemOption));
}

/** Why an item that the books have isn't offered. */
function missingItemText(
  typed: string,
  items: readonly StockItem[],
  setup: QuickBillSetup,
  books: readonly QuickBillBook[],
): string {
  const item = itemCalled(typed, items);
  if (!item) return '';
  if (setup.items.includes(item.id)) return `${item.name} is among the quick bill's items already.`;
  return soldElsewhere(
    item,
    'SIN',
    books.map(({ type }) => type),
  );
}

const ITEM_COLUMNS: readonly LookupColumn<ItemOption>[] = [
  { key: 'item', title: 'Item', width: 'minmax(0, 1fr)', render: ({ label }) => label },
  { key: 'code', title: 'Code', width: '7rem', render: ({ description }) => description },
  {
    key: 'stock',
    title: 'Stock',
    width: '6rem',
    align: 'right',
    render: ({ item }) => formatReportQuantity(item.quantity_on_hand),
  },
  {
    key: 'price',
    title: 'Sale price',
    width: '8rem',
    align: 'right',
    render: ({ item }) => twoDecimals(salePrice(item).included),
  },
];
