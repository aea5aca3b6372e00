/*
 * Follows two entries through the whole ledger: from raw records to lines and totals, then to what
 * Enter opens, and last to the printed rows. The ledger is built once and shared by the tests, so
 * a change to the sample entries moves the expected values in all of them.
 */
import type { StockLedgerEntry } from '@zarvo/native-contract/books/reports/stock/stock-ledger';
import { runAtOnce } from '@zarvo/values/steps';
import { expect, test } from 'vitest';
import { printedReports } from '~/kit/report/list-prints';
import { reportTable } from '~/kit/report/print/report-table';
import { parseStockLedgerSearch } from '../stock-ledger-search';
import { stockLedgerColumns, stockLedgerPaper } from './columns';
import { buildStockLedger, stockLedgerOpenTarget } from './model';

/**
 * Makes an entry whose figures agree with one another: a positive change is a purchase, a negative
 * one a sale. entry(15, -4) has purchase 0, sale 4, total 15 and closing 11. Fields in more win
 * over these, without the rest being worked out again.
 */
function entry(opening: number, change: number, more: Partial<StockLedgerEntry> = {}): StockLedgerEntry {
  return {
    date: '2025-06-01',
    particulars: 'Ravi',
    invoice_number: '',
    invoice_id: '',
    batch_number: '',
    manufactured: '',
    expiry: '',
    opening_stock: opening,
    purchase_quantity: Math.max(change, 0),
    sale_return_quantity: 0,
    sale_quantity: Math.max(-change, 0),
    purchase_return_quantity: 0,
    leakage: 0,
    total: opening + Math.max(change, 0),
    closing_stock: opening + change,
    ...more,
  };
}

/**
 * The second entry opens at 15, where the first one closes. The first has a lone dash for its
 * batch, which must read as none, but a real expiry date, which is enough to list the batch
 * columns.
 */
const entries = [
  entry(10, 5, { invoice_id: 'b1', invoice_number: 'S/1', batch_number: ' - ', expiry: '2026-01-31' }),
  entry(15, -4),
];
const columns = stockLedgerColumns({ returns: false, hidesParticulars: false });
const ledger = buildStockLedger(entries, { opening_stock: 10, closing_stock: 11 }, '2025-06-01', columns);

test('a ledger begins with what was there, and its totals lead to what is left', () => {
  expect(ledger.rows.map(({ id }) => id)).toEqual(['opening', 'r1', 'r2']);
  expect(ledger.totals).toMatchObject({ opening: 10, inward: 5, total: 15, outward: 4, closing: 11 });
  expect(ledger.lines[1]).toMatchObject({ batch: '', exp: '31/01/2026' });
  expect(ledger).toMatchObject({
    movements: 2,
    filled: { damage: { listed: false }, batch: { listed: true } },
  });
  // Without entries the opening line still stands, since its figure comes from the meta record.
  const none = buildStockLedger([], { opening_stock: 0, closing_stock: 0 }, '2025-06-01', columns);
  expect(none).toMatchObject({
    movements: 0,
    filled: { batch: { listed: false } },
    lines: [{ id: 'opening' }],
  });
});

test('Enter opens a bill, or the day whose sales stand together', () => {
  // The second entry has a sale but neither an invoice id nor a bill number, so it opens nothing
  // bill by bill and its day in a summary.
  const targets = (['bills', 'summary'] as const).map(mode =>
    ledger.lines.map(line => stockLedgerOpenTarget(line, mode)),
  );
  expect(targets).toEqual([
    [undefined, { kind: 'invoice', id: 'b1' }, undefined],
    [undefined, { kind: 'invoice', id: 'b1' }, { kind: 'day', date: '2025-06-01' }],
  ]);
});

test('paper names the opening even where particulars are hidden, and has batches before the figures', () => {
  const search = parseStockLedgerSearch({
    start_date: '2025-06-01',
    end_date: '2025-06-30',
    hide: ['particulars', 'mfg'],
    returns: 'false',
  });
  // The search supplies returns, but names hidden columns in a list, so the flag for particulars
  // has to be given separately.
  const table = stockLedgerColumns({ ...search, hidesParticulars: true });
  const list = { title: 'Stock Ledger', things: 'entries', table, view: ledger, search, sortKeys: [] };
  const [model] = printedReports({ ...list, hasHeadings: false, emptyText: '' }, printed => [
    stockLedgerPaper(printed, table, { search, view: ledger, name: 'Urea', page: '7' }),
  ]);
  if (!model) throw new Error('Nothing was printed.');
  expect(model.columns.map(({ title }) => title).join()).toBe(
    'Date,Open.Stock,Particulars,Inv.No,Bat.No.,Exp Date,Inward Qty,Total Stock,Outward Qty,Closing Stock',
  );
  expect(model.lines).toEqual([
    { label: 'Date From : 01-06-2025  To : 30-06-2025', value: 'Opening Stock : 10   Page No : 7' },
  ]);
  const { rows, totals } = runAtOnce(reportTable(model, 'print'));
  // Joins the strings of a row, with nested arrays flattened by one level. Blank cells remain as
  // empty strings, so two bars in a row mark an empty column.
  const texts = (row: object) =>
    Object.values(row)
      .flat()
      .filter(value => typeof value === 'string')
      .join('|');
  // The rows have nine cells after the kind, against ten titles above: Bat.No. has no cell, its
  // text being blank on all three lines. The opening keeps its label while the particulars of both
  // entries are blank.
  expect(rows.map(texts)).toEqual([
    'line||10|Opening stock||||10||10',
    'line|01-06-2025|10||S/1|31/01/2026|5|15|0|15',
    'line|01-06-2025|15||||0|15|4|11',
  ]);
  expect(totals.map(texts)).toEqual(['Total · 2 entries||||||5|15|4|', 'Closing Stock|||||||||11']);
});
