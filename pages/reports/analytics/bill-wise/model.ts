import type { BillWiseAnswer, BillWiseBill } from '@zarvo/native-contract/books/reports/analytics/bill-wise';
import { formatDate } from '@zarvo/values/format';
import {
  buildVariantView,
  isGroupRow,
  type ReportGroup,
  type ReportLine,
  type ReportModelResult,
  type ReportRow,
  reportLineMatcher,
  type VariantGrouping,
} from '~/kit/report/report-view';
import { type BillWiseSearch, billWiseFigureKeys, billWiseSortKeys } from './route';
import type { BillWiseKind } from './titles';

export interface BillWiseLine extends ReportLine {
  seriesId: string;
  channel: BillWiseBill['trade_channel'];
}

export interface BillWiseLines {
  lines: BillWiseLine[];
  /** Those that the bills are of, as choices. */
  series: { value: string; label: string }[];
}

/** A sale counts with its item lines alone, as its products do; purchases and the daily detail with their totals. */
export function toBillWiseLines(
  kind: BillWiseKind,
  { bills, series }: BillWiseAnswer['data'],
): BillWiseLines {
  const lines = bills.map(
    (bill): BillWiseLine => ({
      kind: 'line',
      id: bill.invoice_id,
      item: '',
      name: bill.party_name,
      text: {
        bill: bill.invoice_number,
        date: bill.date,
        city: bill.city,
        series: bill.series,
        mode: bill.payment_mode,
      },
      figures: { amount: kind === 'sales' ? bill.analysis_amount : bill.net_amount },
      seriesId: bill.series_id,
      channel: bill.trade_channel,
    }),
  );
  return { lines, series: series.map(({ id, name }) => ({ value: id, label: name || '(No name)' })) };
}

const BY_DAY: VariantGrouping<BillWiseLine> = {
  of: line => line.text.date ?? '',
  label: formatDate,
  compare: (a, b) => (a.value < b.value ? -1 : 1),
};

type BillWiseChoices = Pick<BillWiseSearch, 'q' | 'sort' | 'series' | 'channel'>;

export function buildBillWiseLines(
  kind: BillWiseKind,
  lines: readonly BillWiseLine[],
  { q, sort, series, channel }: BillWiseChoices,
): ReportModelResult<BillWiseLine> {
  const chosen = new Set(series);
  const isChosen = (line: BillWiseLine) =>
    kind === 'daily'
      ? line.channel === channel
      : !chosen.size || chosen.has(line.seriesId) || chosen.has(line.text.series ?? '');
  const isFound = q ? reportLineMatcher(q) : () => true;
  return buildVariantView(
    lines.filter(line => isChosen(line) && isFound(line)),
    {
      ...{ sort, sortKeys: billWiseSortKeys, figureKeys: billWiseFigureKeys, sumKeys: billWiseFigureKeys },
      group: BY_DAY,
    },
  );
}

const TOTAL = 'total:';

/** On paper each day ends with its total. */
export function billWisePrintRows(
  rows: readonly ReportRow<BillWiseLine>[],
  dayTotal: string,
): ReportRow<BillWiseLine>[] {
  const printed: ReportRow<BillWiseLine>[] = [];
  let day: ReportGroup | undefined;
  const endDay = () => day && printed.push({ ...day, id: `${TOTAL}${day.id}`, label: dayTotal });
  for (const row of rows) {
    if (isGroupRow(row)) {
      endDay();
      day = row;
    }
    printed.push(row);
  }
  endDay();
  return printed;
}

export function isDayHeading(row: ReportRow<BillWiseLine>): boolean {
  return isGroupRow(row) && !row.id.startsWith(TOTAL);
}
