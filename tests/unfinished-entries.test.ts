/*
 * Kills the page, the engine or its desktop process around the moment of a save, and checks that
 * the entry survives exactly once, as a draft or as a journal. MortalBooks keeps one folder and
 * one address while engines come and go behind them. setUpJournals starts the first engine and
 * returns what the page needs to know, which openBrowser then plants in a bundled test page. The
 * results are read from the database file, so they don't depend on what a page claims. Two more
 * tests cover one draft open in several places, and typing while stepping through the history.
 */
import { randomUUID } from 'node:crypto';
import { connect, createServer } from 'node:net';
import { join } from 'node:path';
import { setTimeout as pause } from 'node:timers/promises';
import { fileURLToPath } from 'node:url';
import { PAGE_ORIGIN } from '@zarvo/native-contract/page-origin';
import { openReadOnly, values } from '@zarvo/service/database';
import { build } from 'esbuild';
import { type BrowserContext, chromium, type Page } from 'playwright';
import { expect, onTestFinished, test } from 'vitest';
import { findBrowser } from '../desktop/src/platform/find-browser.mjs';
import { exitOf, type RunningEngine } from '../engine/testing/launch-engine';
import { newYear, startEngine } from '../engine/testing/test-engine';
import type { EntryPageSetup } from '../pages/testing/entry-page-setup';

/** More of them find rarer moments: `ZARVO_ROUNDS=200`. */
const ROUNDS = Number(process.env.ZARVO_ROUNDS ?? 3);
/** A save is over by then. */
const LONGEST_LIFE_MS = 120;
/**
 * The address of an entry that isn't kept yet. Once it is, `draft=` is added, so comparing with
 * this also shows that no draft is open.
 */
const ENTRY = `${PAGE_ORIGIN}/transactions/accounting/new`;
const PATIENCE = { timeout: 30_000, interval: 20 };

/** One year's books that pages reach at one address, however often their engine dies. */
class MortalBooks {
  /**
   * Chosen once and handed to each engine that is started, so a new one finds what the dead one
   * had written.
   */
  readonly folder = newYear();
  #engine: RunningEngine | null = null;

  get engine(): RunningEngine {
    if (!this.#engine) throw new Error('The engine has not been started');
    return this.#engine;
  }

  /**
   * Also used after a death. Replacing the engine is enough for the pages, since listen looks up
   * its port at each connection.
   */
  async start(): Promise<void> {
    this.#engine = await startEngine({ folder: this.folder, hasParent: true });
  }

  /** As when the desktop process is killed: the engine sees that it is alone, and ends. */
  async loseDesktop(): Promise<void> {
    // Asked for before the kill, so that the exit cannot be missed. Waiting for it keeps the next
    // engine from being started on the folder too early.
    const ended = exitOf(this.engine.process);
    this.engine.process.kill('SIGKILL');
    await ended;
  }

  /**
   * A relay between the pages and whichever engine is current. Pages keep one address, although a
   * restarted engine may listen on another port.
   */
  listen(): Promise<string> {
    const server = createServer(page => {
      // Read for each connection and not once, or pages would go on calling the port of a dead
      // engine.
      const engine = connect(Number(new URL(this.engine.origin).port), '127.0.0.1');
      page.pipe(engine).pipe(page);
      // Each end takes the other down with it. The handlers are needed in any case: a socket error
      // that nobody listens for would end the test process, and here refused connections are part
      // of the test.
      page.on('error', () => engine.destroy());
      engine.on('error', () => page.destroy());
    });
    onTestFinished(() => void server.close());
    return new Promise(resolve => {
      // Port 0 lets the system choose a free one, which is known only once the server listens.
      server.listen(0, '127.0.0.1', () => {
        const address = server.address();
        resolve(`http://127.0.0.1:${typeof address === 'object' && address ? address.port : 0}`);
      });
    });
  }

  /** What the books hold of an entry whose narration begins with the text. */
  async write(label: string): Promise<void> {
    // This adds a narration to the list of suggestions, which find doesn't look at, so it cannot
    // be mistaken for the entry itself.
    const headers = { 'x-zarvo-request-id': randomUUID() };
    const { status } = await this.engine.call(
      'POST',
      '/api/zarvo/reference-options',
      { kind: 'narration', label },
      headers,
    );
    expect(status).toBeLessThan(300);
  }

  /**
   * Both lists go by the beginning of the text. `postings` has one number for each journal, its
   * count of ledger lines: one save gives `[2]`, a second would give `[2, 2]`. The left join keeps
   * a journal without any lines visible, as 0.
   */
  find(text: string): { drafts: string[]; postings: number[] } {
    const database = openReadOnly(join(this.folder, 'data.db'));
    const all = (sql: string) => values(database, sql, `${text}%`);
    const drafts = all('SELECT party FROM entry_drafts WHERE party LIKE ?').map(String);
    const postings = all(`SELECT count(ledger.id) FROM journal_master
      LEFT JOIN ledger ON ledger.entry = journal_master.entry
      WHERE journal_master.narration LIKE ? GROUP BY journal_master.id`).map(Number);
    database.close();
    return { drafts, postings };
  }
}

async function openBrowser(setup: EntryPageSetup): Promise<BrowserContext> {
  // Bundled in memory, with the styles left out, so that the page needs neither a dev server nor
  // files on disk.
  const { outputFiles } = await build({
    entryPoints: [fileURLToPath(new URL('../pages/testing/entry-page.tsx', import.meta.url))],
    alias: { '~': fileURLToPath(new URL('../pages', import.meta.url)) },
    define: { 'import.meta.env': '{}' },
    loader: { '.css': 'empty', '.module.css': 'empty' },
    bundle: true,
    write: false,
    jsx: 'automatic',
  });
  const browser = await chromium.launch({
    executablePath: findBrowser() ?? '',
    args: ['--disable-features=LocalNetworkAccessChecks'],
  });
  onTestFinished(() => browser.close());
  const context = await browser.newContext();
  // Runs before the scripts of each page in this context, so the setup is there after a reload or
  // a second tab too.
  await context.addInitScript(given => Object.assign(globalThis, { entryPage: given }), setup);
  // Any address that isn't a script gets the same small document, and the script in it finds its
  // screen by the address. Calls to the relay have another origin and pass through.
  await context.route(`${PAGE_ORIGIN}/**`, route =>
    route.request().url().endsWith('.js')
      ? route.fulfill({ contentType: 'text/javascript', body: outputFiles[0]?.text ?? '' })
      : route.fulfill({ contentType: 'text/html', body: '<body><script src="/page.js"></script></body>' }),
  );
  return context;
}

/**
 * The engine has to run first, as everything here is asked of it. The address given to the page is
 * the relay's, and it is given once, together with the secret, so both have to hold for engines
 * that are started later.
 */
async function setUpJournals(books: MortalBooks): Promise<EntryPageSetup> {
  await books.start();
  const { engine } = books;
  const { categories } = (await engine.call('GET', '/api/zarvo/onboarding')).body.data;
  await engine.call('POST', '/api/zarvo/onboarding/books', { categories: categories.slice(0, 1) });
  const read = async (collection: string) =>
    (await engine.call('GET', `/api/collections/${collection}/records`)).body.items;
  const series = await read('document_series');
  const journals = series.find((row: { series: string }) => row.series === 'J-');
  const [debit, credit] = (await engine.call('GET', '/api/zarvo/accounts')).body;
  return {
    session: {
      apiBaseUrl: await books.listen(),
      headers: { 'X-Zarvo-Runtime-Secret': engine.secret },
      mode: 'managed_primary',
      storeId: 'store',
      ledgerId: 'year',
    },
    voucherBook: journals.accounting_transaction_type,
    series: journals.id,
    debit: debit.id,
    credit: credit.id,
  };
}

const narration = (page: Page) => page.getByLabel('Narration');

/** A crash: nothing that a page does on its way out happens. */
async function crash(page: Page): Promise<void> {
  // The listener comes before the command, so the crash cannot slip past. The command itself is
  // not awaited, because the page that should answer it is gone, and its failure is expected.
  const session = await page.context().newCDPSession(page);
  const crashed = page.waitForEvent('crash');
  session.send('Page.crash').catch(() => undefined);
  await crashed;
}

test('whatever dies in the middle of an entry and its save, it is there to go on with or saved once', async () => {
  const books = new MortalBooks();
  const context = await openBrowser(await setUpJournals(books));
  const deaths = {
    page: crash,
    engine: () => books.engine.kill(),
    desktop: () => books.loseDesktop(),
  };
  // The victims take turns, so three rounds kill each kind once.
  for (let round = 0; round < ROUNDS; round += 1) {
    // The colon keeps rounds apart: `Entry 1:` is not the beginning of `Entry 10: rent`.
    const name = `Entry ${round}:`;
    const victim = (['page', 'engine', 'desktop'] as const)[round % 3] ?? 'page';
    const first = await context.newPage();
    const second = await context.newPage();
    await first.goto(ENTRY);
    await first.getByLabel('Amount').fill('125.5');
    await narration(first).fill(`${name} rent`);
    // Nothing dies before a first draft is in the books, or the entry could rightly be missing
    // afterwards.
    await expect.poll(() => books.find(name).drafts, PATIENCE).toEqual([`${name} rent`]);

    await narration(first).pressSequentially(' of May');
    // Not awaited, because the page may die while the key is being pressed. The random pause then
    // puts the death before, during or after the save.
    const pressed = first.keyboard.press('F3').catch(() => undefined);
    await pause(Math.random() * LONGEST_LIFE_MS);
    await deaths[victim](first);
    await pressed;
    if (victim !== 'page') await books.start();
    // What the page had sent may still be on its way into the books: the next write waits for it.
    else await books.write(name);

    const { drafts, postings } = books.find(name);
    // One draft or one journal. A sum of 0 means the entry was lost, and 2 that it was saved while
    // its draft stayed behind.
    expect(drafts.length + postings.length, `${victim}: ${JSON.stringify({ drafts, postings })}`).toBe(1);
    if (victim !== 'page') {
      // The page that was there all the time only has to save once more.
      await first.keyboard.press('F3');
      // This holds even if the first F3 had reached the books: the page has to report a save, and
      // the check at the end of the round finds a single journal.
      await expect.poll(() => first.title(), PATIENCE).toMatch(/^Saved J-/);
    } else if (drafts.length) {
      // Another tab takes up the draft as a user would after a crash. If the save was through
      // before the crash, there is no draft and nothing is left to do.
      await second.goto(`${PAGE_ORIGIN}/transactions/drafts`);
      await second.getByRole('gridcell', { name }).waitFor();
      await second.getByRole('grid').focus();
      await second.keyboard.press('Enter');
      // The words `of May` are not required, since the page may have died before they were kept.
      await expect.poll(() => narration(second).inputValue(), PATIENCE).toContain(`${name} rent`);
      await second.keyboard.press('F3');
      await expect.poll(() => second.title(), PATIENCE).toMatch(/^Saved J-/);
    }
    expect(books.find(name)).toEqual({ drafts: [], postings: [2] });
    await Promise.all([first.close(), second.close()]);
  }
}, 600_000);

test('of two tabs with one entry, the second is sent to the first, and only one save is taken', async () => {
  const books = new MortalBooks();
  const setup = await setUpJournals(books);
  const context = await openBrowser(setup);
  const [first, second] = [await context.newPage(), await context.newPage()];
  await first.goto(ENTRY);
  await first.getByLabel('Amount').fill('10');
  await narration(first).fill('Shared');
  // The second tab needs the draft's id, which the address has only after the entry was kept for
  // the first time.
  await expect.poll(() => first.url(), PATIENCE).toContain('draft=');
  const address = first.url();
  await second.goto(address);
  await expect.poll(() => second.getByText('That draft is open in another tab').count(), PATIENCE).toBe(1);
  // The second tab must not show the text either, or both could be edited.
  expect(await narration(second).inputValue()).toBe('');

  // Another browser knows nothing of the tabs of this one.
  const elsewhere = await (await openBrowser(setup)).newPage();
  await elsewhere.goto(address);
  await expect.poll(() => narration(elsewhere).inputValue(), PATIENCE).toBe('Shared');
  // Both pages hold the same draft and save at once, so the books have to decide which one counts.
  await Promise.all([first.keyboard.press('F3'), elsewhere.keyboard.press('F3')]);
  const outcome = async (page: Page) =>
    (await page.title()).startsWith('Saved') ? 'saved' : await page.getByRole('status').last().textContent();
  // Either page may win. Sorting puts the message with its capital letter before `saved`, so both
  // outcomes give the same list.
  await expect
    .poll(async () => (await Promise.all([outcome(first), outcome(elsewhere)])).sort(), PATIENCE)
    .toEqual([expect.stringContaining('This entry was already saved'), 'saved']);
  expect(books.find('Shared')).toEqual({ drafts: [], postings: [2] });
});

test('whoever types and steps through the history at once finds both the other screen and the entry', async () => {
  const books = new MortalBooks();
  const page = await (await openBrowser(await setUpJournals(books))).newPage();
  await page.goto(ENTRY);
  await page.getByRole('link', { name: 'Drafts' }).click();
  await page.getByText('No drafts.').waitFor();
  // Going back leaves Drafts ahead in the history, which is what goForward needs right after the
  // typing.
  await page.goBack();
  await narration(page).fill('Passing by');
  // There is no wait for the draft here: the page is left at once, and the entry has to reach
  // Drafts all the same.
  await page.goForward();
  await page.getByRole('gridcell', { name: 'Passing by' }).waitFor();
  expect(page.url()).toBe(`${PAGE_ORIGIN}/transactions/drafts`);
  await page.goBack();
  // The exact address, without `draft=`: going back leads to a new entry and not into the one that
  // was kept.
  await expect.poll(() => page.url(), PATIENCE).toBe(ENTRY);
});
