/*
 * Turns the rows of the cash discount answer into report lines and adds up, from those same lines,
 * what each range of days has brought. The summary reads figures and texts by the names that the
 * first function gives them, so the two must change together. Discounts are summed as the rows
 * give them and are not worked out again from the rates in the search.
 */
import {
  type CashDiscountRow,
  cashDiscountSettlementTypes,
  OPENED_AGAIN,
} from '@zarvo/native-contract/books/reports/outstanding/cash-discount';
import { dayRanges, placeOfDays } from '@zarvo/values/day-ranges';
import { roundToPaise } from '@zarvo/values/rounding';
import { sumFigures } from '~/kit/figures/sum-figures';
import { summedView } from '~/kit/report/column-sums';
import type { ColumnTable } from '~/kit/report/list-columns';
import type { ReportLine, ReportModelResult } from '~/kit/report/report-view';
import { boundaryList } from '../day-boundaries';
import { type CashDiscountSearch, cashDiscountRateKeys } from './route';

export function toCashDiscountLines(
  rows: readonly CashDiscountRow[],
  table: ColumnTable<ReportLine>,
): ReportModelResult {
  // One invoice can take several lines, so the place in the answer serves as the id.
  const lines = rows.map(
    (row, place): ReportLine => ({
      kind: 'line',
      id: String(place),
      item: '',
      name: row.invoice_number,
      text: {
        date: row.date,
        invoice: row.invoice_number,
        receivedOn: row.settlement_date,
        type: row.settlement_type,
      },
      figures: {
        amount: row.invoice_amount,
        received: row.settled,
        days: row.days,
        rate: row.discount_percent,
        discount: row.discount,
        due: row.due,
      },
    }),
  );
  return summedView(lines, table);
}

export interface DiscountRange {
  label: string;
  received: number;
  rate: number;
  discount: number;
}

export interface CashDiscountSummary {
  /** The balance of a customer at the start, which earns no discount. */
  opening: number;
  rows: DiscountRange[];
  received: number;
  discount: number;
}

/** The payments that came in time, by the ranges that are in use. */
export function cashDiscountSummary(
  lines: readonly ReportLine[],
  search: Pick<
    CashDiscountSearch,
    'party' | 'b1' | 'b2' | 'b3' | 'b4' | (typeof cashDiscountRateKeys)[number]
  >,
): CashDiscountSummary {
  const ranges = dayRanges(boundaryList(search));
  const settling: readonly string[] = cashDiscountSettlementTypes[search.party];
  const isOpening = ({ text }: ReportLine) => text.invoice?.startsWith('Op.') ?? false;
  const isBrought = (line: ReportLine) => isOpening(line) || line.text.invoice === OPENED_AGAIN;
  // A line of a brought-forward or reopened bill is left out even when its type is one that
  // settles.
  const counted = lines.filter(line => settling.includes(line.text.type ?? '') && !isBrought(line));
  const rows = ranges.map(({ place, after, to }) => {
    // When this is above 0, lines whose own rate is 0 drop out: with d1 at 2, a payment of 60
    // after 9 days at no rate isn't counted. When it is 0, such lines stay in.
    const rate = search[cashDiscountRateKeys[place] ?? 'd5'];
    // Money that was lent and came back earns nothing, whatever the range gives.
    const inRange = counted.filter(
      ({ figures }) => placeOfDays(ranges, figures.days ?? 0) === place && (figures.rate || !rate),
    );
    const { received = 0, discount = 0 } = sumFigures(inRange, ['received', 'discount']);
    // `after` itself lies outside the range: a payment after 30 days falls under "0 - 30", and "30
    // - 60" begins with day 31.
    return {
      label: to === Number.POSITIVE_INFINITY ? `${after} and Above` : `${after} - ${to}`,
      received,
      discount,
      rate,
    };
  });
  // Adding decimals can leave tiny remainders, so the sum is rounded.
  const total = (key: 'received' | 'discount') => roundToPaise(rows.reduce((sum, row) => sum + row[key], 0));
  // Of accounts that were merged, each has brought its own.
  const { amount: opening = 0 } = sumFigures(lines.filter(isOpening), ['amount']);
  // Opening lines count with their invoice amount, settled or pending: 900 and 50 give 950. The
  // totals don't include it.
  return {
    opening: search.party === 'customer' ? opening : 0,
    rows,
    received: total('received'),
    discount: total('discount'),
  };
}
