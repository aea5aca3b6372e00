import {
  type CSSProperties,
  type KeyboardEvent,
  type MouseEvent,
  type RefObject,
  useId,
  useImperativeHandle,
  useLayoutEffect,
  useMemo,
  useRef,
  useState,
} from 'react';
import { useTextScale } from '~/runtime/appearance/text-size';
import { classNames } from '../theme/class-names';
import type { ReportGridColumn } from './column';
import {
  leastWidthRem,
  narrowing,
  stickyLeftStyles,
  stickyRightStyles,
  sumColumnWidths,
  titleRoomRem,
  withRoomFor,
} from './column-tracks';
import { useColumnWidths } from './column-widths';
import { showCutText } from './cut-text';
import { EmptyList } from './empty-list';
import { FigureRooms } from './figure-rooms';
import { useFillHeight } from './fill-height';
import { gridElementProps } from './grid-element';
import { useListKeys } from './list-keys';
import { useListRegistration } from './list-registration';
import { DEFAULT_BELOW_REM, NONE_SELECTED, type ReportGridProps } from './report-grid-props';
import styles from './report-table.module.css';
import { rowsHeight, useRowHeight, useRowWindow } from './row-window';
import { TableHeader } from './table-header';
import { cellClass, type TableLayout, TableRow } from './table-row';

const MARK_TRACK = '1.25rem';
/** To read all figures of a longer list would hold up its first rows. */
const MOST_READ_ROWS = 10_000;

/**
 * The report's rows as a table. Titles, rows and totals stand in one box that scrolls, so that they can't come
 * apart, not even for a frame.
 */
export function ReportTable<Row>(props: ReportGridProps<Row>) {
  const { label, columns, rowKey, isGroup, selected = NONE_SELECTED, onToggle, onOpen, rowClass } = props;
  const { loading = false, belowRem = DEFAULT_BELOW_REM, showTotals = true, widthKey = label, share } = props;
  const id = useId();
  const box = useRef<HTMLDivElement>(null);
  const grid = useRef<HTMLDivElement>(null);
  useImperativeHandle<HTMLDivElement | null, HTMLDivElement | null>(props.gridRef, () => grid.current, []);
  const list = useListKeys(props);
  const marks = onToggle !== undefined;

  const [widths, setWidth] = useColumnWidths(widthKey);
  const { pinned = 0, pinnedEnd = 0 } = props;
  const [first] = list.rows;
  const inTree = list.canFold && first !== undefined && isGroup?.(first) === true;
  const { rows, groupLevel } = props;
  const innermost = useMemo(
    () => (inTree ? innermostLevel(rows, isGroup, groupLevel) : 0),
    [inTree, rows, isGroup, groupLevel],
  );
  const [rooms] = useState(() => new FigureRooms());
  const reads = rows.length <= MOST_READ_ROWS;
  const usual = useMemo(
    () =>
      tableLayout({ id, columns, marks, inTree }, widths, pinned, pinnedEnd, column =>
        rooms.of(column, reads),
      ),
    [id, columns, marks, inTree, widths, pinned, pinnedEnd, rooms, reads],
  );
  const isNarrow = useIsNarrower(box, leastWidthRem(usual.tracks) * 16 * useTextScale());
  const { layout, leading, trailing } = usual;
  const tracks = useNarrowTracks(usual, isNarrow, widths, rooms);

  const rowHeight = useRowHeight();
  const height = useFillHeight(box, belowRem, share);
  const { drawn, slots } = useRowWindow(box, height, {
    count: list.rows.length,
    current: list.index,
    rowHeight,
  });
  useListRegistration(box, list.rows.length, Boolean(loading));

  const rowAt = (event: MouseEvent): { row: Row; index: number } | null => {
    const element =
      event.target instanceof Element ? event.target.closest<HTMLElement>('[data-index]') : null;
    const index = Number(element?.dataset.index ?? -1);
    const row = list.rows[index];
    return row === undefined ? null : { row, index };
  };
  const press = (event: MouseEvent) => {
    const pressed = rowAt(event);
    if (pressed) list.move(pressed.index);
  };
  const click = (event: MouseEvent) => {
    const row = rowAt(event)?.row;
    if (row === undefined) return;
    if (isGroup?.(row)) {
      if (list.canFold) list.fold(row);
    } else if (event.target instanceof Element && event.target.closest('[data-mark]')) onToggle?.(row);
  };
  const doubleClick = (event: MouseEvent) => {
    const row = rowAt(event)?.row;
    if (row !== undefined && !(list.canFold && isGroup?.(row))) onOpen?.(row);
  };
  /** With large text the page is higher than the window, and the box itself may be out of sight. */
  const showInWindow = () => {
    const { scrollHeight, clientHeight } = document.documentElement;
    if (scrollHeight <= clientHeight) return;
    requestAnimationFrame(() => {
      const current = grid.current?.getAttribute('aria-activedescendant');
      // An empty list says so.
      const shown = current ? document.getElementById(current) : grid.current;
      shown?.scrollIntoView({ block: 'nearest' });
    });
  };
  const pressKey = (event: KeyboardEvent) => {
    const view = box.current;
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
    scrollPaddingLeft: sumColumnWidths(leading),
    scrollPaddingRight: sumColumnWidths(trailing),
    '--tracks': tracks.join(' '),
    '--least-width': sumColumnWidths(tracks),
    '--row-height': `${rowHeight}px`,
  };
  return (
    <div ref={box} className={classNames(styles.box, loading === true && styles.loading)} style={style}>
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
          // A press of the pointer must not move what it is about.
          if (currentTarget.matches(':focus-visible')) showInWindow();
        }}
        onPointerOver={showCutText}
        onMouseDown={press}
        onClick={click}
        onDoubleClick={doubleClick}
      >
        {drawn.map(index => {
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
      {showTotals && <TotalsRow layout={layout} label={props.totalsLabel ?? 'Total'} />}
    </div>
  );
}

/** Whether the element has less room than that. */
function useIsNarrower(element: RefObject<HTMLElement | null>, widthPx: number): boolean {
  const [isNarrower, setIsNarrower] = useState(false);
  useLayoutEffect(() => {
    const measured = element.current;
    if (!measured) return;
    const measure = () => setIsNarrower(measured.clientWidth < widthPx);
    measure();
    const size = new ResizeObserver(measure);
    size.observe(measured);
    return () => size.disconnect();
  }, [element, widthPx]);
  return isNarrower;
}

/**
 * Before a column leaves a narrow window, figures give up the room that they don't need. Those held at an edge keep
 * theirs, and so does what the user has set.
 */
function useNarrowTracks<Row>(
  { tracks, layout }: { tracks: readonly string[]; layout: TableLayout<Row> },
  isNarrow: boolean,
  widths: Readonly<Record<string, number>>,
  rooms: FigureRooms,
): readonly string[] {
  return useMemo(() => {
    if (!isNarrow) return tracks;
    const { columns, marks, sticky } = layout;
    return tracks.map((track, place) => {
      const column = columns[place - Number(marks)];
      if (!column?.longest || sticky[place] || widths[column.key]) return track;
      return narrowing(track, Math.max(rooms.of(column, true), titleRoomRem(column.title)));
    });
  }, [tracks, layout, isNarrow, widths, rooms]);
}

function TotalsRow<Row>({ layout, label }: { layout: TableLayout<Row>; label: string }) {
  const { columns, marks, sticky } = layout;
  return (
    <div className={styles.totals}>
      {marks && <div className={styles.cell} style={sticky[0]} />}
      {columns.map((column, place) => (
        <div key={column.key} className={cellClass(column)} style={sticky[place + Number(marks)]}>
          {place === 0 ? (column.total ?? label) : column.total}
        </div>
      ))}
    </div>
  );
}

function innermostLevel<Row>(
  rows: readonly Row[],
  isGroup: ReportGridProps<Row>['isGroup'],
  groupLevel: ReportGridProps<Row>['groupLevel'],
): number {
  if (!isGroup || !groupLevel) return 0;
  return rows.reduce((most, row) => (isGroup(row) ? Math.max(most, groupLevel(row)) : most), 0);
}

function tableLayout<Row>(
  about: Omit<TableLayout<Row>, 'sticky'>,
  widths: Readonly<Record<string, number>>,
  pinned: number,
  pinnedEnd: number,
  roomOf: (column: ReportGridColumn<Row>) => number,
) {
  const { columns, marks } = about;
  const own = columns.map(column => {
    const { key, width, numeric } = column;
    if (widths[key]) return `${widths[key]}rem`;
    return numeric ? withRoomFor(width, roomOf(column)) : width;
  });
  const tracks = marks ? [MARK_TRACK, ...own] : own;
  const leading = pinned > 0 ? pinned + Number(marks) : 0;
  const left = stickyLeftStyles(tracks, leading);
  const held = Math.min(pinnedEnd, tracks.length - leading);
  const right = stickyRightStyles(tracks, held);
  const sticky = tracks.map((_, index) => left[index] ?? right[index]);
  const layout: TableLayout<Row> = { ...about, sticky };
  return { tracks, layout, leading: tracks.slice(0, leading), trailing: tracks.slice(tracks.length - held) };
}

function scrollSideways(box: HTMLElement, event: KeyboardEvent): boolean {
  if (event.ctrlKey || event.altKey || event.metaKey || event.shiftKey) return false;
  const step = Math.round(box.clientWidth / 3);
  const right = event.key === 'ArrowRight' && box.scrollLeft + box.clientWidth < box.scrollWidth - 1;
  const left = event.key === 'ArrowLeft' && box.scrollLeft > 0;
  if (right) box.scrollLeft += step;
  else if (left) box.scrollLeft -= step;
  return right || left;
}
