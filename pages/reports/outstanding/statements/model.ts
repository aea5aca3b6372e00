/*
 * Turns the fetched accounts into the lines on view: it filters by the choices, then by the search
 * text, and hands the rest to the shared view for sorting and grouping. It asks the engine for
 * nothing, so these choices take effect on the answer at hand.
 */
import { isTypeAmong, PARTY_TYPES } from '@zarvo/values/party-types';
import { compareCodeOrder, compareText } from '@zarvo/values/text-order';
import { rowMatcher } from '~/kit/choose/fuzzy-search';
import type { ColumnTable } from '~/kit/report/list-columns';
import { distinctNames, type ReportLine, type ReportModelResult } from '~/kit/report/report-view';
import { buildVariantView, type VariantGrouping } from '~/kit/report/variant-view';
import { GENERAL } from './answers';
import { type OutstandingSearch, outstandingSortKeys } from './route';
import { type OutstandingKind, outstandingPartyTypes, outstandingVariants } from './variants';

export interface OutstandingModel extends ReportModelResult {
  /** The groups of the whole answer, to choose from. */
  groupChoices: string[];
}

export type OutstandingChoices = Pick<
  OutstandingSearch,
  'party' | 'groups' | 'zero' | 'balance' | 'aged' | 'min' | 'max' | 'q' | 'sort'
>;

const accountMatcher = rowMatcher(({ name, text }: ReportLine) => [
  name,
  text.mobile ?? '',
  text.group ?? '',
  text.area ?? '',
]);

export function buildOutstandingLines(
  kind: OutstandingKind,
  accounts: readonly ReportLine[],
  choices: OutstandingChoices,
  table: ColumnTable<ReportLine>,
): OutstandingModel {
  // Group names are compared in capitals on both sides, so a difference of case doesn't hide an
  // account.
  const groups = new Set(choices.groups.map(group => group.toUpperCase()));
  const lines = accounts
    .filter(account => keepOutstandingAccount(kind, account, choices, groups))
    .filter(accountMatcher(choices.q));
  const view = buildVariantView(lines, {
    sort: choices.sort,
    sortKeys: outstandingSortKeys,
    table,
    // Accounts with the same name fall back to their ids, which keeps their order steady.
    fallback: (a, b) => compareText(a.name, b.name) || compareCodeOrder(a.id, b.id),
    group: outstandingVariants[kind].groupTitle ? grouping(kind) : undefined,
  });
  // The choices come from all accounts, not from the filtered lines; otherwise choosing one group
  // would take the others off the list.
  return {
    ...view,
    groupChoices: distinctNames(accounts.map(({ text }) => (text.select ?? '').toUpperCase())),
  };
}

function keepOutstandingAccount(
  kind: OutstandingKind,
  { text, figures }: ReportLine,
  { party, zero, balance, aged, min, max }: OutstandingChoices,
  groups: ReadonlySet<string>,
): boolean {
  const { closing = 0, above = 0 } = figures;
  // Bounds and the zero test use the size of the balance, so a credit of 500 passes a lower bound
  // of 500 as a debit does.
  const amount = Math.abs(closing);
  const types = outstandingPartyTypes[party];
  if (types && !isTypeAmong(types, text.type ?? '')) return false;
  if (groups.size && !groups.has((text.select ?? '').toUpperCase())) return false;
  if (!zero && !amount) return false;
  if (balance === 'debit' && closing <= 0) return false;
  if ((balance === 'credit' || balance === 'unsecured') && closing >= 0) return false;
  // Unless both are asked for, an account with any amount above the days is dropped whole.
  if (kind === 'book-debits') return aged === 'both' || !above;
  if (kind !== 'creditors') return true;
  if (balance === 'unsecured') {
    if (!/^\s*unsec/i.test(text.accountGroup ?? '')) return false;
  }
  // Whoever lends without being a party is left out: the totals of the parties would be wrong.
  else if (!isTypeAmong(PARTY_TYPES, text.type ?? '')) return false;
  // An upper bound of 0 means none, and counts only without a lower one.
  return min > 0 ? amount >= min : !max || amount <= max;
}

function grouping(kind: OutstandingKind): VariantGrouping {
  const by = (key: 'group' | 'area'): VariantGrouping => ({
    of: line => line.text[key] ?? '',
    label: group => group,
    compare: (a, b) =>
      Number(a.label === GENERAL) - Number(b.label === GENERAL) || compareText(a.label, b.label),
    // The groups have an order of their own, and stay in it whatever their lines are sorted by.
    sort: [],
  });
  // Representatives alone have a second level, the areas within each.
  return kind === 'representative' ? { ...by('group'), within: by('area') } : by('group');
}
