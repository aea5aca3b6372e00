import type { ReportGridColumn } from './column';
import { figureRoomRem, narrowing, titleRoomRem, withRoomFor } from './column-tracks';

/**
 * The room that a table's figures and their titles can't do without. It only grows: columns that moved with every
 * letter of a search would never stand still.
 */
export class FigureRooms {
  readonly #rems = new Map<string, number>();

  /**
   * The column's width, or more where its figures need it. With `reads`, each row's own figure is looked at, and not
   * only the total.
   */
  fit<Row>(column: ReportGridColumn<Row>, reads: boolean): string {
    return column.numeric ? withRoomFor(column.width, this.#of(column, reads)) : column.width;
  }

  /** The column's width in a window without room for all columns: figures keep only what they need. */
  narrow<Row>(column: ReportGridColumn<Row>, track: string): string {
    return column.longest ? narrowing(track, this.#of(column, true)) : track;
  }

  #of<Row>({ key, title, longest, total }: ReportGridColumn<Row>, reads: boolean): number {
    const needed = Math.max(figureRoomRem((reads && longest?.()) || '', total), titleRoomRem(title));
    const room = Math.max(needed, this.#rems.get(key) ?? 0);
    this.#rems.set(key, room);
    return room;
  }
}
