import type { ReactNode } from 'react';

export interface ReportGridColumn<Row> {
  /** Names the column's stored width, its sort key and its header cell. */
  key: string;
  title: string;
  /** A track of the grid: a length in rem, or minmax(a length in rem, a share in fr). */
  width: string;
  /** A figure: at the right, with digits of one width. */
  numeric?: boolean | undefined;
  /** The longest text of a column of figures, worked out when the table needs to know. */
  longest?: (() => string) | undefined;
  sortable?: boolean | undefined;
  total?: ReactNode;
  totalClass?: string | undefined;
  /** A narrow column for a status sign. */
  tick?: boolean | undefined;
  /** The labels of groups stand here. */
  holdsLabels?: boolean | undefined;
  cell: (row: Row) => ReactNode;
  /** Whether a line has the room of the empty cells beside it, too. */
  runsOn?: ((row: Row) => boolean) | undefined;
  cellClass?: ((row: Row) => string | undefined) | undefined;
  /** On phones the column stands after the other details, and is never a card's title or lead figure. */
  phoneLate?: boolean | undefined;
  /**
   * On phones the column is one of a card's lead figures; a figure also stays in sight while the table scrolls
   * sideways.
   */
  phonePinned?: boolean | undefined;
}

/** Whether a cell shows nothing. The number 0 is a value. */
export function isBlank(value: ReactNode): boolean {
  return value === '' || value === null || value === undefined || value === false;
}
