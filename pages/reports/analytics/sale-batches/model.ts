/*
 * Lists sold lines with their batches, so that missing ones can be seen and corrected on the bill.
 * Bill lines are first joined with their items, which give the name and tell whether a batch was
 * to be expected. The view then keeps the lines that fit the batch choice and the find text, sorts
 * them and sums them.
 */
import type { StockBatch } from '@zarvo/native-contract/books/items/items';
import type { BillLine } from '@zarvo/native-contract/books/reports/lines/bill-lines';
import { batchLabel, splitBatches } from '@zarvo/values/batch-dates';
import { compareCodeOrder, compareText } from '@zarvo/values/text-order';
import { rowMatcher } from '~/kit/choose/fuzzy-search';
import { summedView } from '~/kit/report/column-sums';
import type { ColumnTable } from '~/kit/report/list-columns';
import type { ReportLine, ReportModelResult } from '~/kit/report/report-view';
import type { SaleBatchesSearch } from './route';

export interface SaleBatchLine extends ReportLine {
  billId: string;
  /** The line has no batch, though its item has some. */
  missing: boolean;
}

export interface SaleBatchesView extends ReportModelResult<SaleBatchLine> {
  /** How many lines have no batch, whatever is chosen or found. */
  without: number;
  /**
   * Part of `without`, since a line is marked missing only if its batch is empty.
   */
  missing: number;
}

interface BatchedItem {
  name: string;
  batches: readonly StockBatch[];
}

/** The lines whose batch can be corrected on their bill: goods that no bill has taken yet are left out. */
export function saleBatchLines(
  rows: readonly BillLine[],
  items: ReadonlyMap<string, BatchedItem>,
): SaleBatchLine[] {
  // The ids of items with at least one numbered batch. An item that isn't in the map can't be
  // here, so its lines are never marked missing.
  const keepsBatches = new Set(
    [...items].flatMap(([id, { batches }]) => (splitBatches(batches).numbered.length ? [id] : [])),
  );
  // Batches are trimmed, so one made of spaces counts as none. An item that isn't known goes by
  // its id.
  return rows
    .filter(row => row.bill_id)
    .map(row => ({
      kind: 'line',
      id: row.id,
      item: row.item_id,
      name: items.get(row.item_id)?.name ?? row.item_id,
      text: { bill: row.bill, date: row.date, batch: row.batch.trim(), party: row.party },
      figures: { qty: row.qty },
      billId: row.bill_id,
      missing: !row.batch.trim() && keepsBatches.has(row.item_id),
    }));
}

/**
 * Matches the batch by its label and not by the bare text, and is made once for all searches.
 */
const matcher = rowMatcher(({ name, text }: SaleBatchLine) => [
  name,
  text.bill ?? '',
  text.date ?? '',
  batchLabel(text.batch),
  text.party ?? '',
]);

export function buildSaleBatches(
  lines: readonly SaleBatchLine[],
  { order, batch, q }: Pick<SaleBatchesSearch, 'order' | 'batch' | 'q'>,
  table: ColumnTable<SaleBatchLine>,
): SaleBatchesView {
  // For `with` the test is `true === has a batch`, and for the remaining choice `false === has a
  // batch`, which keeps the lines without one. Filtering makes a new array, so the sort below
  // leaves the caller's lines in their order.
  const kept = lines
    .filter(line => batch === 'all' || (batch === 'with') === Boolean(line.text.batch))
    .filter(matcher(q));
  const byDate = (a: SaleBatchLine, b: SaleBatchLine) =>
    compareCodeOrder(a.text.date ?? '', b.text.date ?? '');
  const byBill = (a: SaleBatchLine, b: SaleBatchLine) => compareText(a.text.bill ?? '', b.text.bill ?? '');
  const byName = (a: SaleBatchLine, b: SaleBatchLine) => compareText(a.name, b.name);
  // Both orders use the same three comparisons, so lines of one item run by date, and lines of one
  // bill by name.
  kept.sort((a, b) =>
    order === 'item'
      ? byName(a, b) || byDate(a, b) || byBill(a, b)
      : byDate(a, b) || byBill(a, b) || byName(a, b),
  );
  // The two counts are taken from all lines and not from `kept`, so they stay the same while the
  // user narrows the list.
  return {
    ...summedView(kept, table),
    without: lines.filter(line => !line.text.batch).length,
    missing: lines.filter(line => line.missing).length,
  };
}
