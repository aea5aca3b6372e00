import type { ReportGridColumn } from '~/kit/grid/column';
import type { RestorePointRow } from '../restore-points';
import styles from './devices.module.css';

/** `shownId` is the backup that the open copy shows, `latestId` the newest verified one of the year. */
export function restorePointColumns(shownId: string, latestId: string): ReportGridColumn<RestorePointRow>[] {
  const here = ({ id }: RestorePointRow) =>
    [id === shownId && 'Shown now', id === latestId && (id === shownId ? 'latest' : 'Latest')]
      .filter(Boolean)
      .join(' · ');
  const hereClass = ({ id }: RestorePointRow) => {
    if (id !== shownId) return styles.muted;
    return id === latestId ? styles.strong : styles.older;
  };
  // On a phone each backup is headed by its time, the shown one like all others: this column stands after the details.
  const phoneLate = true;
  return [
    { key: 'taken', title: 'Taken', width: '11rem', cell: row => row.taken },
    { key: 'here', title: 'Here', width: 'minmax(9rem, 1fr)', cell: here, cellClass: hereClass, phoneLate },
    { key: 'kind', title: 'Kind', width: 'minmax(9rem, 1fr)', cell: row => row.kind, phoneLate },
    { key: 'kept', title: 'Kept', width: '7rem', cell: row => row.kept, phoneLate },
    { key: 'size', title: 'Size', width: '7rem', numeric: true, cell: row => row.size },
  ];
}
