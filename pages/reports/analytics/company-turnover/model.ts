/*
 * Turns bills into customers and then into the list. Rows become bill lines, these are grouped and
 * summed by customer, and the chosen customers yield either their bills or one line each.
 * Customers are formed before the choice is applied, so the field for choosing still offers those
 * not chosen. Find comes last and affects the view alone.
 */
import type { CompanyTurnoverRow } from '@zarvo/native-contract/books/reports/analytics/company-turnover';
import { groupBy } from '@zarvo/values/group-by';
import { partyKey } from '@zarvo/values/party-key';
import { compareCodeOrder, compareText } from '@zarvo/values/text-order';
import { sumColumns } from '~/kit/report/column-sums';
import type { ColumnTable } from '~/kit/report/list-columns';
import { type ReportLine, type ReportModelResult, reportLineMatcher } from '~/kit/report/report-view';
import { buildVariantView } from '~/kit/report/variant-view';
import { type CompanyTurnoverSearch, companyTurnoverFigureKeys, companyTurnoverSortKeys } from './route';
import { companyTurnoverAmounts } from './turnover';

export interface CompanyTurnoverView extends ReportModelResult {
  /** The customers to choose among. */
  parties: { value: string; label: string }[];
}

/**
 * The line's id is the party key that its bills keep in hidden.party. Choosing and grouping rely
 * on the two being equal.
 */
interface Customer {
  line: ReportLine;
  bills: ReportLine[];
}

export function buildCompanyTurnoverView(
  rows: readonly CompanyTurnoverRow[],
  { party, details, q, sort }: Pick<CompanyTurnoverSearch, 'party' | 'details' | 'q' | 'sort'>,
  table: ColumnTable<ReportLine>,
): CompanyTurnoverView {
  const customers = customersOf(rows, table);
  // An empty choice means all customers.
  const chosen = customers.filter(({ line }) => !party.length || party.includes(line.id));
  const lines = details ? chosen.flatMap(({ bills }) => bills) : chosen.map(({ line }) => line);
  // These are positions in the customers' order, not towns: the first chosen customer has 0, the
  // next 1. The groups are put in order by them.
  const places = new Map(chosen.map(({ line }, place) => [line.id, place]));
  const view = buildVariantView(lines.filter(reportLineMatcher(q)), {
    sort,
    // Where bills stand under their customers, only figures sort: the customers' own order holds over them.
    sortKeys: details ? companyTurnoverFigureKeys : companyTurnoverSortKeys,
    table,
    ...(details && {
      // Dates written as 2025-06-01 sort rightly as text, so code order is enough. Bills of one
      // day go by number.
      fallback: (a: ReportLine, b: ReportLine) =>
        compareCodeOrder(a.text.date ?? '', b.text.date ?? '') ||
        compareText(a.text.bill ?? '', b.text.bill ?? ''),
      group: {
        of: line => line.hidden?.party ?? '',
        // The bills of a group share a party key, so its first line can speak for the heading.
        label: (_, first) => first.text.party ?? '',
        note: (_, first) => first.text.place ?? '',
        sort: [],
        compare: (a, b) => (places.get(a.value) ?? 0) - (places.get(b.value) ?? 0),
      },
    }),
  });
  // The place is added because one name can stand for customers in two places.
  const parties = customers.map(({ line: { id, name, text } }) => ({
    value: id,
    label: text.place ? `${name} (${text.place})` : name,
  }));
  return { ...view, parties };
}

/** The customers by place and name; those who brought back all they bought have no turnover. */
function customersOf(rows: readonly CompanyTurnoverRow[], table: ColumnTable<ReportLine>): Customer[] {
  return [...groupBy(rows.map(billLine), bill => bill.hidden?.party ?? '')]
    .flatMap(([id, bills]): Customer[] => {
      const { party: name = '', place = '' } = bills[0]?.text ?? {};
      const figures = sumColumns(table, bills);
      // A net of 0 drops the customer with its bills, so they are missing from the details too: 2
      // sold and 2 returned leave nothing.
      return figures.net
        ? [{ bills, line: { kind: 'line', id, item: '', name, text: { place }, figures } }]
        : [];
    })
    .sort(
      (a, b) =>
        compareText(a.line.text.place ?? '', b.line.text.place ?? '') ||
        compareText(a.line.name, b.line.name),
    );
}

/**
 * A bill without an invoice number shows its book reference. The invoice id is kept hidden, for
 * opening the bill from the list.
 */
function billLine(row: CompanyTurnoverRow): ReportLine {
  return {
    kind: 'line',
    id: row.id,
    item: '',
    name: row.kind === 'SR' ? 'Sales return' : 'Sale',
    text: {
      party: row.party_name.trim(),
      place: row.place.trim(),
      bill: row.invoice_number || row.book_reference,
      date: row.date,
    },
    hidden: { party: partyKey(row.party_id, row.party_name, row.place), invoice: row.invoice_id },
    figures: companyTurnoverAmounts(row),
  };
}
