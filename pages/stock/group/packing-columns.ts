/*
 * Defines the columns of the grid in which a group's packings are edited. Each column reads its
 * text from a row, and an editable one turns typed text into a new row or an error for the user;
 * rows are never changed in place. The packing column also looks at the other rows, so the columns
 * have to be built anew when the rows, the packing list or the group name change. Stock figures
 * and the item name are for reading only.
 */
import type { Packing } from '@zarvo/native-contract/books/packings/packings';
import { compactCode, normalizeStockName, titleCaseItemName } from '@zarvo/values/item-name';
import { type EditGridColumn, isRefusal } from '~/kit/edit-grid/column';
import { blankZero, formatReportAmount, formatReportQuantity } from '~/kit/figures/formats';
import { MOST_PER_CASE, parseMoneyCell } from '../item-line';
import type { GroupPackingRow } from './packing-rows';
import styles from './screen.module.css';

type Column = EditGridColumn<GroupPackingRow>;

const amountText = blankZero(formatReportAmount);
const quantityText = blankZero(formatReportQuantity);
/**
 * A deleted row stays in the grid but can't be edited.
 */
const isKept = (row: GroupPackingRow) => !row.deleted;

export function packingColumns(
  groupName: string,
  packings: readonly Packing[],
  rows: readonly GroupPackingRow[],
): Column[] {
  return [
    packingColumn(groupName, packings, rows),
    {
      key: 'name',
      title: 'Item (bills print)',
      width: 'minmax(9.5rem, 1fr)',
      // Derived from the group name as typed, so it follows each change of it. A new row without a
      // packing stays blank instead of repeating the group name.
      value: row =>
        row.packing_label || row.saved
          ? titleCaseItemName(normalizeStockName(groupName), row.packing_label)
          : '',
    },
    textColumn('sku', 'Code', 'Item code', 'minmax(5rem, 7rem)'),
    {
      key: 'pieces_per_case',
      title: 'Per case',
      label: 'Packs per case',
      width: 'minmax(4.25rem, 4.5rem)',
      numeric: true,
      edit: 'number',
      editable: isKept,
      value: row => (row.pieces_per_case ? String(row.pieces_per_case) : ''),
      set: (row, text) => {
        // "1,200" is read as 1200. An emptied cell gives 0, which is shown as blank again;
        // fractions, negative numbers and words are refused.
        const count = Number(text.replaceAll(',', ''));
        if (!Number.isInteger(count) || count < 0 || count > MOST_PER_CASE)
          return { error: 'Packs per case is a whole number.' };
        return { ...row, pieces_per_case: count };
      },
    },
    textColumn('register_page', 'Reg. page', 'Register page', 'minmax(4.5rem, 5.5rem)'),
    moneyColumn('purchase_price', 'Pur. price', 'Purchase price'),
    moneyColumn('sale_price', 'S.Pr incl', 'Sale price with GST'),
    moneyColumn('alternate_sale_price', 'S.Pr excl', 'Sale price before GST'),
    moneyColumn('mrp', 'M.R.P.', 'MRP'),
    moneyColumn('price', 'Op. price', 'Opening price'),
    {
      key: 'opening_stock',
      title: 'Op. stock',
      label: 'Opening stock',
      width: 'minmax(4.5rem, 5.5rem)',
      numeric: true,
      // Taken from the saved item, not from the row, as nothing typed here changes the stock.
      value: ({ saved }) => quantityText(saved?.opening_stock),
    },
    {
      key: 'quantity_on_hand',
      title: 'On hand',
      label: 'Stock on hand',
      width: 'minmax(4.5rem, 5.5rem)',
      numeric: true,
      value: ({ saved }) => quantityText(saved?.quantity_on_hand),
      // A new row has no stock on hand and counts as 0, so just a negative figure gets the short
      // style.
      cellClass: ({ saved }) => ((saved?.quantity_on_hand ?? 0) < 0 ? styles.shortStock : styles.stock),
    },
  ];
}

function packingColumn(
  groupName: string,
  packings: readonly Packing[],
  rows: readonly GroupPackingRow[],
): Column {
  const listed = packings.map(({ label }) => ({ value: label, label }));
  // Compared by compact code, so a row with "5 ltr" finds the listed "5LTR".
  const find = (label: string) => listed.find(({ value }) => compactCode(value) === compactCode(label));
  return {
    key: 'packing_label',
    title: 'Packing',
    width: 'minmax(5.5rem, 7rem)',
    edit: 'select',
    editable: isKept,
    // The list's own spelling is used where there is one, since the select needs a value that
    // equals one of its options.
    value: ({ packing_label: label }) => find(label)?.value ?? label,
    // A packing that has left the list is offered as an extra option, or the row's own value would
    // have none to show.
    options: ({ packing_label: own }) => [
      { value: '', label: '—' },
      ...(own && !find(own) ? [{ value: own, label: `${own} (not listed)` }] : []),
      ...listed,
    ],
    display: row => row.packing_label,
    set: (row, label) => {
      // Comes before the checks: choosing the same packing again returns the row itself, even if
      // that packing is no longer listed.
      if (compactCode(label) === compactCode(row.packing_label)) return row;
      if (label && !find(label))
        return { error: `${label} is not in the packing list; add it in Packings (3 B) first.` };
      // Deleted rows don't count, so their packing can be given to another row.
      const isTaken = rows.some(
        other =>
          other.key !== row.key && isKept(other) && compactCode(other.packing_label) === compactCode(label),
      );
      // Several rows may be without a packing, so an empty label is never taken.
      if (label && isTaken)
        return { error: `${normalizeStockName(groupName) || 'The group'} already has ${label}.` };
      return { ...row, packing_label: label };
    },
  };
}

function textColumn(key: 'sku' | 'register_page', title: string, label: string, width: string): Column {
  return {
    key,
    title,
    label,
    width,
    edit: 'text',
    maxLength: 20,
    editable: isKept,
    value: row => row[key],
    set: (row, text) => ({ ...row, [key]: text.trim() }),
  };
}

function moneyColumn(
  key: 'purchase_price' | 'sale_price' | 'alternate_sale_price' | 'mrp' | 'price',
  title: string,
  label: string,
): Column {
  // An emptied price before GST is stored as null, the other prices as 0.
  const none = key === 'alternate_sale_price' ? null : 0;
  return {
    key,
    title,
    label,
    width: 'minmax(5rem, 6.25rem)',
    numeric: true,
    edit: 'number',
    editable: isKept,
    // Editing starts from the plain number, while the cell shows the formatted amount; zero and
    // null both start empty.
    value: row => (row[key] ? String(row[key]) : ''),
    display: row => amountText(row[key]),
    set: (row, text) => {
      const price = parseMoneyCell(title, text);
      return isRefusal(price) ? price : { ...row, [key]: price ?? none };
    },
  };
}
