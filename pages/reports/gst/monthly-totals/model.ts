/*
 * Merges the answered months into one line for each month and has the shared view builder total
 * them. Each figure is summed over all parts of a month before it is rounded.
 */
import type { TaxFigures, TaxMonth } from '@zarvo/native-contract/books/reports/gst/gst-tax-summary';
import { groupBy } from '@zarvo/values/group-by';
import { monthName } from '@zarvo/values/months';
import { roundToPaise } from '@zarvo/values/rounding';
import type { ColumnTable } from '~/kit/report/list-columns';
import type { ReportLine, ReportModelResult } from '~/kit/report/report-view';
import { buildVariantView } from '~/kit/report/variant-view';

/** The name of a month: "2024-04" becomes "April 2024". */
export function monthLabel(month: string): string {
  const name = monthName(month);
  return name ? `${name} ${month.slice(0, 4)}` : month;
}

/** A month may stand there twice: a long period is asked for in parts, which may end within one. */
export function buildGstMonthRows(
  answered: readonly TaxMonth[],
  table: ColumnTable<ReportLine>,
): ReportModelResult {
  // Without this step a month that two parts share would show as two lines with the same id.
  const months = groupBy(answered, ({ month }) => month);
  const lines = Array.from(months, ([month, parts]): ReportLine => {
    // Rounding comes last so that fractions are not lost part by part: two parts of 2.5 + 2.5 give
    // 5 + 5 = 10.
    const sum = (side: 'input' | 'output', ...figures: (keyof TaxFigures)[]) =>
      roundToPaise(parts.reduce((total, part) => total + sumOf(part[side], figures), 0));
    // The id keeps the raw "2024-04" form, which the screen needs to work out the dates when a
    // month is opened.
    return {
      kind: 'line',
      id: month,
      item: '',
      name: monthLabel(month),
      text: {},
      figures: {
        inTaxable: sum('input', 'taxable'),
        inGst: sum('input', 'cgst', 'sgst'),
        inIgst: sum('input', 'igst'),
        outTaxable: sum('output', 'taxable'),
        outGst: sum('output', 'cgst', 'sgst'),
        outIgst: sum('output', 'igst'),
      },
    };
  });
  // With no sort keys there is nothing to sort by.
  return buildVariantView(lines, {
    sort: '',
    sortKeys: [],
    table,
  });
}

function sumOf(taxes: TaxFigures, figures: readonly (keyof TaxFigures)[]): number {
  return figures.reduce((total, figure) => total + taxes[figure], 0);
}
