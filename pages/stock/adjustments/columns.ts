/*
 * Describes the columns of the adjustments list, with how each reads its entry and how it differs
 * on a phone and on paper.
 */
import type { StockAdjustment } from '@zarvo/native-contract/books/stock-adjustments/stock-adjustments';
import { formatDate } from '@zarvo/values/format';
import type { ColumnTable } from '~/kit/report/list-columns';
import { formatStockChange } from '../stock-entries';

export const adjustmentColumns: ColumnTable<StockAdjustment> = {
  date: {
    title: 'Date',
    width: '6.5rem',
    text: entry => formatDate(entry.adjustment_date),
    paper: { kind: 'code' },
  },
  item: {
    title: 'Product',
    width: 'minmax(14rem, 1.4fr)',
    fill: true,
    // An entry without a name shows its code, so the column that fills the row isn't blank while a
    // code exists.
    text: entry => entry.item_name || entry.sku,
  },
  code: {
    title: 'Code',
    width: '6rem',
    muted: true,
    phone: 'late',
    text: entry => entry.sku,
    paper: { exportOnly: true, kind: 'code' },
  },
  batch: { title: 'Batch', width: '8rem', text: entry => entry.batch_number, paper: { kind: 'code' } },
  change: {
    title: 'Stock change',
    width: '7.5rem',
    // The signed number itself, with its wording left to `format`: goods lost are below zero, as
    // `withQuantity` makes them, and so turn red.
    figure: entry => entry.quantity_change,
    format: formatStockChange,
    redBelowZero: true,
    phone: 'main',
    paper: { title: 'Qty' },
  },
  note: {
    title: 'Note',
    width: 'minmax(12rem, 1fr)',
    muted: true,
    phone: 'late',
    text: entry => entry.narration,
    paper: { maxEm: 18 },
  },
};
