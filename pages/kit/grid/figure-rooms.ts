import type { ReportGridColumn } from './column';
import { figureRoomRem } from './column-tracks';

/**
 * The room that a table's figures can't do without. It only grows: columns that moved with every letter of a search would
 * never stand still.
 */
export class FigureRooms {
  readonly #rems = new Map<string, number>();

  /** In rem; `reads` also looks at each row's own figure, not only at the total. */
  of<Row>({ key, longest, total }: ReportGridColumn<Row>, reads: boolean): number {
    const needed = figureRoomRem((reads && longest?.()) || '', total);
    const room = Math.max(needed, this.#rems.get(key) ?? 0);
    this.#rems.set(key, room);
    return room;
  }
}
