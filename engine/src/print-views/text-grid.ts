import { html, type Markup } from './markup';

// Documents are laid out on a grid of characters of one width, so that it is known here, without a browser, which
// lines a text breaks into and what fits on a page.

/** Characters that a page is wide. */
export const PAGE_WIDTH = 127;

/** Part of a page with its height in lines. */
export interface Block {
  lines: number;
  markup: Markup;
}

export interface GridColumn {
  title: string;
  numeric?: boolean;
  /** Takes the width that the others leave. */
  fill?: boolean;
  /** Breaks its lines where the filling column would have no room otherwise. */
  yields?: boolean;
}

/** Joins words that stay on one line, such as a label and its number. */
export const BOUND = '\u00a0';

const TAMIL_LETTERS = /[\u0b80-\u0bff]/g;
/** Letters of other scripts come from fonts of the computer. All but these take no more room than ours. */
const TAMIL_WIDTH = 1.4;

/** How many characters of the grid a text is wide. */
function gridWidth(text: string): number {
  return Math.ceil(text.length + (text.match(TAMIL_LETTERS)?.length ?? 0) * (TAMIL_WIDTH - 1));
}

/** Breaks a text between words, and a word only where it has no line of its own to fit on. */
export function wrapText(text: string, width: number): string[] {
  const lines: string[] = [''];
  const words = text
    .split(/[^\S\u00a0]+/)
    .flatMap(word => (gridWidth(word) > width ? word.split(BOUND) : [word]));
  for (const word of words.filter(Boolean)) {
    const last = lines.at(-1) ?? '';
    const joined = last ? `${last} ${word}` : word;
    if (gridWidth(joined) <= width) {
      lines[lines.length - 1] = joined;
      continue;
    }
    if (!last) lines.pop();
    const step = Math.max(1, Math.floor((width * word.length) / gridWidth(word)));
    for (let start = 0; start < word.length; start += step) lines.push(word.slice(start, start + step));
  }
  return lines.map(line => line.replaceAll(BOUND, ' '));
}

export function textBlock(text: string, width = PAGE_WIDTH, name = ''): Block {
  return linesBlock(text ? wrapText(text, width) : [], name);
}

export function linesBlock(lines: readonly string[], name = ''): Block {
  const markup = html`<div class="${name}">${lines.map(line => html`<div>${line || '\u00a0'}</div>`)}</div>`;
  return { lines: lines.length, markup };
}

/** A line across the page. */
export const RULE: Block = { lines: 0.5, markup: html`<div class="rule"></div>` };

/** One below the other. */
export function stack(blocks: readonly Block[]): Block {
  const lines = blocks.reduce((sum, block) => sum + block.lines, 0);
  return { lines, markup: html`<div>${blocks.map(({ markup }) => markup)}</div>` };
}

/** One beside the other, each with its width in characters. */
export function beside(parts: readonly { width: number; block: Block }[], name = '', gap = 1): Block {
  const columns = parts.map(({ width }) => `${width}ch`).join(' ');
  return {
    lines: Math.max(...parts.map(({ block }) => block.lines)),
    markup: html`<div class="row ${name}" style="grid-template-columns:${columns};column-gap:${gap}ch">${parts.map(
      ({ block }) => block.markup,
    )}</div>`,
  };
}

/** What is known of these, each beside its label. */
export function factsBlock(
  facts: Readonly<Record<string, string>>,
  labelWidth: number,
  width = PAGE_WIDTH,
  name = '',
): Block {
  const valueWidth = width - labelWidth - 1;
  const rows = Object.entries(facts).filter(([, value]) => value);
  return stack(
    rows.map(([label, value]) =>
      beside([
        { width: labelWidth, block: linesBlock([label]) },
        { width: valueWidth, block: textBlock(value, valueWidth, name) },
      ]),
    ),
  );
}

export interface TextTable {
  head: Block;
  rows: Block[];
}

/** Characters that the filling column keeps, and those from which on the columns stand further apart. */
const LEAST_FILL = 20;
const ROOMY_FILL = 28;
/** What a column that yields keeps. */
const LEAST_YIELDING = 8;

/**
 * What all print fonts have letters for: others, such as "½", come from a font of the computer, and have widths of
 * their own.
 */
const IN_GRID = /^[\x20-\]_a-~¡-§©-¬®°±µ-·º»¿-ÿ]*$/;

interface Cell {
  width: number;
  lines: readonly string[];
  numeric: boolean | undefined;
}

/** Cells beside each other as one text, since the browser takes long to measure thousands of them. */
function wholeLines(cells: readonly Cell[], gap: number, name: string): Block {
  const count = Math.max(...cells.map(({ lines }) => lines.length));
  const lines = Array.from({ length: count }, (_, line) =>
    cells
      .map(({ width, lines: own, numeric }) => {
        const text = own[line] ?? '';
        return numeric ? text.padStart(width) : text.padEnd(width);
      })
      .join(' '.repeat(gap))
      .trimEnd(),
  );
  return { lines: count, markup: html`<div class="${name}">${lines.join('\n')}</div>` };
}

/** A table whose columns are as wide as their longest text; the one that fills the rest breaks its lines. */
export function textTable(
  columns: readonly GridColumn[],
  rows: readonly (readonly string[])[],
  width = PAGE_WIDTH,
): TextTable {
  const widths = columns.map(({ title, fill }, index) =>
    fill ? 0 : Math.max(title.length, ...rows.map(row => gridWidth(row[index] ?? ''))),
  );
  const left = (gap: number) =>
    width - widths.reduce((sum, each) => sum + each, 0) - gap * (columns.length - 1);
  const gap = left(2) >= ROOMY_FILL ? 2 : 1;
  for (const [index, { title, yields }] of columns.entries()) {
    const own = widths[index] ?? 0;
    const least = Math.min(own, Math.max(title.length, LEAST_YIELDING));
    if (yields) widths[index] = Math.max(least, own - Math.max(0, LEAST_FILL - left(gap)));
  }
  const rest = Math.max(left(gap), LEAST_YIELDING);
  const full = widths.map((each, index) => (columns[index]?.fill ? rest : each));

  const block = (cells: readonly string[], name: string): Block => {
    const parts = cells.map((cell, index) => {
      return {
        width: full[index] ?? 0,
        lines: wrapText(cell, full[index] ?? 0),
        numeric: columns[index]?.numeric,
      };
    });
    if (cells.every(cell => IN_GRID.test(cell))) return wholeLines(parts, gap, name);
    const blocks = parts.map(({ width: own, lines, numeric }) => {
      return { width: own, block: linesBlock(lines, numeric ? 'figure' : '') };
    });
    return beside(blocks, name, gap);
  };
  const titles = block(
    columns.map(({ title }) => title),
    'titles',
  );
  return {
    head: { ...titles, lines: titles.lines + 0.5 },
    rows: rows.map(row => block(row, '')),
  };
}
