/*
 * Lays out the trial balance as columns for the screen and as headings, choices and totals for
 * paper. The column table depends on the option and the grouping and holds no accounts; the model
 * takes it as well when it builds the view. The paper part receives a list that is already
 * narrowed and ordered, and words what was chosen.
 */
import { counted } from '@zarvo/values/format';
import { formatAmountOrBlank, formatFixedAmount } from '~/kit/figures/formats';
import { type ColumnTable, type FigureColumn, figureColumn, textColumn } from '~/kit/report/list-columns';
import type { PrintedList, ReportPaper } from '~/kit/report/list-prints';
import { dateRangeLine } from '~/kit/report/print/print-model';
import type { ReportLine } from '~/kit/report/report-view';
import { formatSigned, type TrialBalance } from './model';
import { type TrialBalanceSearch, trialBalanceOptions, type trialBalanceSortKeys } from './route';

/**
 * Columns go by the route's sort keys, so a column added here needs its key there.
 */
type ColumnKey = (typeof trialBalanceSortKeys)[number];

/**
 * Grouping removes the type column, as the headings tell the type. The option decides whether
 * opening and transactions are shown.
 */
export function trialBalanceColumns({
  option,
  group,
  summary,
}: Pick<TrialBalanceSearch, 'option' | 'group' | 'summary'>): ColumnTable<ReportLine, ColumnKey> {
  const detailed = option === 'detailed';
  // A zero leaves the cell of an account blank, while a total is printed even when it is 0.
  // Passing undefined as the paper title falls back to the screen title.
  const figure = (title: string, paper = title, more: Partial<FigureColumn<ReportLine>> = {}) =>
    figureColumn(title, formatAmountOrBlank, {
      width: '9rem',
      paper: { title: paper },
      formatTotal: formatFixedAmount,
      ...more,
    });
  return {
    account: {
      title: summary ? 'Account type' : 'Account',
      width: 'minmax(16rem, 1fr)',
      fill: true,
      text: line => line.name,
      paper: { title: summary ? 'Account Type' : 'A/c Name', minEm: 14, maxEm: 30 },
    },
    type: textColumn('Type', '10rem', { shown: !group, phone: 'late', paper: { maxEm: 11 } }),
    opening: figureColumn('Opening', formatSigned, {
      // The width has room for the side, and for the bold letters in rows of groups.
      width: '10.5rem',
      shown: detailed,
      // The column has no total: openings of both sides in one sum would say nothing.
      summed: 'groups',
      paper: { title: 'Op.Balance' },
    }),
    trnDebit: figure('Trn. Debit', 'Tr. Debit', { shown: detailed }),
    trnCredit: figure('Trn. Credit', 'Tr. Credit', { shown: detailed }),
    debit: figure(detailed ? 'Cl. Debit' : 'Debit', undefined, { phone: 'main' }),
    credit: figure(detailed ? 'Cl. Credit' : 'Credit', undefined, { phone: 'main' }),
  };
}

/**
 * The total's own label is replaced by one that counts the accounts, so the label has to follow
 * the spread.
 */
export function trialBalancePaper(
  { total, count, marked, find, order }: PrintedList<ReportLine>,
  { difference }: Pick<TrialBalance, 'difference'>,
  { start_date, end_date, option, group, summary }: TrialBalanceSearch,
): ReportPaper {
  // Choices that weren't made come out as false or blank values and stay in the list.
  return {
    lines: [{ label: dateRangeLine(start_date, end_date), value: marked }],
    choices: [
      `Option : ${trialBalanceOptions.find(({ value }) => value === option)?.label}`,
      group && `Grouped by account type${summary ? ' (summary)' : ''}`,
      find,
      order,
    ],
    totals: [
      { ...total, label: `Totals · ${counted(count, 'account')}` },
      // The difference is told of the whole list only: some accounts alone needn't balance.
      ...(difference && !marked && !find
        ? [{ label: `Trial Balance Difference : ${formatSigned(difference)}`, values: {} }]
        : []),
    ],
  };
}
