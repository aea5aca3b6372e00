/*
 * Describes the columns of the three registers, for the screen and for paper. `registerColumns`
 * picks the set by kind and fits it to the chosen unit, payment and view. `withRunTotals` then
 * adds the column of bill or company sums, which needs a built view because the sums depend on the
 * order of the lines. The keys of each table name the texts and figures of a `RegisterLine`.
 */
import { nameWithoutPlace } from '@zarvo/values/ledger-name';
import {
  formatCount,
  formatFixedAmount,
  formatReportQuantity,
  formatThreeDecimals,
} from '~/kit/figures/formats';
import {
  type ColumnTable,
  type FigureColumn,
  figureColumn,
  serialColumn,
  textColumn,
} from '~/kit/report/list-columns';
import type { ReportGroup, ReportLine } from '~/kit/report/report-view';
import { formatBillLineDate } from '../line-formats';
import type { RegisterLine, RegisterView } from './model';
import type { RegisterKind, RegisterSearch } from './search';

type TableChoices = Pick<RegisterSearch, 'pay' | 'units' | 'view'>;

/** The heading of a party, such as "Ravi Traders — TENALI", also where the account is called "Ravi Traders, Tenali". */
export function registerGroupLabel({ label, note }: ReportGroup): string {
  // An empty note gives the bare label; otherwise a party without an area would end in a loose
  // dash.
  return note ? `${nameWithoutPlace(label, note)} — ${note}` : label;
}

export function registerColumns(
  kind: RegisterKind,
  { pay, units, view }: TableChoices,
): ColumnTable<RegisterLine> {
  const isSummary = view === 'products';
  // `more` is spread last, so a column can replace the width or any other default given here.
  const money = (title: string, paper: string, more: Partial<FigureColumn<ReportLine>> = {}) =>
    figureColumn(title, formatFixedAmount, {
      width: '7.5rem',
      redBelowZero: true,
      paper: { title: paper },
      ...more,
    });
  // Litres and kilograms are shown with three decimals and so get the wider column.
  const quantity = (title: string, paper: string) =>
    figureColumn(title, units === 'ltkg' ? formatThreeDecimals : formatReportQuantity, {
      width: units === 'ltkg' ? '7.5rem' : '6rem',
      redBelowZero: true,
      paper: { title: paper },
    });
  // The column of names, which also carries the group headings. On screen a heading ends in its
  // count of lines, as in "Ravi Traders — TENALI (12)"; on paper it stands without the count.
  const item = (title: string, paper: string) => ({
    title,
    width: 'minmax(14rem, 1fr)',
    fill: true,
    text: (line: RegisterLine) => line.name,
    groupCell: (group: ReportGroup) => `${registerGroupLabel(group)} (${formatCount(group.count)})`,
    paper: { title: paper, groupText: registerGroupLabel },
  });
  // Cash bills alone are not grouped by party, so the customer gets a column of its own just then;
  // otherwise the heading names the customer. Prices are not summed, since 10 and 20 for two
  // products add up to nothing of use.
  if (kind === 'sales') {
    return {
      serial: serialColumn(),
      date: textColumn('Date', '6.5rem', {
        text: line => formatBillLineDate(line.text.date ?? ''),
        paper: { title: 'Inv.Date', kind: 'code' },
      }),
      bill: textColumn('Bill no', '7.5rem', { paper: { title: 'Inv. No.', minEm: 6, maxEm: 12 } }),
      item: item('Product', 'Product Name'),
      party: textColumn('Customer', 'minmax(14rem, 0.4fr)', { shown: pay === 'cash', phone: 'late' }),
      area: textColumn('Area', '8.5rem', { muted: true, phone: 'late' }),
      qty: quantity('Qty', 'Qty.'),
      price: money('Price', 'Price', { width: '6.5rem', summed: false }),
      amount: money('Amount', 'Amount', { phone: 'main' }),
    };
  }
  // A line here is one product from one supplier over the whole period, so there is no date, bill
  // or price to show.
  if (kind === 'purchases') {
    return {
      serial: serialColumn(),
      item: item('Product', 'Product Name'),
      company: textColumn('Company', 'minmax(12rem, 0.4fr)', { muted: true, phone: 'late' }),
      qty: quantity('Quantity', 'Quantity'),
      amount: money('Amount', 'Amount', { phone: 'main' }),
    };
  }
  const unit = units === 'ltkg' ? 'Lt/Kg' : 'Units';
  return {
    serial: serialColumn(),
    item: units === 'ltkg' ? item('Group', 'Product Group') : item('Product', 'Product Name'),
    qty: quantity('Sales qty', `Quantity in ${unit}`),
    returns: quantity('Returns', `Returns in ${unit}`),
    net: quantity('Net qty', `Net Qty. in ${unit}`),
    value: money('Sale value', 'Sal.Value'),
    returnValue: money('Return value', 'Ret.Value'),
    netValue: money('Net value', 'Net Value', { bold: true, phone: isSummary ? undefined : 'main' }),
  };
}

/** The table with the sums of bills, or of companies, which follow from the order in which the lines stand. */
export function withRunTotals(
  table: ColumnTable<RegisterLine>,
  kind: RegisterKind,
  { runTotal, runEnds }: Pick<RegisterView, 'runTotal' | 'runEnds'>,
): ColumnTable<RegisterLine> {
  // `least` decides which sums stay blank. A line that ends no run has no sum and counts as minus
  // infinity, so it is blank with either limit. For bills the limit is minus infinity itself, and
  // a bill of 0 still shows its total. For companies it is 0, and a total of 0 or -50 stays blank.
  const column = (title: string, paper: string, least: number): FigureColumn<RegisterLine> => ({
    title,
    width: '7.5rem',
    format: formatFixedAmount,
    // The 0 is a filler for lines without a sum; `isBlank` keeps it from being shown.
    figure: line => runTotal(line) ?? 0,
    ends: runEnds,
    isBlank: line => (runTotal(line) ?? Number.NEGATIVE_INFINITY) <= least,
    summed: false,
    bold: true,
    redBelowZero: true,
    paper: { title: paper },
  });
  if (kind === 'sales') {
    return { ...table, billTotal: column('Bill total', 'Bill Tot', Number.NEGATIVE_INFINITY) };
  }
  return kind === 'purchases' ? { ...table, companyTotal: column('Company total', 'Total', 0) } : table;
}
