import type { StockItem } from '@zarvo/native-contract/books/items/items';
import type { EditGridColumn } from '~/kit/edit-grid/column';
import { blankZero, formatReportAmount, formatReportQuantity } from '~/kit/figures/formats';
import { type ItemCell, type ItemRow, typeItemCell } from './model';
import styles from './screen.module.css';

type Column = EditGridColumn<ItemRow>;

const optionalAmount = blankZero(formatReportAmount);

// All columns fit a window of the first size, with the pack at each name's end.
const PRICE_WIDTH = 'minmax(5.5rem, 6rem)';
/** More than 8rem only of what is left once all others have theirs and the item's name has 20rem. */
const COMPANY_WIDTH = 'minmax(5.5rem, clamp(8rem, 100% - 85.5rem, 13rem))';

export const itemColumns: readonly Column[] = [
  editedColumn('sku', 'Code', 'minmax(5.5rem, 6.5rem)'),
  { ...shownColumn('name', 'Item name', 'minmax(14.5rem, 1fr)'), cellClass: () => styles.name },
  {
    ...shownColumn('packing_label', 'Packing', 'minmax(4.5rem, 5.5rem)'),
    value: ({ item }) => packingText(item),
  },
  editedColumn('pieces_per_case', 'Per case', 'minmax(4.25rem, 4.5rem)', formatReportQuantity),
  figureColumn('opening_stock', 'Op. st.', 'minmax(4.25rem, 4.5rem)'),
  editedColumn('purchase_price', 'Pur. price', PRICE_WIDTH, optionalAmount),
  editedColumn('sale_price', 'S.Pr incl', PRICE_WIDTH, formatReportAmount),
  editedColumn('alternate_sale_price', 'S.Pr excl', PRICE_WIDTH, optionalAmount),
  editedColumn('mrp', 'M.R.P.', '5.5rem', formatReportAmount),
  figureColumn('gst_rate', 'GST %', 'minmax(3.5rem, 4rem)'),
  shownColumn('company_name', 'Company', COMPANY_WIDTH),
  shownColumn('technical_name', 'Technical name', 'minmax(8rem, 12rem)'),
  {
    ...figureColumn('quantity_on_hand', 'On hand', '5rem'),
    cellClass: ({ item }) => (item.quantity_on_hand < 0 ? styles.short : undefined),
  },
];

const CARD_ORDER = `name packing_label gst_rate company_name technical_name opening_stock quantity_on_hand
  sku pieces_per_case purchase_price sale_price alternate_sale_price mrp`.split(/\s+/);

/** The columns in the order of a phone's cards, where what an item is comes before what can be changed. */
export const itemCardColumns: readonly Column[] = itemColumns.toSorted(
  (a, b) => CARD_ORDER.indexOf(a.key) - CARD_ORDER.indexOf(b.key),
);

function shownColumn(
  key: 'name' | 'packing_label' | 'company_name' | 'technical_name',
  title: string,
  width: string,
): Column {
  return { key, title, width, value: ({ item }) => item[key] };
}

function figureColumn(
  key: 'opening_stock' | 'gst_rate' | 'quantity_on_hand',
  title: string,
  width: string,
): Column {
  return { key, title, width, numeric: true, value: ({ item }) => formatReportQuantity(item[key]) };
}

/** The column of a text, or of a figure where it has a format. */
function editedColumn(
  key: ItemCell,
  title: string,
  width: string,
  format?: (figure: number | null) => string,
): Column {
  const isOptional = format === optionalAmount;
  const typedText = ({ item, changes }: ItemRow) => {
    const value = { ...item, ...changes }[key];
    return isOptional && !value ? '' : String(value ?? '');
  };
  return {
    key,
    title,
    width,
    numeric: format !== undefined,
    edit: format ? 'number' : 'text',
    value: typedText,
    display: row => {
      const saved = row.item[key];
      // A typed value is shown as it will be saved, without the format.
      return key in row.changes || !format || typeof saved === 'string' ? typedText(row) : format(saved);
    },
    set: (row, text) => typeItemCell(row, key, title, text),
  };
}

function packingText({ packing_label, packaging_size, packaging_unit }: StockItem): string {
  if (packing_label || !packaging_size || !packaging_unit) return packing_label;
  return `${packaging_size} ${packaging_unit}`;
}
