/*
 * Builds the columns of the drafts grid from the rows that are shown. Seven columns are there on
 * each call; "Typed by" and "Open in" join only when a row has something to put in them. The
 * amount total is worked out from the same rows, so it follows the filters and not the whole list.
 */
import type { ListedEntryDraft } from '@zarvo/native-contract/books/entry-drafts/entry-drafts';
import { formatMoney } from '@zarvo/values/format';
import { draftTime, draftTitle, draftTypist } from '~/entry/draft-texts';
import { formatCount } from '~/kit/figures/formats';
import type { ReportGridColumn } from '~/kit/grid/column';
import { draftsTotal } from './model';
import styles from './screen.module.css';

type Column = ReportGridColumn<ListedEntryDraft>;

export function draftColumns(
  shown: readonly ListedEntryDraft[],
  placeOf: (draft: ListedEntryDraft) => string,
): Column[] {
  const columns: Column[] = [
    { key: 'changed', title: 'Changed', width: '9.5rem', cell: ({ updated }) => draftTime(updated) },
    {
      key: 'entry',
      title: 'Entry',
      width: 'minmax(11rem, 0.8fr)',
      cell: draftTitle,
      cellClass: () => styles.entry,
    },
    { key: 'number', title: 'No.', width: '9rem', cell: ({ number }) => number },
    {
      key: 'party',
      title: 'Party / account',
      width: 'minmax(12rem, 1fr)',
      cell: ({ party }) => party || '—',
      cellClass: ({ party }) => (party ? undefined : styles.muted),
    },
    {
      key: 'lines',
      title: 'Lines',
      width: '4.5rem',
      numeric: true,
      cell: ({ lines }) => formatCount(lines),
    },
    {
      key: 'amount',
      title: 'Amount',
      width: '8.5rem',
      numeric: true,
      cell: ({ amount }) => formatMoney(amount),
      cellClass: () => styles.amount,
      total: formatMoney(draftsTotal(shown)),
    },
  ];
  // One row with a typist is enough. In the others the cell holds whatever draftTypist gives for
  // them.
  if (shown.some(draftTypist)) {
    columns.push({
      key: 'typist',
      title: 'Typed by',
      width: 'minmax(9rem, 0.7fr)',
      cell: draftTypist,
      cellClass: () => styles.muted,
    });
  }
  // placeOf gives an empty text for a draft that is open nowhere else, so a list without open
  // drafts spends no width on this column.
  if (!shown.some(placeOf)) return columns;
  const where: Column = {
    key: 'where',
    title: 'Open in',
    width: '7rem',
    cell: placeOf,
    cellClass: () => styles.muted,
  };
  return [...columns, where];
}
