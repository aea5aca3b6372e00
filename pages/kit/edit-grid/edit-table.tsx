/*
 * Draws the rows as a spreadsheet in a scrolling box and turns mouse, focus and scroll events into
 * calls on the state from useEditGrid. The grid element holds the focus and names the active cell
 * by aria-activedescendant; while a cell is edited, its field has the focus and handles the keys
 * instead. Only the rows near the visible part are drawn, plus the one being edited. A refused
 * text leaves its field open and shows the reason under the box.
 */
import {
  type CSSProperties,
  type MouseEvent,
  useId,
  useImperativeHandle,
  useLayoutEffect,
  useMemo,
  useRef,
  useState,
} from 'react';
import { flushSync } from 'react-dom';
import { stickyLeftStyles, sumColumnWidths } from '../grid/column-tracks';
import { showCutText } from '../grid/cut-text';
import { useFillHeight } from '../grid/fill-height';
import { DEFAULT_BELOW_REM } from '../grid/report-grid-props';
import { rowsHeight, useLastingScrollbar, useRowHeight, useRowWindow } from '../grid/row-window';
import { mainContent } from '../keyboard/page-elements';
import { classNames } from '../theme/class-names';
import { CellEditor } from './cell-editor';
import type { EditGridColumn } from './column';
import type { EditGridProps } from './edit-grid-props';
import { handleEditorKey, handleGridKey } from './edit-keys';
import { cellId, EditRow } from './edit-row';
import styles from './edit-table.module.css';
import { type CellEdit, useEditGrid } from './use-edit-grid';

/**
 * Height in rem that the box gives up for the alert below it while there is an error.
 */
const ERROR_REM = 1.5;

export function EditTable<Row>(given: EditGridProps<Row>) {
  const grid = useEditGrid(given);
  const { props } = grid;
  const { label, columns, rows, rowKey, readOnly = false, belowRem = DEFAULT_BELOW_REM, pinned = 0 } = props;
  const id = useId();
  const box = useRef<HTMLDivElement>(null);
  const { element, active, edit, error } = grid;
  useImperativeHandle<HTMLDivElement | null, HTMLDivElement | null>(props.gridRef, () => element.current);
  useImperativeHandle(props.addRef, () => grid.add);

  const rowHeight = useRowHeight();
  const height = useFillHeight(box, belowRem + (error ? ERROR_REM : 0));
  const current = rows.length ? active.row : -1;
  const near = useRowWindow(box, height, { count: rows.length, current, rowHeight }).drawn;
  useLastingScrollbar(box);
  // The row keeps its field, and with it the text typed so far, when it is scrolled away.
  const drawn = edit && !near.includes(current) ? [...near, current] : near;

  // Runs when the cursor changes column, not at each render, so that the user can scroll sideways
  // and keep that view.
  useLayoutEffect(() => {
    if (box.current) showColumn(box.current, active.column, pinned);
  }, [active.column, pinned]);

  /** The page itself may be longer than the window: whoever types in the grid sees where. */
  const showCurrent = () => {
    element.current?.querySelector(`[data-index="${current}"]`)?.scrollIntoView({ block: 'nearest' });
  };
  // biome-ignore lint/correctness/useExhaustiveDependencies: only another row is shown; the user may scroll it away.
  useLayoutEffect(() => {
    // Without this check, a change of the current row while the user is elsewhere on the page
    // would scroll the page under them.
    if (element.current?.contains(document.activeElement)) showCurrent();
  }, [current]);

  const tracks = useMemo(() => columns.map(({ width }) => width), [columns]);
  /**
   * Every pinned cell is a layer of the browser's, and each key pays for it: columns are pinned only while the grid is
   * scrolled sideways.
   */
  const [isMoved, setMoved] = useState(false);
  const sticky = useMemo(() => stickyLeftStyles(tracks, isMoved ? pinned : 0), [tracks, pinned, isMoved]);
  const style: CSSProperties = {
    [props.fills ? 'height' : 'maxHeight']: height,
    '--tracks': tracks.join(' '),
    '--least-width': sumColumnWidths(tracks),
    '--row-height': `${rowHeight}px`,
  };

  // Finds the cell by the attributes that EditRow writes: data-column on the cell and data-index
  // on the row around it. A press beside the cells gives null.
  const cellAt = ({ target }: MouseEvent) => {
    const cell = target instanceof Element ? target.closest<HTMLElement>('[data-column]') : null;
    if (!cell) return null;
    return { row: Number(cell.parentElement?.dataset.index), column: Number(cell.dataset.column) };
  };
  const press = (event: MouseEvent) => {
    const cell = cellAt(event);
    if (!cell) return;
    const same = cell.row === active.row && cell.column === active.column;
    // This press belongs to the open field, which sets its caret by it.
    if (edit && same) return;
    // When the text is refused, commit gives false: the cursor stays, and preventing the default
    // keeps the focus in the field.
    if (grid.commit()) grid.move(cell);
    else event.preventDefault();
  };
  const doubleClick = (event: MouseEvent) => {
    // The press before this has already moved the cursor, so grid.row is the row that was clicked.
    // If a refused text held the cursor back, edit is still set and nothing happens.
    if (edit || !cellAt(event) || grid.row === undefined) return;
    if (grid.canEdit) grid.startEditing();
    else props.onOpen?.(grid.row);
  };

  const editorOf = (column: EditGridColumn<Row>, row: Row, edit: CellEdit) => (
    <CellEditor
      column={column}
      row={row}
      edit={edit}
      refused={error !== ''}
      onWrite={grid.write}
      onLeave={grid.commit}
      onKeyDown={event => handleEditorKey(event, grid)}
    />
  );
  return (
    <div className={styles.frame}>
      <div
        ref={box}
        className={styles.box}
        style={style}
        onScroll={({ currentTarget }) => {
          // Compared first, so that a render is forced only when the box leaves or reaches its
          // left end, not at each scroll event.
          const isMovedNow = currentTarget.scrollLeft > 0;
          // The pinned columns change in the very frame in which the others move.
          if (isMovedNow !== isMoved) flushSync(() => setMoved(isMovedNow));
        }}
      >
        <div className={styles.header}>
          {columns.map(({ key, title, numeric }, place) => (
            <div
              key={key}
              className={classNames(styles.cell, numeric && styles.numeric)}
              style={sticky[place]}
            >
              {title}
            </div>
          ))}
        </div>
        <div
          ref={element}
          role="grid"
          tabIndex={0}
          aria-label={label}
          aria-rowcount={rows.length}
          aria-colcount={columns.length}
          aria-readonly={readOnly}
          aria-activedescendant={rows.length && !edit ? cellId(id, active.row, active.column) : undefined}
          data-autofocus={props.autoFocus ? '' : undefined}
          data-deletable={props.onToggleDelete && rows.length && !readOnly && !edit ? '' : undefined}
          className={styles.rows}
          style={{ height: rows.length ? rows.length * rowHeight : undefined }}
          onKeyDown={event => {
            // A page is one row less than fits: 300 px for rows of 32 px give floor(9.375) - 1 =
            // 8. The minimum of 1 below keeps the page keys moving in a very low box.
            const pageRows = box.current ? Math.floor(rowsHeight(box.current) / rowHeight) - 1 : 1;
            handleGridKey(event, grid, Math.max(1, pageRows));
          }}
          onBlur={({ relatedTarget: next }) => {
            // A dialog or another tab gives the focus back to the grid, which therefore keeps its keys meanwhile.
            if (next && !element.current?.contains(next) && mainContent()?.contains(next))
              grid.setHasKeys(false);
          }}
          onFocus={event => {
            grid.setHasKeys(true);
            showCurrent();
            // Focus events bubble in React, so this also runs for the field in a cell; only a
            // focus on the grid itself is passed on.
            if (event.target !== event.currentTarget) return;
            // A text that was refused is still being edited, and its field takes the focus; that of a text that was
            // taken has gone by then.
            queueMicrotask(() => element.current?.querySelector<HTMLElement>(FIELD)?.focus());
          }}
          onPointerOver={showCutText}
          onMouseDown={press}
          onDoubleClick={doubleClick}
        >
          {drawn.map(index => {
            const row = rows[index];
            // An index may have no row, such as the -1 that stands for the current row of an empty
            // list.
            if (row === undefined) return null;
            const isActive = index === active.row;
            return (
              <EditRow
                key={rowKey(row)}
                gridId={id}
                columns={columns}
                row={row}
                index={index}
                rowHeight={rowHeight}
                readOnly={readOnly}
                active={isActive ? active.column : null}
                editor={isActive && edit && grid.column && editorOf(grid.column, row, edit)}
                changed={changedColumns(props, row)}
                struck={props.isStruck?.(row) ?? false}
                className={props.rowClass?.(row)}
                sticky={sticky}
              />
            );
          })}
          {!rows.length && <p className={styles.empty}>{props.emptyText ?? 'Nothing here yet.'}</p>}
        </div>
      </div>
      {error && (
        <p role="alert" className={styles.error}>
          {error}
        </p>
      )}
    </div>
  );
}

const FIELD = 'input, select';

/**
 * Joined into one string because equal strings count as the same prop to a memoized row, where a
 * new array would not. EditRow splits it at the blanks, so a column's key must contain none.
 */
function changedColumns<Row>({ columns, isChanged }: EditGridProps<Row>, row: Row): string {
  if (!isChanged) return '';
  return columns
    .map(({ key }) => key)
    .filter(key => isChanged(row, key))
    .join(' ');
}

/** Scrolls sideways by no more than brings the column out from behind the pinned ones. */
function showColumn(box: HTMLElement, column: number, pinned: number): void {
  // The titles are measured because they are there whichever rows are drawn. This needs the header
  // to remain the first child of the box.
  const titles = box.firstElementChild?.children;
  const title = titles?.[column]?.getBoundingClientRect();
  if (!title || column < pinned) return;
  const edge = box.getBoundingClientRect().left + box.clientLeft;
  // With nothing pinned, titles[-1] is undefined and the inner edge of the box counts instead.
  const left = titles?.[pinned - 1]?.getBoundingClientRect().right ?? edge;
  const right = edge + box.clientWidth;
  // If the pinned columns end at 200 and the title begins at 150, scrollLeft falls by 50, just
  // enough to clear them.
  if (title.left < left) box.scrollLeft -= left - title.left;
  else if (title.right > right) box.scrollLeft += title.right - right;
}
