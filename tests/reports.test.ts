import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { PAGE_ORIGIN } from '@zarvo/native-contract/page-origin';
import { openReadOnly } from '@zarvo/service/database';
import type { BrowserContext, Page } from 'playwright';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { makeSampleBooks } from '../engine/src/sample/sample-books';
import { launchEngine, type RunningEngine } from '../engine/testing/launch-engine';
import { accountOf, addressOf, type OpenedReport, REPORTS, signOf } from './all-reports';
import { launchPages } from './launch-pages';
import { pdfText } from './pdf-text';
import { type PrintedColumn, printedTotals, SAME_TOTALS } from './same-totals';

// Every report of the catalogue opens on the sample year and is marked, printed and exported. A report joins by a
// line of `all-reports.ts`, and a total that others print, too, by one of `same-totals.ts`; it needs a test of its own
// only for what it does on its own.

const areaOf = ({ at }: OpenedReport) => (at.startsWith('/reports/') ? at.split('/')[2] : 'lists');

/** At most so many reports of an area make a test: more would take too long on a busy computer. */
const MOST_IN_A_TEST = 10;
const TESTS = [...new Set(REPORTS.map(areaOf))].flatMap(area => {
  const reports = REPORTS.filter(report => areaOf(report) === area);
  return Array.from({ length: Math.ceil(reports.length / MOST_IN_A_TEST) }, (_, part) => ({
    name: part ? `${area}, part ${part + 1},` : area,
    reports: reports.slice(part * MOST_IN_A_TEST, (part + 1) * MOST_IN_A_TEST),
  }));
});

const AT_ONCE = 4;
const PATIENCE = { timeout: 30_000 };

let folder: string;
let addresses: Map<OpenedReport, string>;
let accounts: Map<OpenedReport, string>;
let engine: RunningEngine;
let context: BrowserContext;
let pages: Page[];
/** What was printed, by the report's address in the catalogue. */
const papers = new Map<string, string>();

beforeAll(async () => {
  folder = mkdtempSync(join(tmpdir(), 'zarvo-year-'));
  makeSampleBooks(join(folder, 'data.db'));
  const books = openReadOnly(join(folder, 'data.db'));
  addresses = new Map(REPORTS.map(report => [report, addressOf(report, books)]));
  accounts = new Map(REPORTS.map(report => [report, accountOf(report, books)]));
  books.close();
  engine = await launchEngine({ folder });
  context = await launchPages(engine);
  await context.addInitScript(keepPapers);
  // A tab that stays has the scripts ready for its next report.
  pages = await Promise.all(Array.from({ length: AT_ONCE }, () => context.newPage()));
});

afterAll(async () => {
  await context?.browser()?.close();
  await engine?.kill();
  rmSync(folder, { recursive: true, force: true });
});

test.each(TESTS)('each of the $name shows, marks, prints and exports the sample year', ({ reports }) =>
  tryReports(reports),
);

test('reports that tell the same figure of the year print the same total', async () => {
  const columns = Object.values(SAME_TOTALS).flat();
  const reports = new Map(columns.map(([end]) => [end, reportAt(end)]));
  await tryReports([...new Set(reports.values())].filter(({ at }) => !papers.has(at)));
  const totalOf = async ([end, column]: PrintedColumn) => {
    const html = papers.get(reports.get(end)?.at ?? '') ?? '';
    return [end, (await pages[0]?.evaluate(printedTotals, html))?.[column]] as const;
  };
  for (const [figure, columns] of Object.entries(SAME_TOTALS)) {
    const totals = await Promise.all(columns.map(totalOf));
    const [, first] = totals[0] ?? [];
    expect(first, figure).toBeGreaterThan(0);
    expect(totals, figure).toEqual(columns.map(([end]) => [end, first]));
  }
});

test('each page of a register with a tall heading names register, item and columns', async () => {
  const printed = await printedPages('/reports/stock-reports/appendix-b');
  expect(printed.length).toBeGreaterThan(2);
  for (const [place, text] of printed.entries()) {
    expect(text.match(/^Date of\nManufacture$/gm)).toHaveLength(1);
    // On the first page the whole heading covers the short one.
    expect(text.match(/^APPENDIX-B/gm)).toHaveLength(place ? 1 : 2);
    expect(text).toMatch(/^Particulars of the Insecticide/m);
  }
});

test('each page of the sale register names the day whose bills it goes on with, and the first one nothing twice', async () => {
  const [first, ...others] = await printedPages('/reports/stock-reports/sale-ara');
  expect(others.length).toBeGreaterThan(2);
  expect(first).not.toContain('(continued)');
  for (const text of others) expect(text).toMatch(/^Amount\n\d\d-\d\d-\d{4}/m);
  expect(others.join()).toContain('(continued)');
});

test('no print font of bills draws two letters as one: figures stand below each other', async () => {
  const { body } = await engine.call('GET', '/api/zarvo/print-settings');
  const paper = await context.newPage();
  for (const { id } of body.fonts) {
    const address = `${engine.origin}/api/zarvo/print-settings/preview/bill?font=${id}`;
    const bill = await fetch(address, { headers: { 'x-zarvo-runtime-secret': engine.secret } });
    await paper.setContent(await bill.text());
    const widths = await paper.evaluate(async () => {
      await document.fonts.ready;
      return ['ff fi fl ffi', 'xx xx xx xxx'].map(text => {
        const span = document.createElement('span');
        span.textContent = text;
        span.style.position = 'absolute';
        document.body.prepend(span);
        return span.getBoundingClientRect().width;
      });
    });
    expect(widths[0], id).toBe(widths[1]);
  }
  await paper.close();
});

/** What each page of a report's paper says. */
async function printedPages(at: string): Promise<string[]> {
  const [page] = pages;
  await page?.goto(PAGE_ORIGIN + at);
  // The lines are still to come: the paper waits for them.
  await page?.locator('[role$=grid]').waitFor();
  await page?.keyboard.press('F10');
  const made = () => page?.evaluate((): string[] => Reflect.get(window, 'made'));
  await expect.poll(made, PATIENCE).toHaveLength(1);
  const paper = await context.newPage();
  await paper.setContent((await made())?.[0] ?? '');
  const pdf = await paper.pdf({ preferCSSPageSize: true });
  await paper.close();
  const [, ...texts] = pdfText(pdf).split(/^\s*Page\s*$/m);
  return texts;
}

function reportAt(end: string): OpenedReport {
  const found = REPORTS.find(({ at }) => `${at}?`.includes(end.includes('?') ? `/${end}` : `/${end}?`));
  if (!found) throw new Error(`No report is at ${end}.`);
  return found;
}

async function tryReports(reports: readonly OpenedReport[]): Promise<void> {
  const left = [...reports];
  const work = async (page: Page) => {
    for (let report = left.shift(); report; report = left.shift()) {
      const opened = { ...report, at: addresses.get(report) ?? '' };
      papers.set(report.at, await tryReport(page, opened, accounts.get(report) ?? ''));
    }
  };
  // The next test gets its pages only once each of them is done, also after a failure.
  const ends = await Promise.allSettled(pages.map(work));
  for (const end of ends) if (end.status === 'rejected') throw end.reason;
}

/** Answers what was printed. */
async function tryReport(page: Page, report: OpenedReport, account: string): Promise<string> {
  const { at, paper, unmarked = false, isForm = false } = report;
  let complaints: string[] = [];
  page.removeAllListeners();
  // What the report before still says is none of this one's.
  page.once('framenavigated', () => {
    complaints = [];
  });
  page.on('pageerror', error => complaints.push(error.message));
  page.on('console', message => {
    if (message.type() === 'error') complaints.push(message.text());
  });
  await page.goto(PAGE_ORIGIN + at);
  const shown = page.locator(signOf(report));
  await shown.waitFor();
  if (!unmarked) {
    await expect
      .poll(() => shown.locator('[role=row]').count(), { ...PATIENCE, message: `${at} has lines` })
      .toBeGreaterThan(0);
    await page.keyboard.press('F8');
    await page.getByText(/^[\d,]+ marked — /).waitFor();
  }
  await printList(page);
  const made = () => page.evaluate((): string[] => Reflect.get(window, 'made'));
  await expect.poll(made, { ...PATIENCE, message: at }).toEqual([expect.stringContaining(paper)]);
  const [printed = ''] = await made();
  if (!isForm) {
    await page.keyboard.press('F12');
    const workbook = expect.stringMatching(/\.xlsx$/);
    await expect.poll(made, { ...PATIENCE, message: at }).toEqual([printed, workbook]);
    // Whoever keeps the ledgers of all customers finds them by their names.
    expect((await made())[1], at).toContain(account);
  }
  expect(complaints, at).toEqual([]);
  return printed;
}

/** Where F10 prints the documents themselves, the list has a button of its own. */
async function printList(page: Page): Promise<void> {
  const button = page.getByRole('button', { name: 'Print list' });
  if (await button.count()) await button.click();
  else await page.keyboard.press('F10');
}

/** Runs in the page, which is as new: what is printed and saved stays there. */
function keepPapers(): void {
  sessionStorage.clear();
  const made: string[] = [];
  const zarvo: object = Reflect.get(window, 'zarvo');
  Object.assign(zarvo, {
    printDocument: async ({ html }: { html: string }) => {
      made.push(html);
    },
    saveFile: async ({ name }: { name: string }) => {
      made.push(name);
    },
  });
  Object.assign(window, {
    made,
    print: () => made.push(document.querySelector('section[aria-label^=Printed]')?.outerHTML ?? ''),
  });
}
