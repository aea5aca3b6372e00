/*
 * Turns the fetched cheques into the rows of the register. They are filtered by day of issue and
 * number, sorted as the view wants them and, in the pending list, put under headings of payees.
 * Totals and count are taken from the cheques alone, so headings add nothing to them. No state is
 * kept, so equal input gives equal rows.
 */
import type { ListedCheque } from '@zarvo/native-contract/books/issued-cheques/issued-cheques';
import { groupBy } from '@zarvo/values/group-by';
import { compareCodeOrder, compareText } from '@zarvo/values/text-order';
import { sumColumns } from '~/kit/report/column-sums';
import type { ColumnTable } from '~/kit/report/list-columns';
import type { ReportModelResult, ReportRow } from '~/kit/report/report-view';
import type { IssuedChequesSearch } from './route';

export interface ChequeLine {
  kind: 'line';
  id: string;
  /** The payee. */
  name: string;
  cheque: ListedCheque;
}

type Range = Pick<IssuedChequesSearch, 'view' | 'from' | 'to' | 'from_no' | 'to_no'>;

/** CHQ-000123 counts as 123. */
export function chequeNumberValue(number: string): number {
  // Every digit counts, wherever it stands, and a number without digits gives 0.
  return Number(number.replace(/\D/g, ''));
}

/** The cheques of the range in the order of their view; the pending ones stand under their payees. */
export function buildIssuedChequeRows(
  cheques: readonly ListedCheque[],
  range: Range,
  table: ColumnTable<ChequeLine>,
): ReportModelResult<ChequeLine> {
  // `filter` makes a new array, so the sort at the end does not reorder the caller's cheques.
  const lines = cheques
    .filter(cheque => isInRange(cheque, range))
    .map(cheque => {
      const { id, payee_name: name } = cheque;
      return { kind: 'line' as const, id, name, cheque };
    })
    .sort(comparison(range));
  const rows = range.view === 'pending' ? underPayees(lines, table) : lines;
  return { rows, lines, totals: sumColumns(table, lines), count: lines.length };
}

function isInRange({ issued_date, cheque_number }: ListedCheque, { from, to, from_no, to_no }: Range) {
  // Both ends belong to the range. Dates are compared as text, which is right for dates written
  // year first, such as 2025-06-02. An empty bound, or a number of 0, sets no limit.
  const number = chequeNumberValue(cheque_number);
  return (
    (!from || issued_date >= from) &&
    (!to || issued_date <= to) &&
    (!Number(from_no) || number >= Number(from_no)) &&
    (!Number(to_no) || number <= Number(to_no))
  );
}

function comparison({ view, from_no, to_no }: Range): (a: ChequeLine, b: ChequeLine) => number {
  const byNumber = (a: ChequeLine, b: ChequeLine) =>
    chequeNumberValue(a.cheque.cheque_number) - chequeNumberValue(b.cheque.cheque_number);
  if (view === 'pending') return (a, b) => compareText(a.name, b.name) || byNumber(a, b);
  // The check list goes by number only when a range of numbers is asked for; otherwise it goes by
  // date like the register, with the number deciding within a day.
  if (view === 'list' && (from_no || to_no)) return byNumber;
  return (a, b) => compareCodeOrder(a.cheque.issued_date, b.cheque.issued_date) || byNumber(a, b);
}

/** Payees of one name are one group. */
function underPayees(lines: readonly ChequeLine[], table: ColumnTable<ChequeLine>): ReportRow<ChequeLine>[] {
  return [...groupBy(lines, ({ name }) => name)].flatMap(([label, cheques]) => {
    // The heading takes the account of its first cheque, and the name if that cheque has none.
    const value = cheques[0]?.cheque.payee_account || label;
    const figures = sumColumns(table, cheques);
    const heading = { id: `payee:${value}`, label, value, note: '', count: cheques.length, figures };
    return [{ kind: 'group' as const, ...heading }, ...cheques];
  });
}
