import type { PrintColumn } from './print-model';

// Chooses the paper's direction, the size of its type and the widths of its columns. Widths are in em, so that
// one measure holds for every size.

export interface PrintFont {
  family: string;
  /** The width of every character. */
  advance: number;
}

export interface PrintFit {
  orientation: 'portrait' | 'landscape';
  /** In points. */
  fontSize: number;
  /** By column key; a column without one takes what remains. */
  widths: Readonly<Record<string, number>>;
  lineWidth: number;
}

export interface MeasuredColumn {
  column: PrintColumn;
  /** Everything that is printed in the column. */
  values: readonly string[];
}

const PAPER_MM = { portrait: 210, landscape: 297 };
const SIDE_MARGINS_MM = 16;
const HEAD_AND_FOOT_MM = 22;
const POINT_MM = 25.4 / 72;
const PORTRAIT_SIZES = [9, 8.5, 8, 7.5, 7];
const LANDSCAPE_SIZES = [9, 8.5, 8, 7.5, 7, 6.5, 6];
export const CELL_SPACING = 0.7;
/** Widths are rounded down: without it, a column would break the very texts that it was measured by. */
const TEXT_SLACK = 0.05;
const LEAST_TEXT = 6;

export function fitPrintColumns(columns: readonly MeasuredColumn[], font?: PrintFont): PrintFit {
  const widthOf = textWidth(font);
  const titleScale = font ? 1.03 : 1.06;
  const measured = columns.map(({ column, values }) => {
    const title = Math.max(...column.title.split(/\s+/).map(word => widthOf(word, false))) * titleScale;
    return column.kind === 'text'
      ? textColumn(column, title, values, widthOf)
      : fixedColumn(column, title, values, widthOf);
  });
  const sum = (part: 'least' | 'word' | 'wanted') =>
    measured.reduce((total, column) => total + column[part], 0);
  const { orientation, fontSize } = choosePaper(sum('least'), sum('wanted'));
  const line = lineWidth(orientation, fontSize);

  // While there is room, no word is torn.
  const start = sum('word') <= line ? 'word' : 'least';
  const stretch = sum('wanted') - sum(start);
  const share = stretch > 0 ? Math.min(1, Math.max(0, (line - sum(start)) / stretch)) : 0;
  const widths: Record<string, number> = {};
  let room = line;
  for (const { column, least, wanted, widest, [start]: from } of measured) {
    if (column.fill && column.kind === 'text') {
      room -= widest;
      continue;
    }
    const width = column.kind === 'text' ? roundDown(from + share * (wanted - from)) : least;
    widths[column.key] = width;
    room -= width;
  }
  for (const { column, least } of measured) {
    const more = Math.min(room, (column.comfortEm ?? 0) - least);
    if (column.kind !== 'figure' || more <= 0) continue;
    widths[column.key] = roundDown(least + more);
    room -= more;
  }
  return { orientation, fontSize, widths, lineWidth: roundDown(line) };
}

interface ColumnWidths {
  column: PrintColumn;
  least: number;
  /** Tears no word. */
  word: number;
  wanted: number;
  /** What the column would take to hold every value on one line. */
  widest: number;
}

export type TextWidth = (text: string, figure: boolean) => number;

function fixedColumn(
  column: PrintColumn,
  title: number,
  values: readonly string[],
  widthOf: TextWidth,
): ColumnWidths {
  let widest = 0;
  for (const value of values) widest = Math.max(widest, widthOf(value, column.kind === 'figure'));
  const width = Math.ceil((Math.max(widest * 1.02, title) + CELL_SPACING) * 100) / 100;
  return { column, least: width, word: width, wanted: width, widest: width };
}

function textColumn(
  column: PrintColumn,
  title: number,
  values: readonly string[],
  widthOf: TextWidth,
): ColumnWidths {
  const least = Math.max(column.minEm ?? LEAST_TEXT, title + CELL_SPACING);
  const most = column.maxEm ?? Number.POSITIVE_INFINITY;
  const filled = values.filter(value => value !== '');
  const widths = Float64Array.from(filled, value => widthOf(value, false)).sort();
  const percentile = widths[Math.floor((column.fill ? 0.98 : 0.95) * (widths.length - 1))] ?? 0;
  let longestWord = 0;
  for (const value of filled) {
    for (const word of value.split(/\s+/)) longestWord = Math.max(longestWord, widthOf(word, false) * 1.02);
  }
  const word = Math.max(least, Math.min(most, longestWord + CELL_SPACING));
  const wanted = Math.max(word, Math.min(most, percentile + CELL_SPACING + TEXT_SLACK));
  return {
    column,
    least,
    word,
    wanted,
    widest: Math.max(wanted, Math.min(most, (widths.at(-1) ?? 0) + CELL_SPACING)),
  };
}

function choosePaper(least: number, wanted: number): Pick<PrintFit, 'orientation' | 'fontSize'> {
  const fits = (orientation: PrintFit['orientation'], width: number) => (fontSize: number) =>
    width <= lineWidth(orientation, fontSize);
  const portrait =
    PORTRAIT_SIZES.find(fits('portrait', wanted)) ?? PORTRAIT_SIZES.findLast(fits('portrait', least));
  if (portrait) return { orientation: 'portrait', fontSize: portrait };
  const landscape =
    LANDSCAPE_SIZES.find(fits('landscape', wanted)) ?? LANDSCAPE_SIZES.find(fits('landscape', least));
  return { orientation: 'landscape', fontSize: landscape ?? LANDSCAPE_SIZES.at(-1) ?? 6 };
}

function lineWidth(orientation: PrintFit['orientation'], fontSize: number): number {
  return (PAPER_MM[orientation] - SIDE_MARGINS_MM) / (fontSize * POINT_MM);
}

export function pageHeight({ orientation, fontSize }: Pick<PrintFit, 'orientation' | 'fontSize'>): number {
  const paper = orientation === 'portrait' ? PAPER_MM.landscape : PAPER_MM.portrait;
  return (paper - HEAD_AND_FOOT_MM) / (fontSize * POINT_MM);
}

/** Widths of the font in use, or estimates for the usual sans-serif ones. */
export function textWidth(font: PrintFont | undefined): TextWidth {
  if (font) return text => text.replaceAll('\u200b', '').length * font.advance;
  return (text, figure) => {
    let width = 0;
    for (let index = 0; index < text.length; index += 1) width += characterWidth(text.charAt(index), figure);
    return width;
  };
}

function characterWidth(character: string, figure: boolean): number {
  if (character === ' ' || character === ',' || character === '.') return 0.2686;
  if (figure || (character >= '0' && character <= '9')) return 0.6484;
  if (character === ':' || character === ';' || character === "'") return 0.2686;
  return character >= 'a' && character <= 'z' ? 0.58 : 0.74;
}

function roundDown(width: number): number {
  return Math.floor(width * 100) / 100;
}
