/*
 * Draws a bill as SVG from top to bottom and keeps a list of the words printed with their
 * positions. A running `y` goes through heading, table, sums, tax table and footer, and each part
 * moves it down for the next, so their order in the code is their order on the page. The layout
 * decides the columns, the ruling and where the sums stand. Height and SVG are put together last,
 * when the final `y` is known.
 */
import { type Layout, money } from './layouts';
import type { SupplierBill } from './supplier-bill';

const MARGIN = 30;
/** Of the letters' size; good enough to know where a name must go on in the next line. */
const LETTER_WIDTH = 0.56;

/**
 * `x` is the start, middle or end of the words, depending on `anchor`, and `y` is their baseline,
 * not their top.
 */
export interface PrintedText {
  x: number;
  y: number;
  words: string;
  anchor: 'start' | 'middle' | 'end';
  size: number;
}

export interface Drawing {
  svg: string;
  texts: PrintedText[];
  width: number;
  height: number;
}

/** A bill as its supplier prints it. */
export function drawBill(bill: SupplierBill, layout: Layout): Drawing {
  const { size, pageWidth, columns, ruled, font } = layout;
  const parts: string[] = [];
  const texts: PrintedText[] = [];
  const inner = pageWidth - 2 * MARGIN;
  const text = (
    x: number,
    y: number,
    words: string,
    anchor: PrintedText['anchor'] = 'start',
    scale = 1,
    weight = 'normal',
  ) => {
    // Empty words leave no trace in the drawing or the list, so callers may pass '' for a cell or
    // fact that isn't there.
    if (!words) return;
    // The list gets the words as they are read on the page, before escaping.
    texts.push({ x, y, words, anchor, size: size * scale });
    // The ampersand goes first: afterwards it would spoil the one in `&lt;`.
    const safe = words.replaceAll('&', '&amp;').replaceAll('<', '&lt;');
    parts.push(
      `<text x="${x}" y="${y}" font-size="${size * scale}" text-anchor="${anchor}" font-weight="${weight}" xml:space="preserve">${safe}</text>`,
    );
  };
  const rule = (x1: number, y1: number, x2: number, y2: number) => {
    parts.push(`<line x1="${x1}" y1="${y1}" x2="${x2}" y2="${y2}" stroke="#333" stroke-width="0.8"/>`);
  };

  let y = MARGIN + size * 1.5;
  const [right, line] = [pageWidth - MARGIN, size * 1.6];
  const { supplier, buyer } = bill;
  text(pageWidth / 2, y, 'TAX INVOICE', 'middle', 1.1, 'bold');
  y += line * 1.4;
  text(MARGIN, y, supplier.name, 'start', 1.5, 'bold');
  const heads = [
    `${supplier.address}, ${supplier.place} - ${supplier.pincode}`,
    `Phone: ${supplier.phone}`,
    `GSTIN: ${supplier.gstin}`,
  ];
  const [year, month, day] = bill.date.split('-');
  const isNarrow = pageWidth < 600;
  const facts = [`Invoice No: ${bill.number}`, `Date: ${day}/${month}/${year}`];
  for (const [index, words] of heads.entries()) {
    y += line;
    text(MARGIN, y, words);
    // There are three heads but two facts, so the third line has nothing at the right.
    if (!isNarrow) text(right, y, facts[index] ?? '', 'end');
  }
  for (const words of isNarrow ? facts : []) {
    y += line;
    text(MARGIN, y, words);
  }
  y += line * 1.5;
  text(MARGIN, y, `Bill to: ${buyer.name}`);
  y += line;
  text(MARGIN, y, `GSTIN: ${buyer.gstin}`);

  y += line;
  const top = y;
  // One more edge than columns: column `index` lies between `edges[index]` and the one after.
  // Widths are shares of `inner`, so they must add up to 1 for the last edge to meet the right
  // margin.
  const edges = [MARGIN];
  for (const { width } of columns) edges.push((edges.at(-1) ?? 0) + width * inner);
  const cell = (index: number, words: string, at: number, weight = 'normal') => {
    const [from = 0, to = 0] = [edges[index], edges[index + 1]];
    if (columns[index]?.isText) text(from + 4, at, words, 'start', 1, weight);
    else text(to - 4, at, words, 'end', 1, weight);
  };
  if (ruled) rule(MARGIN, y, right, y);
  y += line;
  columns.forEach(({ title }, index) => {
    cell(index, title, y, 'bold');
  });
  y += size * 0.6;
  rule(MARGIN, y, right, y);
  for (const [number, billed] of bill.lines.entries()) {
    // The lowest baseline in this row of the table; the next row has to begin below it.
    let deepest = y + size * 1.3;
    const cells = columns.map(column => {
      const words = column.print(billed, bill, number);
      // In characters: a share of 0.3 of 740 at size 10 gives (222 − 6) / 5.6, so 38.
      const room = Math.floor((column.width * inner - 6) / (size * LETTER_WIDTH));
      // Figures are never wrapped, as a broken number would read as two; they take a new line only
      // where the column prints one.
      return column.isText ? wrap(words, room) : words.split('\n');
    });
    const most = Math.max(...cells.map(rows => rows.length));
    cells.forEach((rows, index) => {
      // In lines, and may be a half: one line beside a cell of three starts 1 lower, beside a cell
      // of two 0.5 lower.
      const above = layout.isCentred ? (most - rows.length) / 2 : 0;
      rows.forEach((row, place) => {
        const at = y + size * 1.3 + (above + place) * size * 1.25;
        cell(index, row, at);
        deepest = Math.max(deepest, at);
      });
    });
    const under = layout.under?.(billed);
    if (under) {
      deepest += size * 1.25;
      text((edges[columns.findIndex(column => column.isText)] ?? MARGIN) + 4, deepest, under, 'start', 0.9);
    }
    // At size 10 with a spacing of 2, a row from 100 with one line ends at 120, as 113 + 5 is
    // less; with three lines it ends at 143.
    y = Math.max(y + layout.spacing * size, deepest + size * 0.5);
  }

  // Each layout below adds its own entries at the front or the end, so this must be built before
  // them. Freight and rounding of 0 are left out.
  const sums: [string, string][] = [
    ...(bill.freight ? [['Freight', money(bill.freight)] as [string, string]] : []),
    ...(bill.isIgst
      ? [['IGST', money(bill.tax)] as [string, string]]
      : ([
          ['CGST', money(bill.tax / 2)],
          ['SGST', money(bill.tax / 2)],
        ] as [string, string][])),
    ...(bill.roundOff ? [['Round Off', money(bill.roundOff)] as [string, string]] : []),
  ];
  if (layout.sums === 'in the column') {
    const labels = edges[columns.length - 2] ?? MARGIN;
    y += line * 0.5;
    if (layout.pageWidth < 600) sums.unshift(['Taxable Value', money(bill.taxable)]);
    for (const [label, amount] of sums) {
      y += line;
      text(labels - 10, y, label, 'end');
      text(right - 4, y, amount, 'end');
    }
    y += line * 0.5;
    rule(MARGIN, y, right, y);
    y += line;
    text(labels - 10, y, 'Total', 'end', 1, 'bold');
    text(right - 4, y, `₹ ${money(bill.net)}`, 'end', 1, 'bold');
  } else {
    // Sums that stand beside the table come here too: the table is first closed with a row of
    // totals, and the list follows further down.
    rule(MARGIN, y, right, y);
    y += line;
    cell(
      columns.findIndex(column => column.isText),
      'Total',
      y,
      'bold',
    );
    columns.forEach((column, index) => {
      if (column.sum) cell(index, column.sum(bill), y, 'bold');
    });
  }
  y += size * 0.6;
  rule(MARGIN, y, right, y);
  // Upright lines wait until here because only now is the foot of the table known.
  if (ruled) for (const edge of edges) rule(edge, top, edge, y);
  if (layout.sums === 'beside') {
    const gross = bill.lines.reduce((total, line) => total + line.gross, 0);
    if (layout.sumsUpDiscounts)
      sums.unshift(['Sub Total', money(gross)], ['Less Discount', money(gross - bill.taxable)]);
    else sums.unshift(['Taxable Value', money(bill.taxable)]);
    sums.push(['Grand Total', money(bill.net)]);
    for (const [label, amount] of sums) {
      y += line;
      text(right - 170, y, label);
      text(right - 4, y, amount, 'end');
    }
  }
  // The table gets a copy of `y`, so it has to return where it ended.
  if (layout.taxTable) y = drawTaxTable(bill, { text, rule, y: y + line, line, right });
  y += line * 2;
  text(MARGIN, y, 'Goods once sold will not be taken back. Subject to local jurisdiction.', 'start', 0.85);
  text(right, y + line * 2, `For ${supplier.name}`, 'end');
  const height = y + line * 3 + MARGIN;
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" width="${pageWidth}" height="${Math.ceil(height)}" font-family="${font}"><rect width="100%" height="100%" fill="white"/>${parts.join('')}</svg>`;
  return { svg, texts, width: pageWidth, height: Math.ceil(height) };
}

interface Pen {
  text(
    x: number,
    y: number,
    words: string,
    anchor?: PrintedText['anchor'],
    scale?: number,
    weight?: string,
  ): void;
  rule(x1: number, y1: number, x2: number, y2: number): void;
  y: number;
  line: number;
  right: number;
}

function drawTaxTable(bill: SupplierBill, { text, rule, y, line, right }: Pen): number {
  // Right ends of the four columns of figures: with `right` at 570 the first is 30 + 540 × 0.45 −
  // 4, so 269.
  const places = [0.45, 0.6, 0.8, 1].map(part => MARGIN + (right - MARGIN) * part - 4);
  const row = (at: number, words: string[], weight = 'normal') => {
    text(MARGIN + 4, at, words[0] ?? '', 'start', 1, weight);
    places.forEach((place, index) => {
      text(place, at, words[index + 1] ?? '', 'end', 1, weight);
    });
  };
  rule(MARGIN, y, right, y);
  let at = y + line;
  row(at, ['HSN/SAC', 'Taxable Value', 'Rate', 'Tax Amount', 'Total Tax'], 'bold');
  // One row for each pair of code and rate, in the order they first appear: the same code at two
  // rates takes two rows.
  const kinds = new Set(bill.lines.map(({ hsn, gstRate }) => `${hsn} ${gstRate}`));
  for (const kind of kinds) {
    const lines = bill.lines.filter(({ hsn, gstRate }) => `${hsn} ${gstRate}` === kind);
    const [first] = lines;
    if (!first) continue;
    at += line;
    const tax = money(lines.reduce((total, { tax }) => total + tax, 0));
    const value = money(lines.reduce((total, { taxable }) => total + taxable, 0));
    row(at, [first.hsn, value, `${first.gstRate}%`, tax, tax]);
  }
  at += line;
  row(at, ['Total', money(bill.taxable), '', money(bill.tax), money(bill.tax)], 'bold');
  return at;
}

/**
 * The strict comparison leaves a place for the space: with a room of 10, words of 5 and 4 letters
 * fit as exactly 10, while 5 and 5 don't. A word longer than the room keeps a row of its own,
 * uncut. Empty words still give one empty row.
 */
function wrap(words: string, room: number): string[] {
  const rows: string[] = [];
  for (const word of words.split(' ')) {
    const last = rows.at(-1);
    if (last !== undefined && last.length + word.length < room) rows[rows.length - 1] = `${last} ${word}`;
    else rows.push(word);
  }
  return rows;
}
