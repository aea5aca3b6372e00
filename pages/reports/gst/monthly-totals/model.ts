import type { TaxMonth } from '@zarvo/native-contract/books/reports/gst/gst-tax-summary';
import { monthName } from '@zarvo/values/months';
import { roundToPaise } from '@zarvo/values/rounding';
import { buildVariantView, type ReportLine, type ReportModelResult } from '~/kit/report/report-view';
import { gstSummaryFigureKeys } from './route';

/** The name of a month: "2024-04" becomes "April 2024". */
export function monthLabel(month: string): string {
  const name = monthName(month);
  return name ? `${name} ${month.slice(0, 4)}` : month;
}

export function buildGstMonthRows(months: readonly TaxMonth[]): ReportModelResult {
  const lines = months.map(({ month, input, output }): ReportLine => {
    const label = monthLabel(month);
    return {
      kind: 'line',
      id: month,
      item: '',
      name: label,
      text: {},
      figures: {
        inTaxable: roundToPaise(input.taxable),
        inGst: roundToPaise(input.cgst + input.sgst),
        inIgst: roundToPaise(input.igst),
        outTaxable: roundToPaise(output.taxable),
        outGst: roundToPaise(output.cgst + output.sgst),
        outIgst: roundToPaise(output.igst),
      },
    };
  });
  return buildVariantView(lines, {
    sort: '',
    sortKeys: [],
    figureKeys: gstSummaryFigureKeys,
    sumKeys: gstSummaryFigureKeys,
  });
}
