import { roundToPaise } from '@zarvo/values/rounding';
import { rowMatcher } from '~/kit/choose/fuzzy-search';
import { formatAmountOrBlank } from '~/kit/figures/formats';
import type { Figures } from '~/kit/figures/sum-figures';
import type { ListLine, ReportGroup, ReportModelResult, ReportRow } from '~/kit/report/report-view';

// What reports on ledgers show: one account after the other, each with its opening, its postings and, where there
// are several, its totals. Amounts are rupees, and balances and interest stand above zero in debit.

export interface LedgerRow extends ListLine {
  /** The row is a posting, the opening above the postings, or the totals below them. */
  kind: 'line' | 'opening' | 'footer';
  account: string;
  date: string;
  /** The code of the document's type. */
  type: string;
  ref: string;
  particulars: string;
  narration: string;
  debit: number;
  credit: number;
  /** The balance after this row. */
  balance: number;
  /** The id of the bill that the row opens; a voucher is opened by the id of its posting. */
  invoice?: string;
  posting?: string;
  /** The company that the posting comes from, in a ledger over several. */
  company?: string;
  /** For how many days interest is charged on the posting; the amount follows. */
  days?: number;
  interest?: number;
}

export interface LedgerAccount {
  id: string;
  name: string;
  /** The balance that the ledger begins with; null where it doesn't tell of one. */
  opening: number | null;
  postings: readonly LedgerRow[];
  closing: number;
  /** The interest on all postings, where it is charged; the closing balance with it follows. */
  interest?: number;
  grandTotal?: number;
}

export interface LedgerView extends ReportModelResult<LedgerRow> {
  /** The accounts that are left of those given: among many, those with nothing to show are left out. */
  accounts: readonly LedgerAccount[];
  /** The sums of debits and credits with the openings on their sides. */
  withOpenings: { debit: number; credit: number };
  /** The closing balance of the one account; null where there are many. */
  closing: number | null;
}

const matcher = rowMatcher((row: LedgerRow) => [
  row.date,
  row.type,
  row.ref,
  row.particulars,
  row.narration,
  row.company ?? '',
  ...amountTexts(row),
]);

/** The amounts of a posting as they are read, and as they are typed. */
function amountTexts({ debit, credit }: LedgerRow): string[] {
  return [debit, credit].flatMap(amount => (amount ? [formatAmountOrBlank(amount), String(amount)] : []));
}

/** The texts by which Find knows a posting; openings and totals stand there whatever is sought. */
export function ledgerRowNames(row: LedgerRow): string[] | null {
  return row.kind === 'line' ? [row.ref, ...amountTexts(row)] : null;
}

/**
 * The accounts one after the other. Find narrows the postings and their sums: openings, balances and all interest stay
 * those of the full ledger.
 */
export function buildLedgerView(accounts: readonly LedgerAccount[], find = '', multi = false): LedgerView {
  const kept = multi ? accounts.filter(({ opening, postings }) => opening || postings.length > 0) : accounts;
  const found = find && new Set(kept.flatMap(account => account.postings).filter(matcher(find)));
  const rows: ReportRow<LedgerRow>[] = [];
  const lines: LedgerRow[] = [];
  const sums = newSums();
  const withOpenings = { debit: 0, credit: 0 };
  for (const account of kept) {
    const { opening, closing } = account;
    const postings = found ? account.postings.filter(posting => found.has(posting)) : account.postings;
    const shown = sumPostings(postings);
    const brought = sides(opening ?? 0);
    const total = {
      debit: roundToPaise(shown.debit + brought.debit),
      credit: roundToPaise(shown.credit + brought.credit),
    };
    if (multi) rows.push(accountHeading(account, postings.length));
    if (opening !== null) rows.push(balanceRow('opening', account, 'Opening Balance', opening, brought));
    for (const posting of postings) {
      rows.push(posting);
      lines.push(posting);
    }
    if (multi) {
      const { days, interest } = shown;
      rows.push({
        ...balanceRow('footer', account, 'Totals · Closing Balance', closing, total),
        ...(account.interest !== undefined && { days, interest }),
      });
    }
    for (const key of ['debit', 'credit', 'days'] as const) sums[key] += shown[key];
    sums.interest += account.interest ?? 0;
    withOpenings.debit += total.debit;
    withOpenings.credit += total.credit;
  }
  const [only] = kept;
  const closing = multi || !only ? null : only.closing;
  return {
    rows,
    lines,
    totals: { ...rounded(sums), ...(closing !== null && { balance: closing }) },
    count: lines.length,
    accounts: kept,
    withOpenings: { debit: roundToPaise(withOpenings.debit), credit: roundToPaise(withOpenings.credit) },
    closing,
  };
}

type Sums = Record<'debit' | 'credit' | 'days' | 'interest', number>;

function newSums(): Sums {
  return { debit: 0, credit: 0, days: 0, interest: 0 };
}

function rounded(sums: Sums): Sums {
  const { debit, credit, days, interest } = sums;
  return { debit: roundToPaise(debit), credit: roundToPaise(credit), days, interest: roundToPaise(interest) };
}

function sumPostings(postings: readonly LedgerRow[]): Sums {
  const sums = newSums();
  for (const { debit, credit, days = 0, interest = 0 } of postings) {
    sums.debit += debit;
    sums.credit += credit;
    sums.days += days;
    sums.interest += interest;
  }
  return rounded(sums);
}

/** A balance as an amount on its side, debit or credit. */
function sides(balance: number): { debit: number; credit: number } {
  return { debit: Math.max(0, balance), credit: Math.max(0, -balance) };
}

function accountHeading({ id, name, closing }: LedgerAccount, count: number): ReportGroup {
  const figures: Figures = { balance: closing };
  return { kind: 'group', id: `account:${id}`, label: name, value: id, note: '', count, figures };
}

function balanceRow(
  kind: 'opening' | 'footer',
  { id }: LedgerAccount,
  narration: string,
  balance: number,
  amounts: { debit: number; credit: number },
): LedgerRow {
  const texts = { date: '', type: '', ref: '', particulars: '', narration };
  return { kind, id: `${kind}:${id}`, account: id, ...texts, ...amounts, balance };
}
