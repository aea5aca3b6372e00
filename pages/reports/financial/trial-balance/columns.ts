import { formatAmountOrBlank, formatCount, formatFixedAmount } from '~/kit/figures/formats';
import type { ReportGridColumn } from '~/kit/grid/column';
import type { ColumnOption } from '~/kit/grid/columns-chooser';
import { figureColumn } from '~/kit/report/report-columns';
import type { ReportRow } from '~/kit/report/report-view';
import { formatSigned, type TrialBalance } from './model';
import type { TrialBalanceSearch } from './route';

type ColumnChoices = Pick<TrialBalanceSearch, 'option' | 'group' | 'summary' | 'hide'>;

const FIGURES = [
  { key: 'opening', title: 'Opening', print: 'Op.Balance', format: formatSigned },
  { key: 'trnDebit', title: 'Trn. Debit', print: 'Tr. Debit', format: formatAmountOrBlank },
  { key: 'trnCredit', title: 'Trn. Credit', print: 'Tr. Credit', format: formatAmountOrBlank },
  { key: 'debit', title: 'Debit', print: 'Debit', format: formatAmountOrBlank },
  { key: 'credit', title: 'Credit', print: 'Credit', format: formatAmountOrBlank },
];
const MOVEMENT = FIGURES.slice(0, 3);
const BALANCES = FIGURES.slice(3);
const CLOSING = BALANCES.map(figure => ({
  ...figure,
  title: `Cl. ${figure.title}`,
  print: `Cl. ${figure.print}`,
}));

/** The figures that the choices show, on the screen and on paper. */
export function shownFigures({ option, hide }: Pick<ColumnChoices, 'option' | 'hide'>) {
  if (option !== 'detailed') return BALANCES;
  return [...MOVEMENT.filter(({ key }) => !hide.includes(key)), ...CLOSING];
}

export function hideableColumns({ option, group }: Pick<ColumnChoices, 'option' | 'group'>): ColumnOption[] {
  return [...(group ? [] : [{ key: 'type', title: 'Type' }]), ...(option === 'detailed' ? MOVEMENT : [])];
}

export function trialBalanceColumns(
  { lines, totals }: TrialBalance,
  { option, group, summary, hide }: ColumnChoices,
): ReportGridColumn<ReportRow>[] {
  const account: ReportGridColumn<ReportRow> = {
    key: 'account',
    title: summary ? 'Account type' : 'Account',
    width: 'minmax(16rem, 34rem)',
    sortable: true,
    total: `Total · ${formatCount(lines.length)} accounts`,
    cell: row => (row.kind === 'line' ? row.name : `${row.label} (${formatCount(row.count)})`),
  };
  const type: ReportGridColumn<ReportRow> = {
    key: 'type',
    title: 'Type',
    width: '10rem',
    sortable: true,
    phoneLate: true,
    cell: row => (row.kind === 'line' ? row.text.type : ''),
  };
  return [
    account,
    ...(group || hide.includes('type') ? [] : [type]),
    ...shownFigures({ option, hide }).map(({ key, title, format }) => ({
      ...figureColumn(key, title, totals, format, { width: '9rem' }),
      // Openings of both sides in one sum would say nothing.
      total: key === 'opening' ? '' : formatFixedAmount(totals[key] ?? 0),
    })),
  ];
}
