/*
 * Turns the engine's entries into the rows of a trial balance and works out whether the books
 * tally. Each entry becomes a line with figures for the chosen option; lines without figures drop
 * out, the difference is taken, and then Find narrows the rest. Customers, suppliers and farmers
 * are grouped by the side of their balance, other accounts by type. The same grouping serves the
 * grouped view and the party totals below an ungrouped list.
 */
import type { TrialBalanceEntry } from '@zarvo/native-contract/books/reports/financial/trial-balance';
import { isTypeAmong, PARTY_TYPES, SUNDRY_TYPES } from '@zarvo/values/party-types';
import { roundToPaise } from '@zarvo/values/rounding';
import { formatDrCr } from '~/kit/figures/formats';
import type { Figures } from '~/kit/figures/sum-figures';
import type { ColumnTable } from '~/kit/report/list-columns';
import {
  type ReportGroup,
  type ReportLine,
  type ReportModelResult,
  reportLineMatcher,
} from '~/kit/report/report-view';
import { buildVariantView, type VariantGrouping } from '~/kit/report/variant-view';
import { parseSortSpec } from '~/runtime/search/sort-keys';
import { signedBalance } from '../../ledgers/ledger-answers';
import {
  type TrialBalanceOption,
  type TrialBalanceSearch,
  trialBalanceFigureKeys,
  trialBalanceSortKeys,
} from './route';

export interface TrialBalance extends ReportModelResult {
  /** Debits less credits of all accounts, whatever Find shows: the books tally when it is 0. */
  difference: number;
}

/**
 * Marks, hidden columns and the period are left out, so changing a mark doesn't call for a new
 * model.
 */
type ModelSearch = Pick<TrialBalanceSearch, 'option' | 'group' | 'summary' | 'sort' | 'q'>;

/** The groups of parties by the side of their balance. They stand below all other accounts, in this order. */
const PARTY_GROUPS = new Map([
  ['sundry-debtors', 'Sundry Debtors'],
  ['sundry-creditors', 'Sundry Creditors'],
  ['farmers-debtors', 'Farmers Debtors'],
  ['farmers-creditors', 'Farmers Creditors'],
]);

/**
 * Returns one of three shapes: groups, a plain list with each party (detailed), or a list whose
 * parties are drawn together into totals.
 */
export function buildTrialBalance(
  entries: readonly TrialBalanceEntry[],
  search: ModelSearch,
  table: ColumnTable<ReportLine>,
): TrialBalance {
  // An account with 500 debit and 500 credit nets to 0 under transactions and drops out; under
  // detailed it stays, since both movements are figures of their own.
  const accounts = entries
    .map(entry => trialBalanceLine(entry, search.option))
    .filter(({ figures }) => trialBalanceFigureKeys.some(key => figures[key]));
  // Taken before Find narrows the lines, and rounded at each step so that fractions can't add up
  // over many accounts.
  const difference = accounts.reduce(
    (sum, { figures: { debit = 0, credit = 0 } }) => roundToPaise(sum + debit - credit),
    0,
  );
  const lines = accounts.filter(reportLineMatcher(search.q));
  const options = {
    sort: search.sort,
    sortKeys: trialBalanceSortKeys,
    table,
  };
  // Built from all accounts rather than the found ones, so the order of groups doesn't shift while
  // someone types in Find.
  const grouping = accountGrouping(accounts, search);
  if (search.group) {
    const grouped = buildVariantView(lines, { ...options, group: grouping, summary: search.summary });
    return { ...grouped, difference };
  }
  const list = buildVariantView(lines, options);
  if (search.option === 'detailed') return { ...list, difference };
  // Only the rows change here: lines and totals still come from the full list, so the parties
  // remain counted.
  const parties = buildVariantView(lines.filter(partyClass), { ...options, group: grouping, summary: true });
  return { ...list, rows: [...list.lines.filter(line => !partyClass(line)), ...parties.rows], difference };
}

function trialBalanceLine(entry: TrialBalanceEntry, option: TrialBalanceOption): ReportLine {
  const { account_id: id, account_name: name, account_type: type } = entry;
  const figures = trialBalanceFigures(entry, option);
  return { kind: 'line', id, item: '', name, text: { account: name, type }, figures };
}

/**
 * The figures of an account. The opening stands with its sign, a credit below zero; all others stand on their own side.
 */
export function trialBalanceFigures(entry: TrialBalanceEntry, option: TrialBalanceOption): Figures {
  const { period_debit: trnDebit, period_credit: trnCredit } = entry;
  // Movements are netted: 500 debit and 200 credit give 300 debit and 0 credit.
  if (option === 'transactions') return sides(roundToPaise(trnDebit - trnCredit));

  const closing = sides(signedBalance(entry.closing_balance, entry.closing_balance_is_credit));
  if (option === 'opening') return closing;
  return {
    opening: signedBalance(entry.opening_balance, entry.opening_balance_is_credit),
    trnDebit,
    trnCredit,
    ...closing,
  };
}

/**
 * A balance of -250 gives debit 0 and credit 250, so at most one side is above zero.
 */
function sides(balance: number): Figures {
  return { debit: Math.max(0, balance), credit: Math.max(0, -balance) };
}

/** The groups of accounts: types in the order of the engine's answer, then the party groups in theirs. */
function accountGrouping(accounts: readonly ReportLine[], { sort, summary }: ModelSearch): VariantGrouping {
  // A Set keeps the order of first appearance, which is what puts the types in the order of the
  // answer.
  const order = [
    ...new Set(accounts.filter(line => !partyClass(line)).map(groupKey)),
    ...PARTY_GROUPS.keys(),
  ];
  const places = new Map(order.map((key, place) => [key, place]));
  const place = ({ value }: ReportGroup) => places.get(value) ?? 0;
  return {
    of: groupKey,
    // The key is in lower case, so the heading takes its spelling from the first line of the
    // group.
    label: (value, first) => PARTY_GROUPS.get(value) ?? (first.text.type?.trim() || 'Others'),
    compare: (a, b) => place(a) - place(b),
    sort: summary ? parseSortSpec(sort, trialBalanceFigureKeys) : [],
  };
}

/**
 * The prefix keeps an account type that happens to be named like a party group apart from it. A
 * party without a closing credit, even one at 0, counts as a debtor.
 */
function groupKey(line: ReportLine): string {
  const party = partyClass(line);
  if (!party) return `type:${typeName(line)}`;
  return `${party}-${line.figures.credit ? 'creditors' : 'debtors'}`;
}

function partyClass({ text: { type = '' } }: ReportLine): 'sundry' | 'farmers' | undefined {
  if (!isTypeAmong(PARTY_TYPES, type)) return undefined;
  return isTypeAmong(SUNDRY_TYPES, type) ? 'sundry' : 'farmers';
}

/**
 * "Bank" and " bank " fall into one group.
 */
function typeName({ text }: ReportLine): string {
  return (text.type ?? '').trim().toLowerCase();
}

/** A balance as 250.00 Dr above zero and 250.00 Cr below it. */
export function formatSigned(balance: number): string {
  return formatDrCr(balance, balance < 0);
}
