import type { Ref } from 'react';
import type { SortKey } from '~/runtime/search/sort-keys';
import type { ReportGridColumn } from './column';
import type { ListKeysOptions } from './list-keys';

export interface ReportGridProps<Row> extends ListKeysOptions<Row> {
  /** The grid's accessible name. */
  label: string;
  columns: readonly ReportGridColumn<Row>[];
  /** Keys of the marked rows. */
  selected?: ReadonlySet<string> | undefined;
  /** Stands in the totals row where no total does. */
  totalsLabel?: string | undefined;
  showTotals?: boolean | undefined;
  rowClass?: ((row: Row) => string | undefined) | undefined;
  emptyText?: string | undefined;
  /** Room to keep free below the grid. */
  belowRem?: number | undefined;
  gridRef?: Ref<HTMLDivElement | null> | undefined;
  /** The screen focuses the grid first. */
  autoFocus?: boolean | undefined;
  /** How many leading and trailing columns stay in place while the table scrolls sideways. */
  pinned?: number | undefined;
  pinnedEnd?: number | undefined;
  sort?: readonly SortKey[] | undefined;
  onSort?: ((key: string, adding: boolean) => void) | undefined;
  /** The key under which the grid's column widths and phone view are stored; the label without it. */
  widthKey?: string | undefined;
  /** The grid's least height as a part of the window's. */
  share?: number | undefined;
}

export const DEFAULT_BELOW_REM = 3.5;
export const NONE_SELECTED: ReadonlySet<string> = new Set();
