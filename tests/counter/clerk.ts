import { PAGE_ORIGIN } from '@zarvo/native-contract/page-origin';
import { addDays } from '@zarvo/values/calendar-date';
import { formatDate } from '@zarvo/values/format';
import type { BrowserContext, Page } from 'playwright';
import { expect } from 'vitest';
import { Random } from '../../engine/src/sample/random';
import { formatBalance } from '../../pages/kit/figures/formats';
import type { Shop } from '../shop';
import { currentRow, openFromMenu, Typist } from '../typing';
import type { Entry, Part } from './entries';
import { bookedFigures, type MeantDocument, meantCash, meantFigures, type Till } from './meant-books';

/** Far more than any step takes: the trial also runs on a computer that is busy with others. */
export const PATIENCE = { timeout: 120_000 };
const FIRST_DAY = '2026-12-10';
const DAY_MS = 24 * 60 * 60 * 1000;

interface HeldEntry {
  entry: Entry;
  /** What is still to be typed. */
  rest: readonly Part[];
  date: string;
  /** The field where it was left. */
  at: string;
}

/** Somebody at a shop's counter, with a keyboard alone, who remembers what he means to have in the books. */
export class Clerk {
  readonly meant: MeantDocument[] = [];
  readonly held: HeldEntry[] = [];
  /** The day on which new entries are dated. */
  workingDate = FIRST_DAY;
  /** The day by the computer's clock. */
  today = FIRST_DAY;
  #screen = '';
  /** The next receipt or payment has the till of the last one. */
  #carriesTill = false;
  /** The next receipt has the date that was typed for the last one. */
  #carriesDate = false;
  /** Not among the clerk's choices, which a seed repeats: how often he presses a key may depend on the computer. */
  readonly #pace = new Random(1);
  /** The tab in which the Cash Book stays open from day to day. */
  #cashBook: Page | undefined;

  constructor(
    readonly shop: Shop,
    readonly context: BrowserContext,
    public page: Page,
    readonly random: Random,
    /** Notes what the clerk does, for whoever looks for the fault. */
    readonly note: (deed: string) => void,
  ) {}

  static async atWork(shop: Shop, context: BrowserContext, random: Random, note: (deed: string) => void) {
    context.setDefaultTimeout(PATIENCE.timeout);
    await context.clock.install({ time: new Date(`${FIRST_DAY}T09:30:00`) });
    return new Clerk(shop, context, await openTab(context), random, note);
  }

  get typist(): Typist {
    return new Typist(this.page);
  }

  /** Types on without looking. A new line is Enter, and `{F9}` the key of that name. */
  async type(keys: string): Promise<void> {
    const delay = this.#pace.between(15, 60);
    for (const [key, name] of keys.matchAll(/\{([^}]+)\}|[\s\S]/g)) {
      if (name) await this.page.keyboard.press(name, { delay });
      else await this.page.keyboard.type(key, { delay });
    }
  }

  async openFromMenu(entry: string): Promise<void> {
    // On the screen itself the next entry keeps the till.
    if (this.#screen !== entry) this.#carriesTill = false;
    this.#screen = entry;
    this.#carriesDate = false;
    await this.type(`{Alt+Digit${entry.slice(0, 1)}}${entry.slice(1)}`);
  }

  /** As Alt+← does, which is a key of the window. */
  async goBack(): Promise<void> {
    await this.page.evaluate(() => history.back());
  }

  async begin({ menu, till }: Entry): Promise<void> {
    if (this.#screen !== menu || this.#carriesDate) await this.openFromMenu(menu);
    if (till && !this.#carriesTill) await this.type(`${till}\n`);
  }

  /** Types the rest of an entry and saves it; the books then hold all that was meant. */
  async finish({ documents }: Entry, rest: readonly Part[], date = this.workingDate): Promise<void> {
    for (const { keys } of rest) await this.type(keys);
    await this.type('{F3}');
    this.meant.push(...documents.map(document => ({ ...document, date })));
    // What is dated on a day to come is asked about once.
    if (date > this.workingDate) {
      await this.page.getByRole('alert').filter({ hasText: 'later than the working date' }).waitFor();
      // The page takes no answer within 0.4 s: nobody has read the question by then.
      await this.page.waitForTimeout(500);
      await this.type('{F3}');
    }
    await expect.poll(() => bookedFigures(this.shop), PATIENCE).toEqual(meantFigures(this.meant));
    this.#carriesTill = true;
  }

  /** Types receipts of the day before. Their date is typed once, and holds until others are begun from the menu. */
  async finishPile(sheets: readonly Entry[]): Promise<void> {
    const date = addDays(this.workingDate, -1);
    for (const sheet of sheets) {
      if (!this.#carriesDate) {
        await this.begin(sheet);
        // The screen may have opened with the focus on that row, and have gone on to the till from there.
        const till = this.page.getByLabel('Receive into account', { exact: true });
        await expect.poll(() => till.inputValue(), PATIENCE).not.toBe('');
        await this.typist.arrivesAt('Received from, row 1');
        await this.typist.backTo('Date');
        await this.type(formatDate(date));
        await this.typist.enterTo('Received from, row 1');
        this.#carriesDate = true;
      }
      await this.finish(sheet, sheet.parts, date);
    }
  }

  /** Waits until all keys of a part are written: they may still be on their way to their fields. */
  async typed({ keys, leadsTo }: Part): Promise<void> {
    await this.typist.arrivesAt(leadsTo);
    const text = keys.slice(keys.lastIndexOf('\n') + 1);
    const field = this.page.locator(':focus');
    if (text) await expect.poll(() => field.inputValue(), PATIENCE).toBe(text);
  }

  async hold(entry: Entry, rest: readonly Part[], at: string): Promise<void> {
    this.held.push({ entry, rest, date: this.workingDate, at });
    await this.type('{F7}');
    // The next entry has begun.
    await expect.poll(() => this.typist.focused(), PATIENCE).toSatisfy(field => field !== '' && field !== at);
  }

  /** Goes on with an entry out of Drafts, which keeps the day on which it was begun. */
  async finishHeld(): Promise<void> {
    const held = this.held.pop();
    if (!held) return;
    this.note(`${this.workingDate} ${held.entry.name} of ${held.date}, from Drafts`);
    await this.openFromMenu('1z');
    await this.goToRow('New ');
    await this.type('\n');
    await this.typist.arrivesAt(held.at);
    await this.finish(held.entry, held.rest, held.date);
    // The next entry of its kind begins there.
    this.#screen = held.entry.menu;
  }

  /** Goes down the list to the first row with the texts. */
  async goToRow(...texts: readonly string[]): Promise<void> {
    const enterList = async () => {
      await this.type('{Control+ArrowDown}');
      return currentRow(this.page);
    };
    await expect.poll(enterList, PATIENCE).not.toBe('');
    await this.type('{Home}');
    const isThere = async () => {
      const row = await currentRow(this.page);
      return texts.every(text => row.includes(text));
    };
    while (!(await isThere())) {
      const before = await this.#cursor();
      await this.page.keyboard.press('ArrowDown');
      // The list may still be writing keys that came while it opened. Behind its last row this wait fails.
      await expect.poll(() => this.#cursor(), { ...PATIENCE, interval: 10 }).not.toBe(before);
    }
  }

  #cursor(): Promise<string | null | undefined> {
    return this.page.evaluate(() => document.activeElement?.getAttribute('aria-activedescendant'));
  }

  /** Compares the drawer with the closing that the Cash Book shows for it. */
  async countDrawer(till: Till): Promise<void> {
    this.#cashBook ??= await openCashBook(this.context);
    const book = this.#cashBook;
    await book.bringToFront();
    const closing = async () => {
      // The accounts stand there by their names. A screen that has only just opened may take the focus elsewhere.
      await book.getByLabel('Cash A/c').press(till === 'Cash' ? 'Home' : 'End');
      return book.getByText(/^Closing [\d.,]+ [DC]r$/).innerText();
    };
    await expect.poll(closing, PATIENCE).toBe(`Closing ${formatBalance(meantCash(this.meant, till))}`);
    await this.page.bringToFront();
  }

  async passNight(): Promise<void> {
    await this.context.clock.fastForward(DAY_MS);
    this.today = addDays(this.today, 1);
    this.workingDate = this.today;
  }

  async setWorkingDate(date: string): Promise<void> {
    await this.type('{Alt+Shift+KeyD}');
    await this.typist.arrivesAt('Working date');
    await this.type(`${formatDate(date)}\n\n`);
    this.workingDate = date;
  }

  /** Does something in another tab, which has a working date of its own. */
  async inAnotherTab(work: () => Promise<void>): Promise<void> {
    const { page, workingDate } = this;
    const [screen, carriesTill] = [this.#screen, this.#carriesTill];
    this.page = await openTab(this.context);
    this.workingDate = this.today;
    this.#screen = '';
    await work();
    await this.page.close();
    await page.bringToFront();
    Object.assign(this, { page, workingDate });
    this.#screen = screen;
    this.#carriesTill = carriesTill;
  }
}

async function openCashBook(context: BrowserContext): Promise<Page> {
  const page = await openTab(context);
  await openFromMenu({ screen: page, tab: page }, '4b');
  return page;
}

async function openTab(context: BrowserContext): Promise<Page> {
  const page = await context.newPage();
  await page.goto(`${PAGE_ORIGIN}/status`);
  // Whoever types before the page is there types into nothing.
  await expect.poll(() => new Typist(page).focused(), PATIENCE).not.toBe('');
  return page;
}
