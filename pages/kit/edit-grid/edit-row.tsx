import type { CSSProperties, ReactNode } from 'react';
import { memoComponent } from '../screen/memo-component';
import { classNames } from '../theme/class-names';
import { cellText, type EditGridColumn } from './column';
import styles from './edit-table.module.css';
import { mayEdit } from './use-edit-grid';

interface EditRowProps<Row> {
  /** Begins the ids of the grid's elements: other grids have the same rows and columns. */
  gridId: string;
  columns: readonly EditGridColumn<Row>[];
  row: Row;
  index: number;
  rowHeight: number;
  readOnly: boolean;
  /** The place of the column under the cursor; null in all other rows. */
  active: number | null;
  /** The field that stands in the active cell while that is edited. */
  editor: ReactNode;
  /** The keys of the columns that hold something unsaved, with blanks between them. */
  changed: string;
  struck: boolean;
  className: string | undefined;
  /** For each column the style that holds it in place, if any does. */
  sticky: readonly (CSSProperties | undefined)[];
}

/** One row. It gets no functions, so that a key press draws only the rows that it changes. */
export const EditRow = memoComponent(function EditRow<Row>(props: EditRowProps<Row>) {
  const { gridId, columns, row, index, active, editor, sticky } = props;
  const changed = props.changed.split(' ');
  return (
    <div
      role="row"
      data-index={index}
      aria-rowindex={index + 1}
      className={classNames(
        styles.row,
        index % 2 === 1 && styles.banded,
        active !== null && styles.current,
        props.struck && styles.struck,
        props.className,
      )}
      style={{ top: index * props.rowHeight }}
    >
      {columns.map((column, place) => (
        <div
          key={column.key}
          id={cellId(gridId, index, place)}
          role="gridcell"
          data-column={place}
          aria-selected={place === active}
          aria-readonly={props.readOnly || !mayEdit(column, row)}
          className={classNames(
            styles.cell,
            column.numeric && styles.numeric,
            !column.edit && styles.shown,
            changed.includes(column.key) && styles.changed,
            place === active && !editor && styles.active,
            column.cellClass?.(row),
          )}
          style={sticky[place]}
        >
          {(place === active && editor) || cellText(column, row)}
        </div>
      ))}
    </div>
  );
});

export function cellId(gridId: string, row: number, column: number): string {
  return `${gridId}-${row}-${column}`;
}
