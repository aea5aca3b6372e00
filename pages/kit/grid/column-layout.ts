import { type RefObject, useLayoutEffect, useMemo, useState } from 'react';
import { useTextScale } from '~/runtime/appearance/text-size';
import type { ReportGridColumn } from './column';
import { leastWidthRem, sumColumnWidths } from './column-tracks';
import { type SetColumnWidth, useColumnWidths } from './column-widths';
import { FigureRooms } from './figure-rooms';
import { type HeldCell, heldCells, useHeldByKeys } from './held-columns';
import type { ReportGridProps } from './report-grid-props';

const MARK_TRACK = '1.25rem';
/** Reading the figures of a longer list would hold up its first rows. */
const MOST_READ_ROWS = 10_000;

interface LaidColumns {
  tracks: readonly string[];
  /** For each track what keeps its cells in sight, the mark column's first when there are marks. */
  held: readonly (HeldCell | undefined)[];
  /** How much of the table's edges the held columns cover. */
  heldWidths: { scrollPaddingLeft: string; scrollPaddingRight: string };
  setWidth: SetColumnWidth;
  /** There is room for all columns beside each other. */
  fits: boolean;
}

/** How wide the columns of a table are in its box, and which of them stay in sight. */
export function useColumnLayout<Row>(
  box: RefObject<HTMLElement | null>,
  props: ReportGridProps<Row>,
): LaidColumns {
  const { rows, pinned = 0, pinnedEnd = 0, widthKey = props.label } = props;
  const columns = useMemo(() => props.columns.map(column => measured(column, rows)), [props.columns, rows]);
  const marks = props.onToggle !== undefined;
  const [widths, setWidth] = useColumnWidths(widthKey);
  const [rooms] = useState(() => new FigureRooms());
  const reads = rows.length <= MOST_READ_ROWS;
  const usual = useMemo(
    () => columns.map(column => (widths[column.key] ? `${widths[column.key]}rem` : rooms.fit(column, reads))),
    [columns, widths, rooms, reads],
  );
  const boxRem = useWidthRem(box);
  const isNarrow = boxRem < leastWidthRem(marks ? [MARK_TRACK, ...usual] : usual);
  const tracks = useMemo(() => {
    // Before a column leaves a narrow window, figures give up the room that they don't need, unless the user has set it.
    const own = columns.map((column, place) => {
      const track = usual[place] ?? column.width;
      return isNarrow && !widths[column.key] ? rooms.narrow(column, track) : track;
    });
    return marks ? [MARK_TRACK, ...own] : own;
  }, [columns, marks, usual, isNarrow, widths, rooms]);

  const leading = pinned > 0 ? pinned + Number(marks) : 0;
  const { held, heldWidths } = useMemo(() => {
    const figures = heldFigures(columns, pinnedEnd).map(place => place + Number(marks));
    const held = heldCells(tracks, leading, figures, boxRem);
    const atEnd = tracks.filter((_, place) => held[place]?.['data-held'] === 'figure');
    return {
      held,
      heldWidths: {
        scrollPaddingLeft: sumColumnWidths(tracks.slice(0, leading)),
        scrollPaddingRight: sumColumnWidths(atEnd),
      },
    };
  }, [columns, marks, tracks, leading, pinnedEnd, boxRem]);
  useHeldByKeys(box);
  return { tracks, held, heldWidths, setWidth, fits: leastWidthRem(tracks) <= boxRem };
}

/** A table with columns of its own needn't tell how long their figures are: the rows show it. */
function measured<Row>(column: ReportGridColumn<Row>, rows: readonly Row[]): ReportGridColumn<Row> {
  if (!column.numeric || column.longest) return column;
  const longest = () =>
    rows.reduce((most, row) => {
      const text = column.cell(row);
      return typeof text === 'string' && text.length > most.length ? text : most;
    }, '');
  return { ...column, longest };
}

/** The places of the main figures and of the last columns. */
function heldFigures<Row>(columns: readonly ReportGridColumn<Row>[], pinnedEnd: number): number[] {
  return columns.flatMap(({ numeric, phonePinned }, place) =>
    (numeric && phonePinned) || place >= columns.length - pinnedEnd ? [place] : [],
  );
}

/** The element's width in rem, to a quarter; endless until it is measured, before its first frame. */
export function useWidthRem(element: RefObject<HTMLElement | null>): number {
  const [widthRem, setWidthRem] = useState(Number.POSITIVE_INFINITY);
  const scale = useTextScale();
  useLayoutEffect(() => {
    const measured = element.current;
    if (!measured) return;
    const measure = () => setWidthRem(Math.floor(measured.clientWidth / 4 / scale) / 4);
    measure();
    const size = new ResizeObserver(measure);
    size.observe(measured);
    return () => size.disconnect();
  }, [element, scale]);
  return widthRem;
}
