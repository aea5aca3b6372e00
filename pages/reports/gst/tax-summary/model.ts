import type { TaxSummaryRow } from '@zarvo/native-contract/books/reports/gst/gst-tax-summary';
import { roundToPaise } from '@zarvo/values/rounding';
import { type Figures, sumFigures } from '~/kit/figures/sum-figures';
import { buildVariantView, type ReportLine, type ReportModelResult } from '~/kit/report/report-view';
import { gstr3bFigureKeys } from './route';

export interface Gstr3bModel extends ReportModelResult {
  input: Figures;
  output: Figures;
}

const SIDES: readonly string[] = ['input', 'output'];
const LABELS = new Map([
  ['input', 'Input Totals'],
  ['output', 'Output Totals'],
]);

/** Both sides of the return with their lines; the totals are what the input is above the output. */
export function buildGstr3bModel(rows: readonly TaxSummaryRow[]): Gstr3bModel {
  const lines = SIDES.flatMap(side => rows.filter(row => row.side === side)).map(taxLine);
  const view = buildVariantView(lines, {
    sort: '',
    sortKeys: [],
    figureKeys: gstr3bFigureKeys,
    sumKeys: gstr3bFigureKeys,
    group: {
      of: line => line.text.side ?? '',
      label: side => LABELS.get(side) ?? '',
      compare: (a, b) => SIDES.indexOf(a.value) - SIDES.indexOf(b.value),
    },
  });
  const [input = {}, output = {}] = SIDES.map(side =>
    sumFigures(
      lines.filter(line => line.text.side === side),
      gstr3bFigureKeys,
    ),
  );
  const balance = gstr3bFigureKeys.map(key => [key, roundToPaise((input[key] ?? 0) - (output[key] ?? 0))]);
  return { ...view, totals: Object.fromEntries(balance), input, output };
}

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
