/*
 * Turns the rows of the answer into report lines, keeps those that match the find text and makes a
 * view of them, grouped when the order is by company. No sort keys are passed on, because a
 * further receipt is understood from the item line above it. Whether a row is a further receipt is
 * settled once, in dailyStockLine, and kept in the hidden texts for the columns and the screen to
 * read.
 */
import type { DailyStockRow } from '@zarvo/native-contract/books/reports/stock/daily-stock';
import { formatBatchDate } from '@zarvo/values/batch-dates';
import { compareCodeOrder } from '@zarvo/values/text-order';
import type { ColumnTable } from '~/kit/report/list-columns';
import { type ReportLine, type ReportModelResult, reportLineMatcher } from '~/kit/report/report-view';
import { buildVariantView, type VariantGrouping } from '~/kit/report/variant-view';
import type { DailyStockSearch } from './route';

/**
 * Names are trimmed before they get here, so items with a blank company share one group. Groups
 * compare by that name and not by the label "(No company)".
 */
const byCompany: VariantGrouping = {
  of: line => line.text.company ?? '',
  label: company => company || '(No company)',
  compare: (a, b) => compareCodeOrder(a.value, b.value),
};

/** The lines in the order of the answer, since each item may go on over several. */
export function buildDailyStockLines(
  rows: readonly DailyStockRow[],
  { order, q }: Pick<DailyStockSearch, 'order' | 'q'>,
  table: ColumnTable<ReportLine>,
): ReportModelResult {
  // Each line is matched by itself, so a find text can keep a further receipt without its item's
  // own line.
  const isFound = reportLineMatcher(q);
  return buildVariantView(rows.map(row => dailyStockLine(row, order)).filter(isFound), {
    sort: '',
    sortKeys: [],
    table,
    group: order === 'company' ? byCompany : undefined,
  });
}

/** Whether a line is an item's own, and not one of its further receipts. */
export function isItemLine({ hidden }: ReportLine): boolean {
  return !hidden?.detail;
}

/**
 * Hidden values are texts, so a flag is "1" or empty. A further receipt with a closing of -3 gets
 * belowZero 0 and an item's own line with -3 gets 1, which keeps an item from being counted twice.
 */
function dailyStockLine(row: DailyStockRow, order: DailyStockSearch['order']): ReportLine {
  return {
    kind: 'line',
    id: String(row.serial),
    item: row.item_id,
    name: row.item_name,
    text: {
      company: row.company_name.trim(),
      reference: row.reference.trim(),
      party: row.party_name.trim(),
      batch: row.batch_number.trim(),
      mfg: formatBatchDate(row.manufactured),
      exp: formatBatchDate(row.expiry),
    },
    hidden: {
      detail: row.detail ? '1' : '',
      furtherReceipt: row.detail && order !== 'company' ? '1' : '',
      invoice: row.invoice_id,
    },
    figures: {
      serial: row.serial,
      opening: row.opening_stock,
      inward: row.inward,
      total: row.total,
      outward: row.outward,
      closing: row.closing_stock,
      damage: row.damage,
      mrp: row.mrp,
      belowZero: Number(!row.detail && row.closing_stock < 0),
    },
  };
}
