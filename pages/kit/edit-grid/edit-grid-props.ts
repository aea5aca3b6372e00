import type { ReactNode, Ref } from 'react';
import type { EditGridColumn } from './column';

/** The screen owns the rows: the grid hands it changed lists and calls its actions. */
export interface EditGridProps<Row> {
  /** The grid's accessible name. */
  label: string;
  columns: readonly EditGridColumn<Row>[];
  rows: readonly Row[];
  /**
   * The rows with those that Find and other choices leave out. A row that no longer fits these stays while the cursor
   * is in it.
   */
  allRows?: readonly Row[] | undefined;
  rowKey: (row: Row) => string;
  onRowsChange?: ((rows: Row[]) => void) | undefined;
  onSave?: (() => void) | undefined;
  /** Adds an empty row at the end; the grid then starts editing it. */
  onAdd?: (() => void) | undefined;
  /** Enter in the last cell adds a row, too: what is typed next would otherwise change that cell again. */
  enterAdds?: boolean | undefined;
  /** Marks a row to be deleted, or keeps it after all. */
  onToggleDelete?: ((row: Row) => void) | undefined;
  onOpen?: ((row: Row) => void) | undefined;
  /** Called with a character that the cell under the cursor doesn't take. */
  onType?: ((character: string, column: string) => void) | undefined;
  /** The grid keeps its height with few rows too, so that nothing below it moves while the user searches. */
  fills?: boolean | undefined;
  /** How many columns stay at the left edge while the others scroll. */
  pinned?: number | undefined;
  /** The user may move rows up and down. */
  reorder?: boolean | undefined;
  readOnly?: boolean | undefined;
  rowClass?: ((row: Row) => string | undefined) | undefined;
  /** The row is to be deleted when the screen saves. */
  isStruck?: ((row: Row) => boolean) | undefined;
  /** The cell holds something that isn't saved yet. */
  isChanged?: ((row: Row, columnKey: string) => boolean) | undefined;
  emptyText?: ReactNode;
  /** Room to keep free below the grid. */
  belowRem?: number | undefined;
  gridRef?: Ref<HTMLDivElement | null> | undefined;
  /** Called with the grid's way of adding a row, for a button of the screen. */
  addRef?: Ref<() => void> | undefined;
  /** The screen focuses the grid first. */
  autoFocus?: boolean | undefined;
  activeKey?: string | undefined;
  /** The key that a save has given to the row under the cursor. */
  savedKey?: string | undefined;
  /** The key of a row that a save has refused: the cursor goes there, as it goes to the row of `activeKey`. */
  refusedKey?: string | undefined;
  /** The key of the column in which the cursor reaches that row; without it the cursor keeps its column. */
  activeColumn?: string | undefined;
  /** The column in which the cursor begins, counted from 0. */
  startColumn?: number | undefined;
  /** When this value changes, the cursor goes to the first row: the list shows another choice of rows. */
  startKey?: string | undefined;
  onActiveChange?: ((row: Row | undefined) => void) | undefined;
  /** Tells whether a cell holds a text that its row doesn't have yet. */
  onTyping?: ((typing: boolean) => void) | undefined;
  addLabel?: string | undefined;
  removeLabel?: string | undefined;
}
