import { movePhoneLateColumnsLast } from '~/kit/grid/card-layout';
import { capMinmaxWidth, isStretching, leastWidthRem } from '~/kit/grid/column-tracks';

export interface EntryColumn {
  readonly key: string;
  readonly title: string;
  /** A track of the grid. */
  readonly width: string;
  /** What a usual text needs with its padding: all that the column gets where the window is too narrow. */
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

/** The columns as they stand in so much room: what is seldom filled gives way first, what is typed never. */
export function fitColumns<Column extends EntryColumn>(
  columns: readonly Column[],
  roomRem: number,
): FittedColumns<Column> {
  const fits = ({ tracks }: FittedColumns<Column>) => leastWidthRem(tracks) <= roomRem;
  const ways = [
    lay(columns, ({ width }) => width),
    lay(columns, column => (column.seldom ? usualWidth(column) : column.width)),
    lay(columns, usualWidth),
  ];
  const roomy = ways.find(fits);
  if (roomy) return roomy;

  let left = columns;
  for (;;) {
    const dense = lay(left, denseWidth, true);
    const told = left.find(column => column.told);
    if (!told || fits(dense)) return dense;
    left = left.filter(column => column !== told);
  }
}

/** On phones a finger moves the columns, and all of them stay. */
export function columnsOnPhone<Column extends EntryColumn>(
  columns: readonly Column[],
): FittedColumns<Column> {
  return lay(movePhoneLateColumnsLast(columns), ({ width }) => capMinmaxWidth(width));
}

function lay<Column extends EntryColumn>(
  columns: readonly Column[],
  widthOf: (column: Column) => string,
  isDense = false,
): FittedColumns<Column> {
  const { number, tool } = isDense ? DENSE_EDGES : EDGES;
  return { columns, tracks: [number, ...columns.map(widthOf), tool], isDense };
}

function usualRem({ width, usualRem: given }: EntryColumn): number {
  return given ?? leastWidthRem([width]) * USUAL_SHARE;
}

function usualWidth(column: EntryColumn): string {
  return isStretching(column.width) ? column.width : rem(usualRem(column));
}

function denseWidth(column: EntryColumn): string {
  if (isStretching(column.width)) return column.width;
  const text = usualRem(column) - PADDING_REM;
  return rem(text * (column.numeric ? NARROW_DIGITS : 1) + DENSE_PADDING_REM);
}

const rem = (length: number) => `${Number(length.toFixed(2))}rem`;
