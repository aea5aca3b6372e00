/*
 * Turns discount rows into list lines and, for paper, regroups those lines by party. Each row
 * becomes a line with shown text, a hidden party key and figures; the lines are then filtered by
 * the find text, sorted and summed. Printing starts from the rows of that finished list, so it
 * follows what was found or marked. The `Return` text set on a line is what later steps use to
 * tell returns from bills.
 */
import type { ExtraDiscountRow } from '@zarvo/native-contract/books/reports/analytics/extra-discounts';
import { formatDate } from '@zarvo/values/format';
import { groupBy } from '@zarvo/values/group-by';
import { partyKey } from '@zarvo/values/party-key';
import { compareText } from '@zarvo/values/text-order';
import { sumColumns } from '~/kit/report/column-sums';
import { filledBy } from '~/kit/report/filled';
import type { ColumnTable } from '~/kit/report/list-columns';
import {
  isGroupRow,
  type ReportGroup,
  type ReportLine,
  type ReportModelResult,
  type ReportRow,
  reportLineMatcher,
} from '~/kit/report/report-view';
import { buildVariantView } from '~/kit/report/variant-view';
import { type ExtraDiscountSearch, extraDiscountSortKeys } from './route';

/**
 * `bills` and `returns` count the lines left after the find text, and together they make up the
 * listed lines.
 */
export interface ExtraDiscountView extends ReportModelResult {
  bills: number;
  returns: number;
}

/**
 * Reads the text that `discountLine` sets, so the word must stay the same in both places.
 */
export function isReturnLine(line: ReportLine): boolean {
  return line.text.type === 'Return';
}

export function buildExtraDiscountLines(
  rows: readonly ExtraDiscountRow[],
  { q, sort }: Pick<ExtraDiscountSearch, 'q' | 'sort'>,
  table: ColumnTable<ReportLine>,
): ExtraDiscountView {
  // The full set is kept beside the found one, because `filledBy` is given both to tell whether a
  // column has anything to show.
  const all = rows.map(discountLine);
  const found = all.filter(reportLineMatcher(q));
  const view = buildVariantView(found, {
    sort,
    sortKeys: extraDiscountSortKeys,
    table,
    // Orders by party name, then by party key, so that two parties of the same name do not mix.
    // Last, `false` counts as 0 and `true` as 1, which puts a party's bills before its returns.
    fallback: (a, b) =>
      compareText(a.name, b.name) ||
      compareText(a.hidden?.party ?? '', b.hidden?.party ?? '') ||
      Number(isReturnLine(a)) - Number(isReturnLine(b)),
  });
  const returns = view.lines.filter(isReturnLine).length;
  return {
    ...view,
    filled: {
      extra: filledBy(all, found, line => line.figures.extra !== 0),
      type: filledBy(all, found, isReturnLine),
    },
    returns,
    bills: view.lines.length - returns,
  };
}

/**
 * Kinds SR and PR become returns and any other kind a bill. The figures are taken with the sign
 * they have, so a return lowers a sum just when its row is negative, as with 10 and -4 giving 6.
 */
function discountLine(row: ExtraDiscountRow): ReportLine {
  const { invoice_id, kind, party_id, party_name, date, invoice_number, place } = row;
  return {
    kind: 'line',
    id: invoice_id,
    item: '',
    name: party_name,
    text: {
      date,
      day: formatDate(date),
      bill: invoice_number,
      place,
      type: kind === 'SR' || kind === 'PR' ? 'Return' : 'Bill',
    },
    hidden: { party: partyKey(party_id, party_name) },
    figures: {
      gross: row.gross_amount,
      net: row.net_amount,
      discount: row.discount_amount,
      extra: row.extra_discount,
    },
  };
}

/**
 * Marks the id of a party's heading. Its total row uses `total:` with the same key, so the two ids
 * differ and `isPartyHeading` can tell them apart.
 */
const PARTY = 'party:';

/** The rows as paper has them: party by party the bills, with their returns after them and what is left in the end. */
export function extraDiscountPrintRows(
  rows: readonly ReportRow[],
  table: ColumnTable<ReportLine>,
): ReportRow[] {
  // Group rows are left out first, so that no sums are counted as bills.
  const bills = rows.filter(row => !isGroupRow(row));
  // Groups by the hidden key and not by the name, which two parties may share.
  const parties = groupBy(bills, bill => bill.hidden?.party ?? '');
  return [...parties].flatMap(([key, lines]) => {
    const returns = lines.filter(isReturnLine);
    // Heading and total are both made here over all the party's lines, returns included, so they
    // show the same figures.
    const group = (id: string, label: string): ReportGroup => ({
      kind: 'group',
      id,
      label,
      value: key,
      note: '',
      count: lines.length,
      figures: sumColumns(table, lines),
    });
    // `lines` keeps its order within bills and within returns, so the chosen sort still holds
    // inside each party.
    return [
      group(PARTY + key, `Name : ${lines[0]?.name}`),
      ...lines.filter(line => !isReturnLine(line)),
      ...returns,
      group(`total:${key}`, returns.length ? 'Net (bills less returns)' : 'Total'),
    ];
  });
}

export function isPartyHeading({ id }: ReportRow): boolean {
  return id.startsWith(PARTY);
}
