/*
 * Builds what is printed above and below an outstanding statement: the title, the period, the
 * choices in force and the totals. The screen calls outstandingPaper for a list of accounts and
 * monthsPaper for the months. Helpers collect the choices as text, or as false or undefined where
 * one does not apply, and outstandingPaper drops the blanks. Totals come from the printed rows, so
 * marking or finding accounts changes them too.
 */
import { counted } from '@zarvo/values/format';
import { withChanges } from '@zarvo/values/with-changes';
import { formatAmountOrBlank, formatFixedAmount } from '~/kit/figures/formats';
import { sumFigures } from '~/kit/figures/sum-figures';
import type { PrintedList, ReportPaper } from '~/kit/report/list-prints';
import type { Period } from '~/kit/report/period';
import { dateRangeLine, type PrintTotal } from '~/kit/report/print/print-model';
import { isGroupRow, type ReportLine } from '~/kit/report/report-view';
import type { OutstandingSearch } from './route';
import { type OutstandingKind, outstandingVariants } from './variants';

/** What paper says of a choice; false or nothing for one that isn't in force. */
type Choice = string | false | undefined;

/**
 * Keyed by the balance choice, so a creditors statement tells that choice in its title and
 * balanceChoices need not repeat it.
 */
const CREDITORS_TITLES = {
  all: 'CREDITORS / DEBTORS STATEMENT',
  credit: 'CREDITORS STATEMENT',
  debit: 'DEBTORS STATEMENT',
  unsecured: 'UN - SECURED LOANS STATEMENT',
};

export function outstandingPaper(
  kind: OutstandingKind,
  printed: PrintedList<ReportLine>,
  { start, end }: Period,
  search: OutstandingSearch,
  categoryNames: readonly string[],
): ReportPaper {
  // A statement as on a day passes no start to dateRangeLine, so its heading speaks of the end
  // date alone.
  const { asOn, printTitle } = outstandingVariants[kind];
  const isCreditors = kind === 'creditors';
  // The flatMap near the end of choices removes false, undefined and empty texts, so a helper may
  // return a bare condition. Rows are replaced for representatives alone, and there only the
  // outermost groups get the prefix: North (2) becomes Representative : North (2), while the areas
  // inside keep their labels.
  return {
    title: isCreditors ? CREDITORS_TITLES[search.balance] : printTitle,
    lines: [{ label: dateRangeLine(asOn ? undefined : start, end), value: printed.marked }],
    choices: [
      ...partyChoices(kind, search),
      ...(kind === 'category' ? [`Category : ${categoryNames.join(', ') || '* All'}`] : []),
      ...balanceChoices(kind, search),
      search.zero && 'With zero balances',
      printed.find,
    ].flatMap(choice => choice || []),
    ...(kind === 'representative' && {
      rows: printed.shown.map(row =>
        isGroupRow(row) && !row.level ? withChanges(row, { label: `Representative : ${row.label}` }) : row,
      ),
    }),
    totals: totalsOf(kind, printed, search),
  };
}

/**
 * The monthly view exists for the detailed statement alone, hence the fixed kind when the groups
 * are named. The total arrives ready made and only gets another label.
 */
export function monthsPaper(period: Period, search: OutstandingSearch, total: PrintTotal): ReportPaper {
  return {
    title: 'MONTH WISE SUMMARY [OUTSTANDING]',
    lines: [{ label: dateRangeLine(period.start, period.end) }],
    choices: groupChoice('detail', search),
    totals: [{ ...total, label: 'Grand Totals' }],
  };
}

/** The label of the field that chooses groups. */
export function groupLabel(kind: OutstandingKind, { group_by }: Pick<OutstandingSearch, 'group_by'>): string {
  // These two kinds let the user choose what to group by, so their label follows group_by; the
  // others take the title of their variant.
  const isChosen = kind === 'detail' || kind === 'category';
  if (isChosen && group_by === 'representative') return 'Representative';
  return outstandingVariants[kind].groupTitle ?? '';
}

function groupChoice(kind: OutstandingKind, search: OutstandingSearch): string[] {
  // An empty choice of groups means no restriction and prints nothing.
  return search.groups.length ? [`${groupLabel(kind, search)} : ${search.groups.join(', ')}`] : [];
}

function partyChoices(kind: OutstandingKind, search: OutstandingSearch): Choice[] {
  const { parties = [] } = outstandingVariants[kind];
  const party = parties.find(({ value }) => value === search.party)?.label;
  // The first party offered is the default that parseOutstandingSearch falls back to, so it isn't
  // worth a line on paper, except for representatives, where the account type is told in any case.
  const isUsual = search.party === parties[0]?.value;
  const byRepresentative = (kind === 'detail' || kind === 'category') && search.group_by === 'representative';
  // Creditors are left out of the report type because balanceChoices prints their parties in words
  // of its own.
  return [
    kind === 'representative' && `A/c type : ${party}`,
    kind !== 'representative' && kind !== 'creditors' && !isUsual && party && `Report type : ${party}`,
    ...groupChoice(kind, search),
    byRepresentative && 'Representative wise',
  ];
}

function balanceChoices(kind: OutstandingKind, search: OutstandingSearch): Choice[] {
  const { balance, basis, min, max, party } = search;
  const { parties = [], balances = [] } = outstandingVariants[kind];
  if (kind === 'book-debits') {
    // Book debits have just two sides, so anything but credit reads as Debtors.
    return [balance === 'credit' ? 'Creditors' : 'Debtors', basis === 'group' && 'A/c group Trade Debtors'];
  }
  if (kind !== 'creditors') {
    return [balance !== 'all' && `${balances.find(({ value }) => value === balance)?.label ?? ''} balances`];
  }
  // The least balance wins over the largest, as in the search: min 10 with max 500 prints Balance
  // >= 10.00 and no upper bound. A bound of 0 prints nothing.
  return [
    min > 0 && `Balance >= ${formatAmountOrBlank(min)}`,
    !min && max > 0 && `Balance <= ${formatAmountOrBlank(max)}`,
    party !== 'all' && `Parties : ${parties.find(({ value }) => value === party)?.label}`,
  ];
}

function totalsOf(
  kind: OutstandingKind,
  { rows, total, count }: PrintedList<ReportLine>,
  { balance, hide, summary }: OutstandingSearch,
): PrintTotal[] {
  // The totals leave out openings and closings: those of both sides in one sum would say nothing.
  const values = { ...total.values, opening: '', closing: '' };
  // Group rows carry sums of their accounts, so adding them in would count those accounts twice.
  const lines = rows.filter(row => !isGroupRow(row));
  const sums = sumFigures(lines, ['opening_dr', 'opening_cr', 'closing_dr', 'closing_cr']);
  // A key without a sum still prints as a zero amount, so a side never stands blank beside its
  // label.
  const sum = (key: string) => formatFixedAmount(sums[key] ?? 0);
  // The detailed statement gives openings and closings of both sides in two lines of their own. An
  // opening of 20 debit and one of 30 credit stay 20 and 30 instead of shrinking to a net 10.
  if (kind === 'detail') {
    return [
      { label: 'Totals', values },
      { label: 'Debit balances', values: { opening: sum('opening_dr'), closing: sum('closing_dr') } },
      { label: 'Credit balances', values: { opening: sum('opening_cr'), closing: sum('closing_cr') } },
    ];
  }
  // With one side chosen a single plain line is enough, without the number of accounts.
  if (kind === 'creditors' && balance !== 'all') return [{ label: 'Totals', values }];

  // The opening lines need an opening column to stand under: there is none to fill in a statement
  // as on a day, in a summary, or once the user hides it.
  const hasOpening = !outstandingVariants[kind].asOn && !summary && !hide.includes('opening');
  return [
    { label: `Totals · ${counted(count, 'account')}`, values },
    ...(hasOpening
      ? [
          { label: 'Opening Balance Dr', values: { opening: sum('opening_dr') } },
          { label: 'Opening Balance Cr', values: { opening: sum('opening_cr') } },
        ]
      : []),
  ];
}
