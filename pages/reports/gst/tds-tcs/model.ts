/*
 * Turns the parties' turnovers into report lines with the tax at the typed rate. The minimum is
 * applied first, then the tax of each party is worked out, then Find narrows the lines, and
 * buildVariantView sorts and sums what is left. All of this works on rows already fetched, so a
 * new rate or minimum needs no new query.
 */
import type { TdsTcsRow } from '@zarvo/native-contract/books/reports/gst/tds-tcs';
import { roundSixDecimals } from '@zarvo/values/rounding';
import type { ColumnTable } from '~/kit/report/list-columns';
import { type ReportLine, type ReportModelResult, reportLineMatcher } from '~/kit/report/report-view';
import { buildVariantView } from '~/kit/report/variant-view';
import { type TdsTcsSearch, tdsTcsSortKeys } from './route';

export interface TdsTcs extends ReportModelResult {
  /** The rate in percent; 0 when none was typed. */
  rate: number;
  minimum: number;
  /** How many parties the minimum leaves out. */
  below: number;
}

export function buildTdsTcsLines(
  rows: readonly TdsTcsRow[],
  { basis, rate: typedRate, min, sort, q }: Pick<TdsTcsSearch, 'basis' | 'rate' | 'min' | 'sort' | 'q'>,
  table: ColumnTable<ReportLine>,
): TdsTcs {
  // Both come as text, and an empty text becomes 0; a rate of 0 gives each line a tax of 0.
  const [rate, minimum] = [Number(typedRate), Number(min)];
  const amountOf = (row: TdsTcsRow) => (basis === 'net' ? row.net : row.gross);
  const large = rows.filter(row => amountOf(row) >= minimum);
  const lines = large.map((row): ReportLine => {
    const amount = amountOf(row);
    return {
      kind: 'line',
      id: row.account_id,
      item: row.account_id,
      name: row.name,
      text: { city: row.city.trim(), pan: row.pan.trim().toUpperCase() },
      figures: { amount, tax: rate > 0 ? tdsTcsTax(amount, rate) : 0 },
    };
  });
  const view = buildVariantView(lines.filter(reportLineMatcher(q)), {
    sort,
    sortKeys: tdsTcsSortKeys,
    table,
  });
  // Counted before Find, so that searching for a party doesn't change the number left out.
  return { ...view, rate, minimum, below: rows.length - large.length };
}

/** The tax on an amount. The tax office rounds half a paisa away from zero. */
export function tdsTcsTax(amount: number, rate: number): number {
  // Rupees times percent are already paise: 1050 at 0.1 gives 105, which is 1.05. The first
  // rounding removes the noise of binary fractions: 100 at 1.005 gives 100.49999999999999, which
  // becomes 100.5 and then 101 paise.
  const paise = roundSixDecimals(amount * rate);
  // Math.round takes -12.5 to -12, so the sign is set aside and put back, which gives -13 just as
  // 12.5 gives 13.
  return (Math.sign(paise) * Math.round(Math.abs(paise))) / 100;
}
