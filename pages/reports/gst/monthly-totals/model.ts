import type { TaxMonth } from '@zarvo/native-contract/books/reports/gst/gst-tax-summary';
import { daysInMonth, splitDate } from '@zarvo/values/calendar-date';
import { clampDate } from '@zarvo/values/dates';
import { roundToPaise } from '@zarvo/values/rounding';
import type { Period } from '~/kit/report/period';
import { buildVariantView, type ReportLine, type ReportModelResult } from '~/kit/report/report-view';
import { gstSummaryFigureKeys } from './route';

const monthNames = [
  ...['January', 'February', 'March', 'April', 'May', 'June'],
  ...['July', 'August', 'September', 'October', 'November', 'December'],
];

/** "2024-04" becomes "April 2024". */
export function monthLabel(month: string): string {
  const [year, number = 0] = splitDate(month);
  const name = monthNames[number - 1];
  return name ? `${name} ${year}` : month;
}

/** The month's days that lie in a period; an empty bound is none. */
export function monthPeriodWithin(month: string, from: string, to: string): Period {
  const [year, number] = splitDate(month);
  return {
    start: clampDate(`${month}-01`, from, ''),
    end: clampDate(`${month}-${daysInMonth(year, number)}`, '', to),
  };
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
