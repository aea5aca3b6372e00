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
  /** Not even the smallest type holds every word whole. */
  tearsWords: boolean;
}

type PaperChoice = Pick<PrintFit, 'orientation' | 'fontSize'>;

export interface MeasuredColumn {
  column: PrintColumn;
  /** Everything that is printed in the column. */
  values: readonly string[];
}

const PAPER_MM = { portrait: 210, landscape: 297 };
const SIDE_MARGINS_MM = 16;
const HEAD_AND_FOOT_MM = 22;
const POINT_MM = 25.4 / 72;
export const LEAST_READABLE = 8;
const READABLE_SIZES = [9, 8.5, LEAST_READABLE];
const SMALL_SIZES = [7.5, 7, 6.5, 6];
export const CELL_SPACING = 0.7;
/** Keeps a text apart from the figure before it. */
const AFTER_FIGURE = 0.6;
/** Amounts need more than a blank between them to be read as columns. */
const FIGURE_COMFORT = 0.8;
/** Widths are rounded down: without it, a column would break the very texts that it was measured by. */
const TEXT_SLACK = 0.05;
const LEAST_TEXT = 6;
/** Names that take more than some two lines each make a report twice as long: then the sheet is turned. */
const TWO_LINES = 0.5;
/** No sheet is turned for a word longer than this. */
const LONGEST_WORD = 16;

export function fitPrintColumns(columns: readonly MeasuredColumn[], font?: PrintFont): PrintFit {
  const widthOf = textWidth(font);
  const titleScale = font ? 1.03 : 1.06;
  const measured = columns.map(({ column, values }, place) => {
    const title = Math.max(...column.title.split(/\s+/).map(word => widthOf(word, false))) * titleScale;
    const followsFigure = column.kind !== 'figure' && columns[place - 1]?.column.kind === 'figure';
    const spacing = CELL_SPACING + (followsFigure ? AFTER_FIGURE : 0);
    return column.kind === 'text'
      ? textColumn({ column, title, values, widthOf, spacing })
      : fixedColumn({ column, title, values, widthOf, spacing });
  });
  const sum = (part: 'least' | 'word' | 'twoLines' | 'wanted' | 'widest') =>
    measured.reduce((total, column) => total + column[part], 0);
  const { orientation, fontSize } = choosePaper({
    least: sum('least'),
    word: sum('word'),
    twoLines: sum('twoLines'),
    wanted: sum('wanted'),
  });
  const line = lineWidth(orientation, fontSize);

  // While there is room, most names take two lines at most, or at least no word is torn.
  const start = (['twoLines', 'word'] as const).find(part => sum(part) <= line) ?? 'least';
  // Where names have to wrap anyway, amounts get their share of the room, too; small type needs all for the names.
  const isTight = sum('wanted') > line;
  const comfort = isTight && fontSize >= LEAST_READABLE ? FIGURE_COMFORT : 0;
  const figures = measured.filter(({ column }) => column.kind === 'figure');
  const stretch = sum('wanted') + comfort * figures.length - sum(start);
  const share = stretch > 0 ? Math.min(1, Math.max(0, (line - sum(start)) / stretch)) : 0;
  const widths: Record<string, number> = {};
  let room = line;
  /** What the longest of all names would take beyond what most do. */
  let longest = 0;
  for (const { column, least, wanted, widest, [start]: from } of measured) {
    if (column.fill && column.kind === 'text') {
      room -= wanted;
      longest += widest - wanted;
      continue;
    }
    const more = column.kind === 'figure' ? comfort : wanted - from;
    const width = column.kind === 'code' ? least : roundDown(from + share * more);
    widths[column.key] = width;
    room -= width;
  }
  const widenFigures = (comfortOf: (figure: ColumnWidths) => number) => {
    for (const figure of figures) {
      const width = widths[figure.column.key] ?? figure.least;
      const more = Math.min(room, comfortOf(figure) - width);
      if (more <= 0) continue;
      widths[figure.column.key] = roundDown(width + more);
      room -= more;
    }
  };
  widenFigures(({ least }) => least + FIGURE_COMFORT);
  room -= longest;
  widenFigures(({ column }) => column.comfortEm ?? 0);
  return { orientation, fontSize, widths, lineWidth: roundDown(line), tearsWords: start === 'least' };
}

interface ColumnWidths {
  column: PrintColumn;
  least: number;
  /** Tears no word. */
  word: number;
  /** Most texts take no more than two lines. */
  twoLines: number;
  wanted: number;
  /** What the column would take to hold every value on one line. */
  widest: number;
}

export type TextWidth = (text: string, figure: boolean) => number;

interface ColumnTexts extends MeasuredColumn {
  /** How wide its longest word is. */
  title: number;
  widthOf: TextWidth;
  /** Around each text. */
  spacing: number;
}

function fixedColumn({ column, title, values, widthOf, spacing }: ColumnTexts): ColumnWidths {
  let widest = 0;
  for (const value of values) widest = Math.max(widest, widthOf(value, column.kind === 'figure'));
  const width = Math.ceil((Math.max(widest * 1.02, title) + spacing) * 100) / 100;
  return { column, least: width, word: width, twoLines: width, wanted: width, widest: width };
}

function textColumn({ column, title, values, widthOf, spacing }: ColumnTexts): ColumnWidths {
  const least = Math.max(column.minEm ?? LEAST_TEXT, title + spacing);
  const most = column.maxEm ?? Number.POSITIVE_INFINITY;
  const filled = values.filter(value => value !== '');
  const widths = Float64Array.from(filled, value => widthOf(value, false)).sort();
  const percentile = widths[Math.floor((column.fill ? 0.98 : 0.95) * (widths.length - 1))] ?? 0;
  let longestWord = 0;
  for (const value of filled) {
    for (const word of value.split(/\s+/)) longestWord = Math.max(longestWord, widthOf(word, false) * 1.02);
  }
  const word = Math.max(least, Math.min(most, LONGEST_WORD, longestWord + spacing));
  const wanted = Math.max(word, Math.min(most, percentile + spacing + TEXT_SLACK));
  return {
    column,
    least,
    word,
    twoLines: Math.max(word, TWO_LINES * wanted),
    wanted,
    widest: Math.max(wanted, Math.min(most, (widths.at(-1) ?? 0) + spacing)),
  };
}

/** Names go on in the next line before the type gets too small to read, with as much as possible on each. */
const PAPERS = [
  { orientation: 'portrait', sizes: READABLE_SIZES, holds: 'wanted' },
  { orientation: 'portrait', sizes: [LEAST_READABLE], holds: 'twoLines' },
  { orientation: 'landscape', sizes: READABLE_SIZES, holds: 'wanted' },
  { orientation: 'landscape', sizes: [LEAST_READABLE], holds: 'word' },
  { orientation: 'landscape', sizes: SMALL_SIZES, holds: 'word' },
  { orientation: 'landscape', sizes: [...READABLE_SIZES, ...SMALL_SIZES], holds: 'least' },
] as const;

function choosePaper(widths: Pick<ColumnWidths, 'least' | 'word' | 'twoLines' | 'wanted'>): PaperChoice {
  for (const { orientation, sizes, holds } of PAPERS) {
    const fontSize = sizes.find(size => widths[holds] <= lineWidth(orientation, size));
    if (fontSize) return { orientation, fontSize };
  }
  return { orientation: 'landscape', fontSize: 6 };
}

function lineWidth(orientation: PrintFit['orientation'], fontSize: number): number {
  return (PAPER_MM[orientation] - SIDE_MARGINS_MM) / (fontSize * POINT_MM);
}

export function pageHeight({ orientation, fontSize }: PaperChoice): number {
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
