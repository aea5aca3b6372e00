/*
 * Builds the edit grid's columns for opening lots and turns typed text into a new row or a
 * refusal. The setters return copies, and quantities pass through quantityProblem against the
 * current and the loaded rows. The two read-only stock columns appear when at least one row is a
 * used lot.
 */
import { batchLabel, formatBatchDate, parseBatchDate } from '@zarvo/values/batch-dates';
import type { EditGridColumn, EditRefusal } from '~/kit/edit-grid/column';
import { formatReportQuantity } from '~/kit/figures/formats';
import { isUsedLot, type LotRow, quantityProblem } from './model';
import styles from './screen.module.css';

type Column = EditGridColumn<LotRow>;

export function lotColumns(rows: readonly LotRow[], loaded: readonly LotRow[]): Column[] {
  const columns: Column[] = [
    {
      key: 'batch',
      title: 'Batch',
      width: 'minmax(10rem, 1fr)',
      edit: 'text',
      maxLength: 30,
      // The number can be typed until the lot has a stock batch, whether or not that batch is
      // used.
      editable: ({ stock_batch }) => !stock_batch,
      value: ({ batch }) => batch,
      display: ({ batch }) => batchLabel(batch),
      set: (row, text) => ({ ...row, batch: text.trim().toUpperCase() }),
      cellClass: ({ batch }) => (batch ? undefined : styles.none),
    },
    dateColumn('manufactured', 'Mfg', 'manufacturing'),
    dateColumn('expiry', 'Exp', 'expiry'),
    {
      key: 'quantity',
      title: 'Quantity',
      width: '8rem',
      numeric: true,
      edit: 'number',
      // Zero is edited as an empty cell, so typing starts afresh; setQuantity reads empty text
      // back as 0.
      value: ({ quantity }) => (quantity ? String(quantity) : ''),
      display: ({ quantity }) => formatReportQuantity(quantity),
      set: (row, text) => setQuantity(rows, loaded, row, text),
    },
  ];
  if (!rows.some(isUsedLot)) return columns;
  return [
    ...columns,
    {
      key: 'out',
      title: 'Gone out',
      width: '6rem',
      numeric: true,
      value: row => (isUsedLot(row) ? formatReportQuantity(row.out) : ''),
    },
    {
      key: 'on_hand',
      title: 'On hand',
      width: '6rem',
      numeric: true,
      value: ({ on_hand }) => (on_hand === undefined ? '' : formatReportQuantity(on_hand)),
      // A missing figure counts as 0 here, so an unsaved lot is not marked as short.
      cellClass: ({ on_hand = 0 }) => (on_hand < 0 ? styles.short : styles.stock),
    },
  ];
}

/**
 * Makes the column for either date; the name is the word put into the refusal.
 */
function dateColumn(key: 'manufactured' | 'expiry', title: string, name: string): Column {
  return {
    key,
    title,
    width: '7.5rem',
    edit: 'text',
    maxLength: 10,
    // Stock without a batch has no dates. Where it has one all the same, that can only be cleared.
    editable: row => !isUsedLot(row) && (row.batch !== '' || row[key] !== ''),
    value: row => formatBatchDate(row[key]),
    set: (row, text) => {
      // Blank text passes and clears the date, while text that does not parse is refused.
      const date = parseBatchDate(text);
      if (text.trim() && !date) return { error: `Enter the ${name} date as DD/MM/YYYY.` };
      return { ...row, [key]: date };
    },
    cellClass: row => (row[key] && !parseBatchDate(row[key]) ? styles.short : undefined),
  };
}

function setQuantity(
  rows: readonly LotRow[],
  loaded: readonly LotRow[],
  row: LotRow,
  text: string,
): LotRow | EditRefusal {
  // Grouping commas are dropped first: '1,500' becomes 1500. Text such as 'abc' becomes NaN and is
  // refused, as is a negative number.
  const quantity = Number(text.replaceAll(',', ''));
  if (!Number.isFinite(quantity) || quantity < 0) return { error: 'Enter a quantity of 0 or more.' };
  const changed = { ...row, quantity };
  // The check needs the row with its new quantity: with 6 gone out and 10 loaded, 5 is refused and
  // 6 is accepted.
  const error = quantityProblem(rows, loaded, changed);
  return error ? { error } : changed;
}
