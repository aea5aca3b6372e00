import { movePhoneLateColumnsLast } from '~/kit/grid/card-layout';
import { capMinmaxWidth, isStretching, leastWidthRem, mostWidthRem } from '~/kit/grid/column-tracks';

export interface EntryColumn {
  readonly key: string;
  readonly title: string;
  /** A track of the grid. */
  readonly width: string;
  /**
   * What a usual text needs with its padding: all that the column gets where the window is too narrow. One that
   * stretches gets no less, as long as any other can still give way.
   */
  readonly usualRem?: number | undefined;
  /** Mostly empty: it gives up its room before the others. */
  readonly seldom?: boolean | undefined;
  /** Nobody types into it and the line below the grid tells it, too: without room it leaves. */
  readonly told?: boolean | undefined;
  readonly numeric?: boolean | undefined;
  readonly help?: string | undefined;
  readonly phoneLate?: boolean | undefined;
}

export interface FittedColumns<Column extends EntryColumn> {
  readonly columns: readonly Column[];
  /** One for the line's number, one for each column, and one for the tools at the end. */
  readonly tracks: readonly string[];
  /** Figures stand in narrow letters. */
  readonly isDense: boolean;
}

const EDGES = { number: '1.75rem', tool: '1.5rem' };
const DENSE_EDGES = { number: '1.4rem', tool: '1.25rem' };
/** Of a column that doesn't say what it needs. */
const USUAL_SHARE = 0.86;
const PADDING_REM = 0.5;
const DENSE_PADDING_REM = 0.25;
/** What narrow digits take of the usual ones. Names have narrow letters long before. */
const NARROW_DIGITS = 0.89;

/**
 * The columns as they stand in so much room: each has what a usual text needs before any gets more, and what is seldom
 * filled grows last. What is typed never leaves.
 */
export function fitColumns<Column extends EntryColumn>(
  columns: readonly Column[],
  roomRem: number,
): FittedColumns<Column> {
  const usual = layOut(columns, roomRem, false);
  if (usual.fits) return usual;

  let left = columns;
  for (;;) {
    const dense = layOut(left, roomRem, true);
    const told = left.find(column => column.told);
    if (!told || dense.fits) return dense;
    left = left.filter(column => column !== told);
  }
}

/** On phones a finger moves the columns, and all of them stay. */
export function columnsOnPhone<Column extends EntryColumn>(
  columns: readonly Column[],
): FittedColumns<Column> {
  const placed = movePhoneLateColumnsLast(columns);
  return {
    columns: placed,
    tracks: withEdges(
      placed.map(({ width }) => capMinmaxWidth(width)),
      false,
    ),
    isDense: false,
  };
}

/** Gives each column what its usual text needs, and shares out the room that is left. */
function layOut<Column extends EntryColumn>(columns: readonly Column[], roomRem: number, isDense: boolean) {
  const needs = columns.map(column => (isDense ? denseRem(column) : usualRem(column)));
  const wishes = columns.map(({ width }, place) => Math.max(0, mostWidthRem(width) - (needs[place] ?? 0)));
  const freeRem = roomRem - leastWidthRem(withEdges(needs.map(rem), isDense));
  const often = shareOf(
    wishes.filter((_, place) => !columns[place]?.seldom),
    freeRem,
  );
  const seldom = shareOf(
    wishes.filter((_, place) => columns[place]?.seldom),
    freeRem - often.takenRem,
  );
  const tracks = columns.map((column, place) => {
    // The browser gives a column that stretches all that the others leave.
    if (isStretching(column.width)) return column.width;
    const { share } = column.seldom ? seldom : often;
    return rem((needs[place] ?? 0) + (wishes[place] ?? 0) * share);
  });
  return { columns, tracks: withEdges(tracks, isDense), isDense, fits: freeRem >= 0 };
}

/** The part of all these wishes for which there is room. */
function shareOf(wishes: readonly number[], freeRem: number): { share: number; takenRem: number } {
  const wishedRem = wishes.reduce((sum, wish) => sum + wish, 0);
  const takenRem = Math.max(0, Math.min(wishedRem, freeRem));
  return { share: wishedRem && takenRem / wishedRem, takenRem };
}

function withEdges(tracks: readonly string[], isDense: boolean): string[] {
  const { number, tool } = isDense ? DENSE_EDGES : EDGES;
  return [number, ...tracks, tool];
}

function usualRem({ width, usualRem: given }: EntryColumn): number {
  return given ?? leastWidthRem([width]) * (isStretching(width) ? 1 : USUAL_SHARE);
}

function denseRem(column: EntryColumn): number {
  const text = usualRem(column) - PADDING_REM;
  return text * (column.numeric ? NARROW_DIGITS : 1) + DENSE_PADDING_REM;
}

const rem = (length: number) => `${Number(length.toFixed(2))}rem`;
