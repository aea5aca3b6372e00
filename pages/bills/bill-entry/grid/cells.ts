import type { BillColumn } from '@zarvo/bill-model/bill-columns';
import type { BillLine } from '@zarvo/bill-model/bill-line';
import type { BillGodowns } from '@zarvo/bill-model/line-godowns';
import type { LineContext } from '../bill';

/** What all lines of the grid share. It is another record only when a part of it has changed. */
export interface GridSettings extends LineContext {
  readonly godowns: BillGodowns | undefined;
  /** The working date: batches expire by it. */
  readonly today: string;
  /** Once the lines are drawn anew, the focus goes on behind this cell. */
  readonly goPast: (line: string, cell: string) => void;
  /** Once the lines are drawn anew, the focus goes to this cell. */
  readonly goTo: (line: string, cell: string) => void;
  readonly showGoods: (line: string) => void;
}

/** What a line is drawn from. */
export interface LineView {
  readonly line: BillLine;
  /** The line's place, from 1. */
  readonly number: number;
  /** The bill's type doesn't sell the item. */
  readonly stray: boolean;
  /** What the item, or the batch chosen, has in stock for this line. */
  readonly stock: number;
  /** On outward bills what each batch has left for this line, joined by commas: as a text it stays the same value. */
  readonly batchUnits: string;
  /** When its batch was made and expires, as any line of the bill tells it, joined by a comma. */
  readonly batchDates: string;
  /** The units that came before the bill and would count twice with this line. */
  readonly openGoods: number;
  readonly settings: GridSettings;
}

export interface CellProps extends LineView {
  readonly column: BillColumn;
}

/** The name of a cell's field. */
export function cellLabel({ column, number }: CellProps): string {
  return `${column.title}, line ${number}`;
}
