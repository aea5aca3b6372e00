import { type PrintFont, printFontStyle } from '../print-settings/print-fonts';
import { html, Markup } from './markup';
import { type Block, stack } from './text-grid';

export type PageSize = 'full' | 'half';

/** Lines that fit between the margins. */
const PAGE_LINES: Record<PageSize, number> = { full: 73, half: 36 };

/** What a document's pages are made of. */
export interface PrintedDocument {
  size: PageSize;
  /** The top of a page, which tells the number of pages where there are several. */
  heading(page: number, pages: number): Block;
  tables: readonly PrintedTable[];
  /** Stands together at the foot of the last page. */
  closing: Block;
}

export interface PrintedTable {
  /** Stands over the rows, again on each page. */
  titles: Block;
  rows: readonly Block[];
  /** Begins on a new page rather than being parted, if one page holds it. */
  whole?: boolean;
}

interface Page {
  size: PageSize;
  markup: Markup;
}

export function documentPages(document: PrintedDocument): Page[] {
  const shares = sharedTables(document);
  return shares.map((tables, index) => {
    const heading = document.heading(index + 1, shares.length);
    const isLast = index === shares.length - 1;
    return {
      size: document.size,
      markup: html`<article class="page ${document.size}">${heading.markup}${tables.flatMap(
        ({ titles, rows }) => [titles, ...rows].map(({ markup }) => markup),
      )}${isLast ? html`<footer>${document.closing.markup}</footer>` : ''}</article>`,
    };
  });
}

/** The part of a table that stands on one page. */
interface TablePart {
  titles: Block;
  rows: Block[];
  whole: boolean;
}

/** Whether a further page of its own, with this heading, would hold what closes the document. */
export function fitsPage(closing: Block, size: PageSize, heading: Block): boolean {
  return closing.lines <= PAGE_LINES[size] - heading.lines;
}

/** Fills page after page; what closes the document goes to the next one where it doesn't fit any more. */
function sharedTables({ size, heading, tables, closing }: PrintedDocument): TablePart[][] {
  const pages: TablePart[][] = [];
  let page: TablePart[] = [];
  let left = 0;
  const turn = () => {
    page = [];
    pages.push(page);
    // The number of pages isn't known yet; the line that tells it is counted in any case.
    left = roomOf(pages.length);
  };
  const roomOf = (number: number) => PAGE_LINES[size] - heading(number, Infinity).lines;

  turn();
  for (const { titles, rows, whole = false } of tables) {
    const lines = stack([titles, ...rows]).lines;
    if (whole && lines > left && lines <= roomOf(pages.length + 1)) turn();
    let part: TablePart | null = null;
    for (const row of rows) {
      if (row.lines + (part ? 0 : titles.lines) > left && page.length) {
        turn();
        part = null;
      }
      if (!part) {
        part = { titles, rows: [], whole };
        page.push(part);
        left -= titles.lines;
      }
      part.rows.push(row);
      left -= row.lines;
    }
  }
  if (closing.lines > left) {
    const along = takeLastRows(page, roomOf(pages.length + 1) - closing.lines);
    turn();
    page.push(...along);
  }
  return pages;
}

const MOST_ROWS_ALONG = 2;

/** Takes a page's last rows, but never all, for the one after it: totals don't stand alone there. */
function takeLastRows(page: readonly TablePart[], room: number): TablePart[] {
  const part = page.at(-1);
  if (!part || part.whole) return [];
  const first = Math.max(1, part.rows.length - MOST_ROWS_ALONG);
  const rows = part.rows.slice(first);
  if (!rows.length || stack([part.titles, ...rows]).lines > room) return [];
  part.rows.splice(first);
  return [{ ...part, rows }];
}

/** An A4 sheet, like an A5 one that lies across: by it a phone shows the whole width and nothing beside it. */
const SHEET_WIDTH_PX = 794;

/** Half pages stand two to an A4 sheet, unless all of them go on A5 sheets. */
export function printPage(
  title: string,
  pages: readonly Page[],
  paper: string | undefined,
  font: PrintFont,
): string {
  const isA5 = paper === 'a5' && pages.every(({ size }) => size === 'half');
  const sheets = isA5 ? pages.map(page => [page]) : pairedHalves(pages);
  const sheet = isA5 ? ['A5', 'landscape'] : ['A4', 'portrait'];
  return html`<!doctype html>
<html lang="en-IN" data-print-ready="true" data-paper="${sheet[0] ?? ''}" data-orientation="${sheet[1] ?? ''}">
<head>
<meta charset="utf-8">
<meta name="viewport" content="width=${SHEET_WIDTH_PX}">
<meta http-equiv="Content-Security-Policy" content="default-src 'none'; style-src 'unsafe-inline'; font-src data:">
<title>${title}</title>
<style>${new Markup(`@page{size:${sheet.join(' ')};margin:0}${printFontStyle(font)}${pageStyle(font)}`)}</style>
</head>
<body>${sheets.map(each => html`<section>${each.map(({ markup }) => markup)}</section>`)}</body>
</html>`.html;
}

function pairedHalves(pages: readonly Page[]): Page[][] {
  const sheets: Page[][] = [];
  for (const page of pages) {
    const last = sheets.at(-1);
    if (page.size === 'half' && last?.length === 1 && last[0]?.size === 'half') last.push(page);
    else sheets.push([page]);
  }
  return sheets;
}

const NARROW_ADVANCE = 0.5;

/**
 * The grid is that of a narrow font: a wider one is set smaller, so that every column still fits. Some fonts draw "ff"
 * as one letter, which would move the figures after it.
 */
function pageStyle({ family, advance }: PrintFont): string {
  const size = (8.6 * NARROW_ADVANCE) / advance;
  return `
*{box-sizing:border-box;margin:0}
body{font:${size.toFixed(3)}pt/3.8mm "${family}",monospace;font-variant-ligatures:none;color:#000;background:#fff;-webkit-print-color-adjust:exact;print-color-adjust:exact}
section{break-after:page;break-inside:avoid;width:210mm;margin:auto}
section:last-child{break-after:auto}
.page{display:flex;flex-direction:column;overflow:hidden}
.full{height:296.9mm;padding:8mm}
.half{height:147.9mm;padding:5mm 8mm}
.half+.half{border-top:.1mm dashed #999}
.page>footer{margin-top:auto}
.page div{white-space:pre;min-height:0}
.row{display:grid}
.figure{text-align:right}
.titles{font-weight:700;border-bottom:.25mm solid;height:4.5mm;margin-bottom:1.2mm}
.rule{height:1.9mm;background:linear-gradient(#000,#000) 0 .8mm/100% .25mm no-repeat}
.strong,.name,.net{font-weight:700}
.name{font-size:1.75em;line-height:7.6mm}
.net{font-size:1.4em;line-height:5.7mm}
.code svg{display:block;margin:auto}
`;
}
