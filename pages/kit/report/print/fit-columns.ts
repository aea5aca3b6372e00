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
  /** Of groups and totals: they run on over the texts after this column, up to the next figure. */
  labels?: readonly string[];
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
/** Of the width that a name would like: so much holds it on two lines. */
const TWO_LINES = 0.5;
/** No sheet is turned for a word longer than this. */
const LONGEST_WORD = 16;

export function fitPrintColumns(columns: readonly MeasuredColumn[], font?: PrintFont): PrintFit {
  const widthOf = textWidth(font);
  const titleScale = font ? 1.03 : 1.06;
  const measured: ColumnWidths[] = [];
  // The last first: a label takes what the columns after it have.
  for (const [place, { column, values, labels = [] }] of [...columns.entries()].reverse()) {
    const title = Math.max(...column.title.split(/\s+/).map(word => widthOf(word, false))) * titleScale;
    const followsFigure = column.kind !== 'figure' && columns[place - 1]?.column.kind === 'figure';
    const spacing = CELL_SPACING + (followsFigure ? AFTER_FIGURE : 0);
    const texts = { column, title, values, labels, roomForLabels: roomForLabels(measured), widthOf, spacing };
    measured.unshift(column.kind === 'text' ? textColumn(texts) : fixedColumn(texts));
  }
  const sum = (part: 'least' | 'word' | 'twoLines' | 'oftenOne' | 'oneLine' | 'wanted' | 'widest') =>
    measured.reduce((total, column) => total + column[part], 0);
  const { orientation, fontSize } = choosePaper({
    least: sum('least'),
    word: sum('word'),
    oftenOne: sum('oftenOne'),
    oneLine: sum('oneLine'),
    twoLines: sum('twoLines'),
    wanted: sum('wanted'),
  });
  const line = lineWidth(orientation, fontSize);

  // While there is room, most names take two lines at most, or at least no word is torn.
  const start = (['oftenOne', 'twoLines', 'word'] as const).find(part => sum(part) <= line) ?? 'least';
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
  // No name goes on in the next line while there is room beside it; the few longest come last.
  const widenTexts = (part: 'oneLine' | 'whole') => {
    for (const { column, [part]: wish } of measured) {
      const width = widths[column.key];
      const more = column.kind === 'text' && width !== undefined ? Math.min(room, wish - width) : 0;
      if (width === undefined || more <= 0) continue;
      widths[column.key] = roundDown(width + more);
      room -= more;
    }
  };
  widenTexts('oneLine');
  room -= longest;
  widenTexts('whole');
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
  /** A third of the rows take one line, and most of the others no more than two. */
  oftenOne: number;
  /** Nearly all texts take one line, also where that is wider than the column asks for at most. */
  oneLine: number;
  wanted: number;
  /** What the column would take to hold every value on one line, up to the most that it asks for. */
  widest: number;
  /** The same without that bound. */
  whole: number;
}

export type TextWidth = (text: string, figure: boolean) => number;

/** In the texts after a column, which say nothing of a group or a total. */
function roomForLabels(after: readonly ColumnWidths[]): number {
  const figure = after.findIndex(({ column }) => column.kind === 'figure');
  return after.slice(0, figure < 0 ? after.length : figure).reduce((sum, { wanted }) => sum + wanted, 0);
}

interface ColumnTexts extends Required<MeasuredColumn> {
  roomForLabels: number;
  /** How wide its longest word is. */
  title: number;
  widthOf: TextWidth;
  /** Around each text. */
  spacing: number;
}

function fixedColumn(texts: ColumnTexts): ColumnWidths {
  const { column, title, values, labels, roomForLabels, widthOf, spacing } = texts;
  let widest = 0;
  for (const value of values) widest = Math.max(widest, widthOf(value, column.kind === 'figure'));
  for (const label of labels) widest = Math.max(widest, widthOf(label, false) - roomForLabels);
  const width = Math.ceil((Math.max(widest * 1.02, title) + spacing) * 100) / 100;
  return {
    column,
    least: width,
    word: width,
    twoLines: width,
    oftenOne: width,
    oneLine: width,
    wanted: width,
    widest: width,
    whole: width,
  };
}

function textColumn(measured: ColumnTexts): ColumnWidths {
  const { column, title, values, labels, roomForLabels, widthOf, spacing } = measured;
  const least = Math.max(column.minEm ?? LEAST_TEXT, title + spacing);
  const most = column.maxEm ?? Number.POSITIVE_INFINITY;
  const rows = roomForLabels ? values : [...values, ...labels];
  const texts = rows.filter(value => value !== '');
  const widths = Float64Array.from(texts, value => widthOf(value, false)).sort();
  const overhangs = Float64Array.from(roomForLabels ? labels : [], label =>
    Math.max(0, widthOf(label, false) - roomForLabels),
  ).sort();
  const wideAsMost = (sorted: Float64Array) =>
    sorted[Math.floor((column.fill ? 0.98 : 0.95) * (sorted.length - 1))] ?? 0;
  const percentile = Math.max(wideAsMost(widths), wideAsMost(overhangs));
  let longestWord = 0;
  for (const value of texts) {
    for (const word of value.split(/\s+/)) longestWord = Math.max(longestWord, widthOf(word, false) * 1.02);
  }
  const word = Math.max(least, Math.min(most, LONGEST_WORD, longestWord + spacing));
  const third = widths[Math.floor(rows.length / 3) - (rows.length - widths.length)] ?? 0;
  const wanted = Math.max(word, Math.min(most, percentile + spacing + TEXT_SLACK));
  const whole = Math.max(widths.at(-1) ?? 0, overhangs.at(-1) ?? 0) + spacing + TEXT_SLACK;
  return {
    column,
    least,
    word,
    twoLines: Math.max(word, TWO_LINES * wanted),
    oftenOne: Math.min(wanted, Math.max(word, TWO_LINES * wanted, third + spacing + TEXT_SLACK)),
    oneLine: Math.max(wanted, percentile + spacing + TEXT_SLACK),
    wanted,
    widest: Math.max(wanted, Math.min(most, whole)),
    whole,
  };
}

/**
 * Names go on in the next line before the type gets too small to read, with as much as possible on each. Where most of
 * them would, the sheet is turned if it holds them on one line each.
 */
const PAPERS = [
  { orientation: 'portrait', sizes: READABLE_SIZES, holds: 'wanted' },
  { orientation: 'portrait', sizes: [LEAST_READABLE], holds: 'oftenOne' },
  { orientation: 'landscape', sizes: READABLE_SIZES, holds: 'oneLine' },
  { orientation: 'portrait', sizes: [LEAST_READABLE], holds: 'twoLines' },
  { orientation: 'landscape', sizes: READABLE_SIZES, holds: 'wanted' },
  { orientation: 'landscape', sizes: [LEAST_READABLE], holds: 'word' },
  { orientation: 'landscape', sizes: SMALL_SIZES, holds: 'word' },
  { orientation: 'landscape', sizes: [...READABLE_SIZES, ...SMALL_SIZES], holds: 'least' },
] as const;

function choosePaper(
  widths: Pick<ColumnWidths, 'least' | 'word' | 'twoLines' | 'oftenOne' | 'oneLine' | 'wanted'>,
): PaperChoice {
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
