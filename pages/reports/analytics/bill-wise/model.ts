import type { BillWiseAnswer, BillWiseBill } from '@zarvo/native-contract/books/reports/analytics/bill-wise';
import { formatDate } from '@zarvo/values/format';
import { compareCodeOrder } from '@zarvo/values/text-order';
import { withChanges } from '@zarvo/values/with-changes';
import type { ColumnTable } from '~/kit/report/list-columns';
import {
  isGroupRow,
  type ReportGroup,
  type ReportLine,
  type ReportModelResult,
  type ReportRow,
  reportLineMatcher,
} from '~/kit/report/report-view';
import { buildVariantView, type VariantGrouping } from '~/kit/report/variant-view';
import { type BillWiseSearch, billWiseSortKeys } from './route';
import type { BillWiseKind } from './titles';

export interface BillWiseLine extends ReportLine {
  seriesId: string;
  channel: BillWiseBill['trade_channel'];
}

export interface BillWiseLines {
  lines: BillWiseLine[];
  /** The series that the bills are of, to choose from. */
  series: { value: string; label: string }[];
}

/**
 * A bill of the list. It makes its texts and figures when they are asked for: few of a year's bills are ever in view.
 */
class ListedBill implements BillWiseLine {
  readonly kind = 'line';
  readonly item = '';

  constructor(
    private readonly bills: BillWiseAnswer['data']['bills'],
    private readonly amounts: readonly number[],
    private readonly place: number,
  ) {}

  get id() {
    return this.bills.invoice_id[this.place] ?? '';
  }
  get name() {
    return this.bills.party_name[this.place] ?? '';
  }
  get text() {
    const { invoice_number, date, city, series, payment_mode } = this.bills;
    return {
      bill: invoice_number[this.place] ?? '',
      date: date[this.place] ?? '',
      city: city[this.place] ?? '',
      series: series[this.place] ?? '',
      mode: payment_mode[this.place] ?? '',
    };
  }
  get figures() {
    return { amount: this.amounts[this.place] ?? 0 };
  }
  get seriesId() {
    return this.bills.series_id[this.place] ?? '';
  }
  get channel() {
    return this.bills.trade_channel[this.place] ?? 'wholesale';
  }
}

/**
 * The lines of the bills. A sale counts with its item lines alone, as its products do; purchases and the daily detail
 * count with their totals.
 */
function toBillWiseLines(kind: BillWiseKind, { bills }: BillWiseAnswer['data']): BillWiseLine[] {
  const amounts = kind === 'sales' ? bills.analysis_amount : bills.net_amount;
  return amounts.map((_, place) => new ListedBill(bills, amounts, place));
}

/** Joins the bills of a long period, which came in parts. */
export function joinBillWise(kind: BillWiseKind, parts: readonly BillWiseAnswer['data'][]): BillWiseLines {
  const met = new Set(parts.flatMap(({ bills }) => [...new Set(bills.series_id)]));
  return {
    lines: parts.flatMap(part => toBillWiseLines(kind, part)),
    series: (parts.at(-1)?.series ?? [])
      .filter(({ id }) => met.has(id))
      .map(({ id, name }) => ({ value: id, label: name || '(No name)' })),
  };
}

const BY_DAY: VariantGrouping<BillWiseLine> = {
  of: line => line.text.date ?? '',
  label: formatDate,
  compare: (a, b) => compareCodeOrder(a.value, b.value),
};

type BillWiseChoices = Pick<BillWiseSearch, 'q' | 'sort' | 'series' | 'channel'>;

export function buildBillWiseLines(
  kind: BillWiseKind,
  lines: readonly BillWiseLine[],
  { q, sort, series, channel }: BillWiseChoices,
  table: ColumnTable<BillWiseLine>,
): ReportModelResult<BillWiseLine> {
  const chosen = new Set(series);
  const isChosen = (line: BillWiseLine) =>
    kind === 'daily'
      ? line.channel === channel
      : !chosen.size || chosen.has(line.seriesId) || chosen.has(line.text.series ?? '');
  return buildVariantView(lines.filter(isChosen).filter(reportLineMatcher(q)), {
    sort,
    sortKeys: billWiseSortKeys,
    table,
    group: BY_DAY,
  });
}

const TOTAL = 'total:';

/** The rows as paper has them, where each day ends with its total. */
export function billWisePrintRows(
  rows: readonly ReportRow<BillWiseLine>[],
  dayTotal: string,
): ReportRow<BillWiseLine>[] {
  const printed: ReportRow<BillWiseLine>[] = [];
  let day: ReportGroup | undefined;
  const endDay = () => day && printed.push(withChanges(day, { id: `${TOTAL}${day.id}`, label: dayTotal }));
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
