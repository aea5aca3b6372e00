/*
 * Describes how the TDS and TCS statement looks on screen and on paper. tdsTcsColumns builds the
 * table anew for the chosen side, tax, basis and rate, because its titles depend on them, and
 * tdsTcsPaper writes the same choices above the printed list. The small title functions are shared
 * with the status line of the screen, so that the two say the same.
 */
import { formatCount, formatFixedAmount, formatReportAmount } from '~/kit/figures/formats';
import { type ColumnTable, figureColumn, textColumn } from '~/kit/report/list-columns';
import type { PrintedList, ReportPaper } from '~/kit/report/list-prints';
import { dateRangeLine } from '~/kit/report/print/print-model';
import type { ReportLine } from '~/kit/report/report-view';
import type { TdsTcs } from './model';
import { type TdsTcsSearch, tdsTcsBasisOptions, type tdsTcsSortKeys, tdsTcsTaxOptions } from './route';

type Choices = Pick<TdsTcsSearch, 'side' | 'tax' | 'basis'>;

/** The tax with its rate: "T C S 1.00%". */
export function taxTitle({ tax }: Pick<Choices, 'tax'>, rate: number): string {
  // The rate has to be a number by now; an empty one arrives as 0 and gives "T C S 0.00%". The
  // title shows two decimals, but the tax is worked out with the rate as it is.
  return `${tdsTcsTaxOptions.find(({ value }) => value === tax)?.label} ${rate.toFixed(2)}%`;
}

/**
 * The basis "taxable" is what goes by the name of gross here, as buildTdsTcsLines reads the row's
 * gross for it.
 */
export function amountTitle({ basis }: Pick<Choices, 'basis'>): string {
  return basis === 'net' ? 'Net amount' : 'Gross amount';
}

/**
 * The keys amount and tax are those that buildTdsTcsLines gives the figures, and the type ties the
 * keys of the table to tdsTcsSortKeys.
 */
export function tdsTcsColumns(
  choices: Choices,
  rate: number,
): ColumnTable<ReportLine, (typeof tdsTcsSortKeys)[number]> {
  const party = choices.side === 'sales' ? 'Customer' : 'Supplier';
  return {
    item: {
      title: `${party} name`,
      width: 'minmax(16rem, 1fr)',
      fill: true,
      text: line => line.name,
      paper: { title: `${party} Name`, value: line => line.name.toUpperCase(), minEm: 14, maxEm: 30 },
    },
    city: textColumn('City', '9rem', { paper: { exportOnly: true } }),
    pan: textColumn('PAN', '7.5rem', { paper: { title: 'PAN NO.', kind: 'code' } }),
    amount: figureColumn(amountTitle(choices), formatReportAmount, {
      width: '9rem',
      bold: true,
      paper: { title: choices.basis === 'net' ? 'Net Amt.' : 'Gross Amt.' },
    }),
    tax: figureColumn(taxTitle(choices, rate), formatReportAmount, { width: '8rem' }),
  };
}

/**
 * The minimum comes from the built view, where it is a number, and not from the text in the
 * search. A choice that doesn't apply leaves an empty text in its place, such as a minimum of 0.
 */
export function tdsTcsPaper(
  { total, marked, find }: PrintedList<ReportLine>,
  { minimum }: Pick<TdsTcs, 'minimum'>,
  { start_date, end_date, side, basis }: TdsTcsSearch,
): ReportPaper {
  return {
    title: 'CUSTOMER / SUPPLIER WISE TURN-OVERS',
    lines: [{ label: dateRangeLine(start_date, end_date) }],
    choices: [
      `Credit ${side}`,
      tdsTcsBasisOptions.find(({ value }) => value === basis)?.label ?? '',
      minimum > 0 ? `Amount >= ${formatFixedAmount(minimum)}` : '',
      marked,
      find,
    ],
    totals: [{ ...total, label: `Total ${side === 'sales' ? 'Sales' : 'Purchase'} Value :` }],
    emptyText: 'No credit bills for these choices.',
  };
}

/**
 * The screen shows this only when at least one party was left out.
 */
export function leftOut({ below, minimum }: Pick<TdsTcs, 'below' | 'minimum'>): string {
  return `${formatCount(below)} below ${formatFixedAmount(minimum)} left out`;
}
