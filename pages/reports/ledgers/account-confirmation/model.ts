/*
 * Builds the list of accounts whose balances are to be confirmed. It starts from the accounts, not
 * from the trial balance, and looks up the type and the entry of each by id, so an account without
 * an entry can still be listed. The lines are narrowed by type, by having figures and by the
 * search text, and then go both to the shared view and into the two closing sums.
 */
import type { AccountType } from '@zarvo/native-contract/books/accounts/account-types';
import type { Account } from '@zarvo/native-contract/books/accounts/accounts';
import type { TrialBalanceEntry } from '@zarvo/native-contract/books/reports/financial/trial-balance';
import { areaLabel } from '@zarvo/values/area-label';
import { roundToPaise } from '@zarvo/values/rounding';
import { compareCodeOrder, compareText } from '@zarvo/values/text-order';
import type { ColumnTable } from '~/kit/report/list-columns';
import { type ReportLine, type ReportModelResult, reportLineMatcher } from '~/kit/report/report-view';
import { buildVariantView } from '~/kit/report/variant-view';
import { accountName } from '~/masters/account-rules';
import { signedBalance } from '../ledger-answers';
import { type ConfirmationSearch, confirmationSortKeys } from './route';

export interface ConfirmationList extends ReportModelResult {
  /** The sum of the closing balances in debit; that of the others follows. */
  closingDr: number;
  /**
   * The sum of the closing balances in credit, itself given above zero.
   */
  closingCr: number;
}

/**
 * The type's place is also kept among a line's figures, but isn't named here: it is no amount, and
 * would keep accounts without figures in the list.
 */
const FIGURES = ['opening', 'debit', 'credit', 'closing'];

/** Every account with what the trial balance says of it; balances are above zero in debit. */
export function buildAccountConfirmationLines(
  accounts: readonly Account[],
  types: readonly AccountType[],
  entries: readonly TrialBalanceEntry[],
  { types: chosen, zero, q, sort }: Pick<ConfirmationSearch, 'types' | 'zero' | 'q' | 'sort'>,
  table: ColumnTable<ReportLine>,
): ConfirmationList {
  // An account is looked up here once for its line; should two entries have the same account, the
  // later one counts.
  const entryOf = new Map(entries.map(entry => [entry.account_id, entry]));
  // The place is the index in `types`, so the caller's order of the types decides how the type
  // column sorts.
  const typeOf = new Map(types.map(({ id, name }, place) => [id, { name, place }]));
  const lines = accounts
    .filter(account => !chosen.length || chosen.includes(account.account_type))
    .map((account): ReportLine => {
      // An account of an unknown type gets a blank type name and a place one past the last, so
      // with two types, at 0 and 1, it ranks at 2, behind both.
      const type = typeOf.get(account.account_type) ?? { name: '', place: types.length };
      return {
        kind: 'line',
        id: account.id,
        item: '',
        name: accountName(account),
        text: { type: type.name, name: accountName(account), area: areaLabel(account) },
        figures: { type: type.place, ...figuresOf(entryOf.get(account.id)) },
      };
    })
    .filter(line => zero || FIGURES.some(key => line.figures[key]))
    .filter(reportLineMatcher(q));
  const view = buildVariantView(lines, {
    sort,
    sortKeys: confirmationSortKeys,
    table,
    // The id settles the order of accounts with the same name.
    fallback: (a, b) => compareText(a.name, b.name) || compareCodeOrder(a.id, b.id),
  });
  // A side of 1 keeps the debits and -1 turns the credits positive, while `Math.max` drops the
  // other side to zero. Closings of 100, -30 and -5 give 100 for 1 and 35 for -1. The sums cover
  // the filtered lines, so they follow the search text too.
  const sumOf = (side: number) =>
    roundToPaise(lines.reduce((sum, { figures: { closing = 0 } }) => sum + Math.max(0, side * closing), 0));
  return { ...view, closingDr: sumOf(1), closingCr: sumOf(-1) };
}

/**
 * Joins each amount with its credit flag into one signed balance. Without an entry all four
 * figures are zero, so the account drops out of the list unless `zero` is set.
 */
function figuresOf(entry: TrialBalanceEntry | undefined) {
  if (!entry) return { opening: 0, debit: 0, credit: 0, closing: 0 };
  return {
    opening: signedBalance(entry.opening_balance, entry.opening_balance_is_credit),
    debit: entry.period_debit,
    credit: entry.period_credit,
    closing: signedBalance(entry.closing_balance, entry.closing_balance_is_credit),
  };
}
