/*
 * Checks that the stock reports tell the same quantities and values for two periods that follow
 * each other. The closing stock of the first period is the measure for reports as on its last day
 * and for the openings of the registers in the second. The closing stock of the second is held
 * against the items' quantity on hand, their batches and the registers. Receipts, ledgers and cost
 * layers are then checked item by item, with quantities rounded to thousandths where they are
 * added up.
 */
import { recordsOfDays } from '@zarvo/native-contract/books/columns';
import type { StockItem } from '@zarvo/native-contract/books/items/items';
import type { StockBoardRow } from '@zarvo/native-contract/books/reports/stock/stock-board';
import type { StockLedgerEntry } from '@zarvo/native-contract/books/reports/stock/stock-ledger';
import type { SourceReceipt } from '@zarvo/native-contract/books/reports/stock/stock-receipts';
import { stockAfter } from '@zarvo/native-contract/books/reports/stock/stock-registers';
import type { StockRow } from '@zarvo/native-contract/books/reports/stock/stock-row';
import type { BooksDatabase } from '@zarvo/service/database';
import { expect } from 'vitest';
import { itemsByName } from '../src/figures/items-by-name';
import type { Period } from '../src/figures/year-bounds';
import { bankStock } from '../src/reports/stock/bank-stock';
import { batchWiseStock } from '../src/reports/stock/batch-wise-stock';
import { costStock, gstClosingStock } from '../src/reports/stock/closing-stock';
import { closingStockValuation } from '../src/reports/stock/closing-stock-valuation';
import { dailyStock } from '../src/reports/stock/daily-stock';
import { fertilizerStock } from '../src/reports/stock/fertilizer-stock';
import { stockBoard } from '../src/reports/stock/stock-board';
import { stockLedger } from '../src/reports/stock/stock-ledger';
import { sourceStatement } from '../src/reports/stock/stock-receipts';
import { REGISTERS, type RegisterKind, stockRegister } from '../src/reports/stock/stock-registers';
import { stockRows } from '../src/reports/stock/stock-rows';
import { readWritten } from './read-written';

/** Statement, ledgers, board, batches, closing stock and the list of items tell of one shelf. */
export function expectStockReportsToAgree(
  database: BooksDatabase,
  [before, after]: readonly [Period, Period],
  items: readonly StockItem[],
): void {
  const day = before.end;
  // Items without stock or movement are asked for as well, because the maps below are compared
  // whole and an absent item would differ from one with 0.
  const statement = (period: Period) =>
    stockRows(database, period, { include_zero: true, group_by: 'product' });
  const closingOf = (rows: readonly StockRow[]) => new Map(rows.map(row => [row.item_id, row.closing_stock]));
  const [early, late] = [statement(before), statement(after)];
  // What lay there when the first period ended, and when the second did.
  const [left, held] = [closingOf(early), closingOf(late)];

  const board = (as_of: string, balance_at: 'start' | 'end') =>
    stockBoard(database, { as_of, balance_at, variant: 'company', include_zero: true });
  const quantities = (rows: readonly StockBoardRow[]) =>
    new Map(rows.map(row => [row.item_id, row.board_quantity]));
  expect(quantities(board(day, 'end'))).toEqual(left);
  // The board at the start of a day must equal the one at the end of the day before, so the second
  // period has to begin right after the first. An empty second period, which starts after its end,
  // has no such day.
  if (after.start <= after.end) expect(quantities(board(after.start, 'start'))).toEqual(left);

  const batches = new Map<string, number>();
  for (const { item_id, quantity } of batchWiseStock(database, { balance: 'all' })) {
    // Rounded after every addition, since 0.1 + 0.2 gives 0.30000000000000004 and the comparison
    // with the quantity on hand is exact.
    batches.set(item_id, Math.round(((batches.get(item_id) ?? 0) + quantity) * 1000) / 1000);
  }
  for (const item of items) {
    if (item.entry_type !== 'ITEM') continue;
    // The quantity on hand carries no date, so the second period has to reach the last movement in
    // the books. There is no fallback here: an item missing from the statement fails.
    expect(held.get(item.id)).toBe(item.quantity_on_hand);
    // An item that has no batches must have nothing on hand.
    expect(batches.get(item.id) ?? 0).toBe(item.quantity_on_hand);
  }

  expectReceiptsToAgree(database, after, late);
  const bank = bankStock(database, { end_date: day, include_zero: true });
  expect(new Map(bank.map(row => [row.item_id, row.closing_stock]))).toEqual(left);
  for (const row of late) expectLedgerToAgree(database, after, row);
  for (const register of Object.values(REGISTERS)) {
    const [earlier, later] = [before, after].map(period => registerEnds(database, period, register));
    for (const [item, { opening, closing }] of later ?? []) {
      // An item that the earlier register does not list must open at 0 in the later one.
      expect(opening).toBe(earlier?.get(item)?.closing ?? 0);
      // Registers of other pools are checked only for carrying their balance forward, since the
      // statement's closing stock is that of the whole shelf.
      if (register.pool === 'all') expect(closing).toBe(held.get(item));
    }
  }
  for (const row of fertilizerStock(database, after)) {
    const { standing_opening, total_receipts, total_issues } = row;
    expect(row.closing_stock).toBe(held.get(row.item_id));
    // Decimal fractions are added here without rounding, so the balance is compared to nine places
    // and not exactly.
    expect(standing_opening + total_receipts - total_issues).toBeCloseTo(row.closing_stock, 9);
  }
  expectClosingStockToAgree(database, day, left);
}

/** The statement, and its parts by GST rate, have the value of the final accounts, and tell of every unit. */
function expectClosingStockToAgree(
  database: BooksDatabase,
  day: string,
  left: ReadonlyMap<string, number>,
): void {
  const choice = { end_date: day, tax_basis: 'inclusive' } as const;
  const valuation = closingStockValuation(database, {
    ...{ as_on_date: day, method: 'purchase_layers', tax_mode: 'inclusive' },
  });
  const finalValue = new Map(valuation.map(row => [row.item_id, row.valuation]));
  // Each rate is asked for once, as a repeated rate would bring the same items again.
  const rates = [...new Set(itemsByName(database).map(item => item.gst_rate))];
  const byRate = rates.flatMap(gst_rate => gstClosingStock(database, { ...choice, gst_rate }));
  // The statements by rate together must hold exactly the valued items, with none missing and none
  // besides.
  expect(new Map(byRate.map(row => [row.item_id, row.value]))).toEqual(finalValue);
  for (const row of costStock(database, choice)) {
    expect(row.closing_stock).toBe(left.get(row.item_id));
    expect(row.value).toBe(finalValue.get(row.item_id) ?? 0);
    // The layers are read back from their text: "10 × 5.5, 4 × 6" gives 14 units worth 55 + 24 =
    // 79. An empty text becomes one layer of 0 units at price 0.
    const layers = row.cost_layers.split(', ').map(layer => layer.split(' × ').map(Number));
    const valued = layers.reduce((sum, [quantity = 0]) => sum + quantity, 0);
    const worth = layers.reduce((sum, [quantity = 0, price = 0]) => sum + quantity * price, 0);
    // Units with a price, those without one and those that came without a bill, less those that
    // went without one, must account for the closing stock.
    const told = valued + row.unknown_quantity + row.unbilled - row.gone_unbilled;
    // What went without a bill may be of the units that have no price.
    if (row.unknown_quantity) expect(told).toBeGreaterThanOrEqual(row.closing_stock);
    else expect(told).toBeCloseTo(Math.max(row.closing_stock, 0), 6);
    // A price written to two places may be off by 0.005 for each unit, and the value itself by a
    // little more. For 14 units the difference must stay under 0.08.
    expect(Math.abs(row.value - worth)).toBeLessThan(0.005 * valued + 0.01);
    // The average rate is rounded in the same way, so it gets the same allowance.
    expect(Math.abs(row.value - row.rate * valued)).toBeLessThan(0.005 * valued + 0.01);
  }
}

/** Each receipt stands once in every report that lists them, and the daily statement closes with what lies there. */
function expectReceiptsToAgree(database: BooksDatabase, period: Period, rows: readonly StockRow[]): void {
  const choice = { include_zero: true, group_by: 'product' } as const;
  const sums = (list: readonly { item_id: string; quantity: number }[]) => {
    // Every item of the statement starts at 0, so one without receipts matches an inward of 0. A
    // receipt for an item that is not in the statement adds a key and fails.
    const byItem = new Map(rows.map(row => [row.item_id, 0]));
    for (const { item_id, quantity } of list) {
      byItem.set(item_id, Math.round(((byItem.get(item_id) ?? 0) + quantity) * 1000) / 1000);
    }
    return byItem;
  };
  const inward = new Map(rows.map(row => [row.item_id, row.inward]));
  const receipts = recordsOfDays<SourceReceipt>(
    readWritten(sourceStatement(database, period, choice).receipts),
  );
  // Equal sums alone would not show a receipt put under the wrong bill, so the loop below also
  // compares the receipts one by one.
  expect(sums(receipts)).toEqual(inward);
  for (const { item_id } of rows) {
    const { data } = stockLedger(database, item_id, period, 'bill_wise');
    // Only purchases and sales returns bring goods in. An entry with 0 in both fields is a
    // movement of another kind and drops out.
    const received = data.filter(entry => entry.purchase_quantity || entry.sale_return_quantity);
    // The order counts too: an item's receipts must follow each other as in its bill-wise ledger.
    expect(receipts.filter(receipt => receipt.item_id === item_id).map(textsOfReceipt)).toEqual(
      received.map(({ date, particulars, invoice_number, batch_number, invoice_id }) => [
        date,
        particulars,
        invoice_number,
        batch_number,
        invoice_id,
      ]),
    );
  }
  for (const group_by of ['product', 'company'] as const) {
    const lines = dailyStock(database, period, { group_by });
    // Inward quantities of all lines are added, those of detail lines included, so a receipt shown
    // on two lines would be counted twice.
    expect(sums(lines.map(({ item_id, inward: quantity }) => ({ item_id, quantity })))).toEqual(inward);
    // The item's own line closes its stock, or the last one of a running account.
    const closing = new Map<string, number>();
    // Later lines overwrite earlier ones of the same item, so the order of the report decides
    // which closing stock is kept.
    for (const { item_id, detail, closing_stock } of lines) {
      if (!detail || group_by === 'company') closing.set(item_id, closing_stock);
    }
    for (const row of rows) expect(closing.get(row.item_id)).toBe(row.closing_stock);
  }
}

/**
 * The five texts must stay in step with the fields picked from the ledger entries, where
 * particulars answer to the party's name and the invoice number to the reference.
 */
function textsOfReceipt({ date, party_name, reference, batch_number, invoice_id }: SourceReceipt): string[] {
  return [date, party_name, reference, batch_number, invoice_id];
}

/**
 * Checks both forms of an item's ledger against its row in the statement: first the opening and
 * closing, then the sums of each kind of movement, then the running balance from entry to entry.
 */
function expectLedgerToAgree(database: BooksDatabase, period: Period, row: StockRow): void {
  for (const type of ['bill_wise', 'summary'] as const) {
    const { data, meta } = stockLedger(database, row.item_id, period, type);
    expect(meta).toEqual({ opening_stock: row.opening_stock, closing_stock: row.closing_stock });
    // Each quantity is added as whole thousandths and divided once at the end, so that the sums
    // can equal the statement's figures exactly.
    const sum = (key: keyof StockLedgerEntry) =>
      data.reduce((total, entry) => total + Math.round(Number(entry[key]) * 1000), 0) / 1000;
    expect({
      purchases: sum('purchase_quantity'),
      sales_returns: sum('sale_return_quantity'),
      sales: sum('sale_quantity'),
      purchase_returns: sum('purchase_return_quantity'),
      leakage: sum('leakage'),
    }).toEqual({
      purchases: row.purchases,
      sales_returns: row.sales_returns,
      sales: row.sales,
      purchase_returns: row.purchase_returns,
      leakage: row.leakage,
    });
    // Every entry must open where the one before it closed, the first at the statement's opening.
    // An item without entries passes only if its opening and closing are the same.
    let balance = row.opening_stock;
    for (const entry of data) {
      expect(entry.opening_stock).toBe(balance);
      balance = entry.closing_stock;
    }
    expect(balance).toBe(row.closing_stock);
  }
}

/** Where each item's register opens and closes, with sales bill by bill as with those of a day in one row. */
function registerEnds(database: BooksDatabase, period: Period, register: RegisterKind) {
  // The register is built twice, first with the days summed up and then bill by bill. Each closing
  // is worked out by running stockAfter over the entries from the opening, so it depends on every
  // entry and not on a printed total.
  const [summary, details] = [true, false].map(summary => {
    const choice = { start_date: period.start, end_date: period.end, summary };
    const items = [...stockRegister(database, register, choice)];
    return new Map(
      items.map(({ item_id, opening_stock, entries }) => [
        item_id,
        { opening: opening_stock, closing: entries.reduce(stockAfter, opening_stock) },
      ]),
    );
  });
  // How sales are grouped must not change where an item opens or closes, so after this either map
  // could serve the caller.
  expect(details).toEqual(summary);
  return summary ?? new Map();
}
