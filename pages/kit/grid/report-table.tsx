/*
 * Draws the rows as a table of which only the part near the view exists in the page. `useListKeys`
 * holds the visible rows, the current place and the folding, `useColumnLayout` gives the tracks,
 * and `useRowWindow` tells which places to draw. Titles, rows and totals share one `layout` object
 * and the custom properties set on the box, so their columns agree. Mouse events are caught once
 * on the grid and led back to a row by its `data-index`; keys go on to the list.
 */
import {
  type CSSProperties,
  type KeyboardEvent,
  type MouseEvent,
  useId,
  useImperativeHandle,
  useMemo,
  useRef,
} from 'react';
import { useTouchMode } from '~/runtime/appearance/input-mode';
import { classNames } from '../theme/class-names';
import { useColumnLayout } from './column-layout';
import { isCramped, sumColumnWidths } from './column-tracks';
import { showCutText } from './cut-text';
import { EmptyList } from './empty-list';
import { useFillHeight } from './fill-height';
import { gridElementProps } from './grid-element';
import { useListKeys } from './list-keys';
import { useListRegistration } from './list-registration';
import { useSwipeToList } from './phone/swipe-to-list';
import { DEFAULT_BELOW_REM, NONE_SELECTED, type ReportGridProps } from './report-grid-props';
import styles from './report-table.module.css';
import { rowsHeight, useLastingScrollbar, useRowHeight, useRowWindow } from './row-window';
import { TableHeader } from './table-header';
import { cellClass, type TableLayout, TableRow } from './table-row';

/**
 * The report's rows as a table. Titles, rows and totals stand in one box that scrolls, so that they can't come
 * apart, not even for a frame.
 */
export function ReportTable<Row>(props: ReportGridProps<Row>) {
  const { columns, rowKey, isGroup, selected = NONE_SELECTED, onToggle, onOpen, rowClass } = props;
  const { loading = false, belowRem = DEFAULT_BELOW_REM, showTotals = true, share } = props;
  const id = useId();
  const box = useRef<HTMLDivElement>(null);
  const grid = useRef<HTMLDivElement>(null);
  useImperativeHandle<HTMLDivElement | null, HTMLDivElement | null>(props.gridRef, () => grid.current, []);
  const list = useListKeys(props);
  const marks = onToggle !== undefined;

  const [first] = list.rows;
  // The first visible row decides: only a foldable list that begins with a group is a tree.
  const inTree = list.canFold && first !== undefined && isGroup?.(first) === true;
  const { rows, groupLevel } = props;
  // Taken from all rows of the props and not from the visible ones, so that folding a group
  // doesn't change the level of the lines.
  const innermost = useMemo(
    () => (inTree ? innermostLevel(rows, isGroup, groupLevel) : 0),
    [inTree, rows, isGroup, groupLevel],
  );
  const { tracks, held, heldWidths, setWidth, fits } = useColumnLayout(box, props);
  // The object stays the same until one of its parts changes, so scrolling or moving to another
  // row hands the rows no new layout.
  const layout = useMemo(
    () => ({ id, columns, marks, inTree, held, fits }),
    [id, columns, marks, inTree, held, fits],
  );

  /** A finger opens a row by one tap, as on a phone that is held upright. */
  const touch = useTouchMode();
  const rowHeight = useRowHeight();
  const height = useFillHeight(box, belowRem, share);
  const { drawn, slots } = useRowWindow(box, height, {
    count: list.rows.length,
    current: list.index,
    rowHeight,
  });
  useLastingScrollbar(box);
  useSwipeToList(box);
  useListRegistration(box, list.rows.length, loading);

  const rowAt = (event: MouseEvent): { row: Row; index: number } | null => {
    const element =
      event.target instanceof Element ? event.target.closest<HTMLElement>('[data-index]') : null;
    // Outside a row the index is -1, which finds no row, so presses on empty space do nothing.
    const index = Number(element?.dataset.index ?? -1);
    const row = list.rows[index];
    return row === undefined ? null : { row, index };
  };
  // Runs on the press, before the click, so the row is already current when it is opened or
  // marked.
  const press = (event: MouseEvent) => {
    const pressed = rowAt(event);
    if (pressed) list.move(pressed.index);
  };
  const click = (event: MouseEvent) => {
    const row = rowAt(event)?.row;
    if (row === undefined) return;
    // Groups come first: a click anywhere in one, even on its mark cell, folds it or does nothing.
    if (isGroup?.(row)) {
      if (list.canFold) list.fold(row);
    } else if (event.target instanceof Element && event.target.closest('[data-mark]')) onToggle?.(row);
    else if (touch) onOpen?.(row);
  };
  const doubleClick = (event: MouseEvent) => {
    const row = rowAt(event)?.row;
    // A group that folds is left out, as the two clicks have already folded and unfolded it.
    if (row !== undefined && !(list.canFold && isGroup?.(row))) onOpen?.(row);
  };
  /** With large text the page is higher than the window, and the box itself may be out of sight. */
  const showInWindow = () => {
    const { scrollHeight, clientHeight } = document.documentElement;
    if (scrollHeight <= clientHeight) return;
    // The key is handled only after this call, so the current row is looked up in the next frame,
    // when the new one is drawn.
    requestAnimationFrame(() => {
      const current = grid.current?.getAttribute('aria-activedescendant');
      // Without a current row the grid itself is brought into view: there an empty list says that it is one.
      const shown = current ? document.getElementById(current) : grid.current;
      shown?.scrollIntoView({ block: 'nearest' });
    });
  };
  const pressKey = (event: KeyboardEvent) => {
    const view = box.current;
    // A page is one row less than fits, so that a row of the old page stays in sight: 480px at
    // 24px a row hold 20 rows and move by 19. Even a very low box moves by one.
    const pageRows = view ? Math.max(1, Math.floor(rowsHeight(view) / rowHeight) - 1) : 1;
    showInWindow();
    list.handleKey(event, pageRows, key => view !== null && scrollSideways(view, key));
  };

  const kindOf = (row: Row) => {
    if (!isGroup?.(row)) return 'line';
    if (!list.canFold) return 'group';
    return list.folded.has(rowKey(row)) ? 'folded' : 'open';
  };

  const style: CSSProperties = {
    height,
    ...heldWidths,
    '--tracks': tracks.join(' '),
    '--least-width': sumColumnWidths(tracks),
    '--row-height': `${rowHeight}px`,
  };
  return (
    <div
      ref={box}
      className={classNames(styles.box, (loading === true || loading === 'soon') && styles.loading)}
      style={style}
    >
      <TableHeader
        layout={layout}
        sort={props.sort ?? []}
        onSort={props.onSort}
        setWidth={setWidth}
        onLeave={() => grid.current?.focus({ preventScroll: true })}
      />
      {/* biome-ignore lint/a11y/noStaticElementInteractions: its role is that of a list or of a tree. */}
      <div
        ref={grid}
        role={inTree ? 'treegrid' : 'grid'}
        {...gridElementProps(id, props, list)}
        className={styles.rows}
        style={{ height: list.rows.length ? list.rows.length * rowHeight : undefined }}
        onKeyDown={pressKey}
        onFocus={({ currentTarget }) => {
          // Only keys bring the row into view: a press of the pointer must not move what was pressed.
          if (currentTarget.matches(':focus-visible')) showInWindow();
        }}
        onPointerOver={showCutText}
        onMouseDown={press}
        onClick={click}
        onDoubleClick={touch ? undefined : doubleClick}
      >
        {drawn.map(index => {
          // The drawn places are consecutive and no more than `slots`, so the remainder used as
          // key is unique among them. With 32 slots, row 32 takes over the element of row 0 once
          // that has left the window.
          const row = list.rows[index];
          return row === undefined ? null : (
            <TableRow
              key={index % slots}
              layout={layout}
              row={row}
              index={index}
              kind={kindOf(row)}
              level={isGroup?.(row) ? (groupLevel?.(row) ?? 0) : innermost + 1}
              current={index === list.index}
              marked={selected.has(rowKey(row))}
              className={rowClass?.(row)}
            />
          );
        })}
        {!list.rows.length && <EmptyList loading={Boolean(loading)} text={props.emptyText} />}
      </div>
      {showTotals && <TotalsRow layout={layout} tracks={tracks} label={props.totalsLabel ?? 'Total'} />}
    </div>
  );
}

interface TotalsRowProps<Row> {
  layout: TableLayout<Row>;
  tracks: readonly string[];
  label: string;
}

function TotalsRow<Row>({ layout, tracks, label }: TotalsRowProps<Row>) {
  // With marks, the first entry of `held` and of `tracks` belongs to the mark column, so every
  // column's place is shifted by one: column 0 uses entry 1.
  const { columns, marks, held } = layout;
  const isTight = ({ numeric, total }: (typeof columns)[number], place: number) =>
    numeric && isCramped(total, tracks[place + Number(marks)]);
  return (
    <div className={styles.totals}>
      {marks && <div className={styles.cell} {...held[0]} />}
      {columns.map((column, place) => (
        <div
          key={column.key}
          className={classNames(cellClass(column), isTight(column, place) && styles.tight, column.totalClass)}
          {...held[place + Number(marks)]}
        >
          {place === 0 ? (column.total ?? label) : column.total}
        </div>
      ))}
    </div>
  );
}

/**
 * Returns the deepest level of any group, and 0 without groups or levels. Lines are drawn one
 * level below it: with groups at 0 and 1 they get level 2.
 */
function innermostLevel<Row>(
  rows: readonly Row[],
  isGroup: ReportGridProps<Row>['isGroup'],
  groupLevel: ReportGridProps<Row>['groupLevel'],
): number {
  if (!isGroup || !groupLevel) return 0;
  return rows.reduce((most, row) => (isGroup(row) ? Math.max(most, groupLevel(row)) : most), 0);
}

/**
 * Tells whether the box had room to scroll that way. At an edge, or with a modifier held, it
 * returns false and the caller may use the key for something else.
 */
function scrollSideways(box: HTMLElement, event: KeyboardEvent): boolean {
  if (event.ctrlKey || event.altKey || event.metaKey || event.shiftKey) return false;
  const step = Math.round(box.clientWidth / 3);
  // `scrollLeft` can be a fraction while the other two are whole numbers, so at the far end the
  // sum may stay just short of the full width. The pixel of tolerance counts that as the end.
  const right = event.key === 'ArrowRight' && box.scrollLeft + box.clientWidth < box.scrollWidth - 1;
  const left = event.key === 'ArrowLeft' && box.scrollLeft > 0;
  if (right) box.scrollLeft += step;
  else if (left) box.scrollLeft -= step;
  return right || left;
}
