/*
 * Shows the current sort as a row of chips and offers all sortable columns in a sheet. Both hand a
 * column's key to `onSort` with a flag for adding to the sort instead of starting anew; the order
 * itself lives with the caller and comes back as `sort`. Without sortable columns only the view
 * switch remains.
 */
import type { ReactNode } from 'react';
import type { SortKey } from '~/runtime/search/sort-keys';
import { Button } from '../../fields/button';
import { Sheet, SheetClose, SheetContent, SheetTrigger } from '../../menu/sheet';
import type { ReportGridColumn } from '../column';
import { SortIcon } from '../grid-icons';
import { directionText, sortMark } from '../sort-texts';
import styles from './sort-bar.module.css';

/**
 * None of the three picked properties depends on the row type, so columns of any grid fit here.
 */
type SortColumn = Pick<ReportGridColumn<never>, 'key' | 'title' | 'numeric'>;

interface SortBarProps {
  /** The sortable columns. */
  columns: readonly SortColumn[];
  sort: readonly SortKey[];
  onSort: (key: string, adding: boolean) => void;
  /** What stands at the bar's end. */
  viewSwitch: ReactNode;
}

/** Sorting where there are no column titles to click. */
export function SortBar({ columns, sort, onSort, viewSwitch }: SortBarProps) {
  return (
    <div className={styles.bar}>
      {columns.length > 0 && (
        <div className={styles.sort}>
          <Sheet>
            <SheetTrigger render={<Button size="small" tabIndex={-1} data-enter-skip="" />}>
              <SortIcon /> Sort
            </SheetTrigger>
            <SheetContent title="Sort by">
              <SortSheet columns={columns} sort={sort} onSort={onSort} />
            </SheetContent>
          </Sheet>
          {!sort.length && <span className={styles.asListed}>As listed</span>}
          {sort.map((entry, place) => {
            // A sort may name a column that isn't among the sortable ones; its chip then shows the
            // bare key.
            const title = columns.find(column => column.key === entry.key)?.title ?? entry.key;
            // The first chip calls with `adding` false, later ones with true, so that a tap on a
            // second key is passed on as a change within the sort.
            return (
              <button
                key={entry.key}
                type="button"
                tabIndex={-1}
                data-enter-skip=""
                className={styles.chip}
                aria-label={`${title}, ${directionText(entry)}`}
                onClick={() => onSort(entry.key, place > 0)}
              >
                {sort.length > 1 && `${place + 1} `}
                {title} {sortMark(entry)}
              </button>
            );
          })}
        </div>
      )}
      {viewSwitch}
    </div>
  );
}

function SortSheet({ columns, sort, onSort }: Omit<SortBarProps, 'viewSwitch'>) {
  return (
    <>
      {columns.map(column => {
        // For a column outside the sort this is -1, which makes `held` undefined. The test `place
        // !== 0` below lets such columns through, too: sorted by date, then name, date has no
        // second button, name has "Reverse / remove" and the others have "+ Then by".
        const place = sort.findIndex(entry => entry.key === column.key);
        const held = sort[place];
        return (
          <div key={column.key} className={styles.choice}>
            <button type="button" className={styles.column} onClick={() => onSort(column.key, false)}>
              <span>{column.title}</span>
              {held && (
                <span className={styles.direction}>
                  {sort.length > 1 && `${place + 1} `}
                  {sortMark(held)} {firstOf(column, held)}
                </span>
              )}
            </button>
            {sort.length > 0 && place !== 0 && (
              <Button size="small" onClick={() => onSort(column.key, true)}>
                {held ? 'Reverse / remove' : '+ Then by'}
              </Button>
            )}
          </div>
        );
      })}
      <SheetClose render={<Button look="primary" className={styles.done} />}>Done</SheetClose>
    </>
  );
}

function firstOf({ numeric }: SortColumn, { desc }: SortKey): string {
  // Words follow the kind of column: descending reads "largest first" for numbers and "Z first"
  // for text.
  if (numeric) return desc ? 'largest first' : 'smallest first';
  return desc ? 'Z first' : 'A first';
}
