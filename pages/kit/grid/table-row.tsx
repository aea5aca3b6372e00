import { memoComponent } from '../screen/memo-component';
import { classNames } from '../theme/class-names';
import { isBlank, type ReportGridColumn } from './column';
import { FoldMark } from './fold-mark';
import { rowId } from './grid-element';
import type { HeldCell } from './held-columns';
import styles from './report-table.module.css';

export interface TableLayout<Row> {
  /** Begins the ids of the grid's elements: other grids have the same rows and columns. */
  id: string;
  columns: readonly ReportGridColumn<Row>[];
  marks: boolean;
  /** The rows stand in groups. */
  inTree: boolean;
  /** For each track what keeps its cells in sight, the mark column's first when there are marks. */
  held: readonly (HeldCell | undefined)[];
  /** The table never scrolls sideways. */
  fits: boolean;
}

interface TableRowProps<Row> {
  layout: TableLayout<Row>;
  row: Row;
  index: number;
  kind: 'line' | 'group' | 'open' | 'folded';
  /** How many groups the row stands in. */
  level: number;
  current: boolean;
  marked: boolean;
  className: string | undefined;
}

/** One row. It has no handlers of its own, so that a key press draws only the rows that it changes. */
export const TableRow = memoComponent(function TableRow<Row>(props: TableRowProps<Row>) {
  const { layout, row, index, kind, level, current, marked, className } = props;
  const { id, columns, marks, held, inTree } = layout;
  const foldable = kind === 'open' || kind === 'folded';
  const labelPlace = Math.max(
    0,
    columns.findIndex(column => column.holdsLabels),
  );
  const next = columns[labelPlace + 1];
  const runsOn = kind !== 'line' && next !== undefined && !next.cell(row);
  const spans = kind === 'line' ? spannedCells(layout, labelPlace, row) : 0;
  const look = kind !== 'line' ? styles.group : marked ? styles.marked : index % 2 === 1 && styles.banded;
  return (
    <div
      role="row"
      id={rowId(id, index)}
      data-index={index}
      aria-rowindex={index + 1}
      aria-level={inTree ? level + 1 : undefined}
      aria-selected={marks && kind === 'line' ? marked : undefined}
      aria-expanded={foldable ? kind === 'open' : undefined}
      className={classNames(styles.row, look, current && styles.current, className)}
      style={{ top: `calc(${index} * var(--row-height))` }}
    >
      {marks && (
        <div role="gridcell" data-mark="" className={styles.mark} {...held[0]}>
          {marked && '✓'}
        </div>
      )}
      {columns.map((column, place) => (
        <div
          key={column.key}
          role="gridcell"
          hidden={place > labelPlace && place <= labelPlace + spans}
          aria-describedby={headerId(id, column.key)}
          className={classNames(
            cellClass(column),
            runsOn && place === labelPlace && styles.runsOn,
            column.cellClass?.(row),
          )}
          {...held[place + Number(marks)]}
          {...(spans > 0 && place === labelPlace && { style: { gridColumn: `span ${spans + 1}` } })}
        >
          {place === labelPlace && foldable && <FoldMark open={kind === 'open'} />}
          {column.cell(row)}
        </div>
      ))}
    </div>
  );
});

/**
 * How many empty cells a line's text has for itself. Scrolled sideways, it would lie over the cells that pass beneath.
 */
function spannedCells<Row>({ columns, fits }: TableLayout<Row>, place: number, row: Row): number {
  if (!fits || !columns[place]?.runsOn?.(row)) return 0;
  const others = columns.slice(place + 1);
  const filled = others.findIndex(column => !isBlank(column.cell(row)));
  return filled < 0 ? others.length : filled;
}

export function cellClass(column: Pick<ReportGridColumn<never>, 'tick' | 'numeric'>): string {
  return classNames(styles.cell, column.tick && styles.tick, column.numeric && styles.numeric);
}

export function headerId(gridId: string, columnKey: string): string {
  return `${gridId}-title-${columnKey}`;
}
