import { CELL_SPACING, pageHeight, type TextWidth, textWidth } from './fit-columns';
import { nodeText } from './node-text';
import type { ReportLayout } from './report-layout';

const LINE_HEIGHT = 1.25;
/** The company's name, its address and the title, in lines of the report's own size. */
const NAME_LINES = 1.35 + 1 + 1.15;
/** Around the heading and the titles, with their rules. */
const SPACE = 1.2;
const BOLD = 1.03;

/** Browsers repeat the heading of a table on each page only if it takes no more than a quarter of it. */
export function isHeadingRepeated({ model, table, fit, font }: ReportLayout): boolean {
  const widthOf = textWidth(font);
  const { subtitles = [], lines = [], choices = [] } = model;
  const widths = table.columns.map(({ key }) => fit.widths[key]);
  const left = fit.lineWidth - widths.reduce<number>((sum, width = 0) => sum + width, 0);
  const leftForEach = left / widths.filter(width => width === undefined).length;
  const titleLines = table.columns.map(({ title }, place) =>
    lineCount(title, ((widths[place] ?? leftForEach) - CELL_SPACING) / BOLD, widthOf),
  );
  const texts = [...lines.map(({ label, value }) => nodeText([label, ' ', value])), choices.join(' · ')];
  const textLines = texts.reduce((sum, text) => sum + lineCount(text, fit.lineWidth, widthOf), 0);
  const height = LINE_HEIGHT * (NAME_LINES + subtitles.length + textLines + Math.max(...titleLines)) + SPACE;
  return height <= pageHeight(fit) / 4;
}

/** The lines of a text that goes on in the next one between its words. */
function lineCount(text: string, room: number, widthOf: TextWidth): number {
  let lines = 0;
  let filled = Number.POSITIVE_INFINITY;
  for (const word of text.split(/\s+/).filter(Boolean)) {
    const longer = filled + widthOf(` ${word}`, false);
    if (longer > room) lines += 1;
    filled = longer > room ? widthOf(word, false) : longer;
  }
  return lines;
}
