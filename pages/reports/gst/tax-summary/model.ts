/*
 * Builds the two sides of GSTR-3B from the rows of the tax summary. Each row becomes a line
 * through taxLine, buildVariantView groups the lines by side and sums them, and the sums of the
 * two groups are then set against each other. The result keeps each side's sums beside the
 * balance, so that the screen can show all three.
 */
import type { TaxSummaryRow } from '@zarvo/native-contract/books/reports/gst/gst-tax-summary';
import { roundToPaise } from '@zarvo/values/rounding';
import type { Figures } from '~/kit/figures/sum-figures';
import type { ColumnTable } from '~/kit/report/list-columns';
import { isGroupRow, type ReportLine, type ReportModelResult } from '~/kit/report/report-view';
import { buildVariantView } from '~/kit/report/variant-view';

export interface Gstr3bModel extends ReportModelResult {
  input: Figures;
  output: Figures;
}

/**
 * The order matters: it places the input above the output, and buildGstr3bModel takes the two sums
 * apart by it. Swapping the two would turn the sign of the balance.
 */
const SIDES: readonly string[] = ['input', 'output'];
const LABELS = new Map([
  ['input', 'Input Totals'],
  ['output', 'Output Totals'],
]);

/** Both sides of the return with their lines; the totals are what the input is above the output. */
export function buildGstr3bModel(
  rows: readonly TaxSummaryRow[],
  table: ColumnTable<ReportLine>,
): Gstr3bModel {
  // A row whose side is neither of the two gets into no group and no sum.
  const lines = SIDES.flatMap(side => rows.filter(row => row.side === side)).map(taxLine);
  const view = buildVariantView(lines, {
    sort: '',
    sortKeys: [],
    table,
    group: {
      of: line => line.text.side ?? '',
      label: side => LABELS.get(side) ?? '',
      compare: (a, b) => SIDES.indexOf(a.value) - SIDES.indexOf(b.value),
    },
  });
  const sumsOf = (side: string) => view.rows.filter(isGroupRow).find(({ value }) => value === side)?.figures;
  // A side without lines has no group row, so its sums are an empty object and count as 0 below.
  const [input = {}, output = {}] = SIDES.map(sumsOf);
  // The view's own totals add both sides together, so only their keys are used. With an input tax
  // of 1800 and an output tax of 2500.50, the tax becomes -700.50.
  const balance = Object.keys(view.totals).map(key => [
    key,
    roundToPaise((input[key] ?? 0) - (output[key] ?? 0)),
  ]);
  return { ...view, totals: Object.fromEntries(balance), input, output };
}

/**
 * The kind, the account and the rates kept here are what the screen later sends on to find the
 * bills of the line.
 */
function taxLine(row: TaxSummaryRow): ReportLine {
  const { side, invoice_type, account_id, trading_account, cgst_rate, sgst_rate, igst_rate } = row;
  const { taxable, cgst, sgst, igst } = row;
  return {
    kind: 'line',
    id: [invoice_type, account_id, cgst_rate, sgst_rate, igst_rate].join('|'),
    item: account_id,
    name: trading_account,
    text: { side, type: invoice_type },
    figures: {
      taxable,
      igst,
      cgst,
      sgst,
      tax: roundToPaise(cgst + sgst + igst),
      cgstRate: cgst_rate,
      sgstRate: sgst_rate,
      igstRate: igst_rate,
    },
  };
}
