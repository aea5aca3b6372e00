import { formatCount } from '~/kit/figures/formats';
import type { ReportGridColumn } from '~/kit/grid/column';
import { figureColumn } from '~/kit/report/report-columns';
import type { ReportRow } from '~/kit/report/report-view';
import { type AccountList, type AccountRow, balanceText, openingText } from './model';
import styles from './screen.module.css';

type Column = ReportGridColumn<ReportRow<AccountRow>>;

/** Columns that would say nothing are left out: the type of a list of one type, and representatives nobody has. */
export interface ShownColumns {
  type: boolean;
  rep: boolean;
}

/** On a small screen the columns give way before the balance goes out of sight. */
export function accountColumns({ rows, debit, credit }: AccountList, shown: ShownColumns): Column[] {
  const text = (key: string, title: string, width: string): Column => ({
    key,
    title,
    width,
    sortable: true,
    phoneLate: true,
    cell: ofAccount(row => row.text[key]),
  });
  return [
    {
      key: 'name',
      title: 'A/c name',
      width: 'minmax(16rem, 1.6fr)',
      sortable: true,
      total: `${formatCount(rows.length)} accounts`,
      cell: ofAccount(row => row.name),
      cellClass: () => styles.name,
    },
    text('place', 'City', 'minmax(8rem, 0.8fr)'),
    ...(shown.type ? [text('type', 'A/c type', 'minmax(6.5rem, 10rem)')] : []),
    text('group', 'Group', 'minmax(5rem, 9rem)'),
    ...(shown.rep ? [text('rep', 'Representative', 'minmax(7.5rem, 9rem)')] : []),
    {
      key: 'phone',
      title: 'Phone',
      width: 'minmax(6.5rem, 8rem)',
      phoneLate: true,
      cell: ofAccount(row => row.account.phone),
    },
    {
      key: 'gstin',
      title: 'GSTIN',
      width: 'minmax(9.5rem, 10.5rem)',
      phoneLate: true,
      cell: ofAccount(row => row.gstins),
    },
    {
      key: 'opening',
      title: 'Op. balance',
      width: 'minmax(7.5rem, 9rem)',
      numeric: true,
      phoneLate: true,
      cell: ofAccount(row => openingText(row.account)),
    },
    figureColumn('balance', 'Balance', { balance: credit - debit }, balanceText, {
      width: 'minmax(8rem, 9.5rem)',
      redBelowZero: true,
    }),
  ];
}

/** The list has no groups, which the grid of reports could show too. */
function ofAccount(text: (row: AccountRow) => string | undefined): Column['cell'] {
  return row => (row.kind === 'line' ? text(row) : '');
}
