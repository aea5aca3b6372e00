/*
 * Describes the trial balance as a print model: heading, chosen options, columns, rows and totals.
 * It starts from the built view, narrows it to the marked accounts where there are marks, and sums
 * what is left. The difference is taken from the view itself, as it belongs to the whole books.
 */
import { formatCount, formatFixedAmount } from '~/kit/figures/formats';
import { dateRangeLine, orderChoice, type ReportPrintModel } from '~/kit/report/print/print-model';
import { printFigureColumn, printTextColumn } from '~/kit/report/report-columns';
import { markedVariantView, type ReportRow } from '~/kit/report/report-view';
import { parseSortSpec } from '~/runtime/search/sort-keys';
import { shownFigures } from './columns';
import { formatSigned, type TrialBalance } from './model';
import {
  type TrialBalanceSearch,
  trialBalanceFigureKeys,
  trialBalanceOptions,
  trialBalanceSortKeys,
} from './route';

/**
 * The view must have been built with the same search, because columns and choices are read from
 * the search and rows from the view.
 */
export function trialBalancePrint(
  view: TrialBalance,
  search: TrialBalanceSearch,
): ReportPrintModel<ReportRow> {
  const { option, group, summary, q, sort, hide } = search;
  // Totals and count come from the narrowed view; taking them from the original would print sums
  // that don't fit the rows.
  const { rows, totals, marked, count } = markedVariantView(
    view,
    new Set(search.sel),
    trialBalanceFigureKeys,
  );
  const figures = shownFigures(search);
  const titles = Object.fromEntries(figures.map(({ key, title }) => [key, title]));
  // Openings are signed and stand in one column for both sides, so they get no total.
  const summed = figures.filter(({ key }) => key !== 'opening');
  // Without marks the count is of accounts, which differs from the number of rows once they are
  // drawn together in a summary.
  const accounts = marked ? count : view.lines.length;
  return {
    title: 'TRIAL BALANCE',
    footer: 'Trial Balance',
    lines: [
      { label: dateRangeLine(search.start_date, search.end_date), value: marked && 'Marked accounts only' },
    ],
    choices: [
      `Option : ${trialBalanceOptions.find(({ value }) => value === option)?.label}`,
      group && `Grouped by account type${summary ? ' (summary)' : ''}`,
      q && `Find : ${q}`,
      orderChoice(parseSortSpec(sort, trialBalanceSortKeys), {
        account: 'A/c Name',
        type: 'Type',
        ...titles,
      }),
    ],
    columns: [
      {
        key: 'account',
        title: summary ? 'Account Type' : 'A/c Name',
        kind: 'text',
        fill: true,
        minEm: 14,
        maxEm: 30,
        // Rows other than accounts have no name and show their label, as the party totals do in an
        // ungrouped list.
        value: row => (row.kind === 'line' ? row.name : row.label),
      },
      ...(group || hide.includes('type') ? [] : [printTextColumn('type', 'Type', 6, 11)]),
      ...figures.map(({ key, print, format }) => printFigureColumn(key, print, format)),
    ],
    rows,
    // A heading reads like "Bank (2)". A summary row gets none, since its label already stands in
    // the account column.
    groupLabel: row =>
      row.kind === 'group' && group && !summary ? `${row.label} (${row.count})` : undefined,
    totals: [
      {
        label: `Totals · ${formatCount(accounts)} accounts`,
        values: Object.fromEntries(summed.map(({ key }) => [key, formatFixedAmount(totals[key] ?? 0)])),
      },
      // Some accounts alone needn't balance.
      ...(view.difference && !marked && !q
        ? [{ label: `Trial Balance Difference : ${formatSigned(view.difference)}`, values: {} }]
        : []),
    ],
    emptyText: 'No accounts match these choices.',
  };
}
