import { PAGE_ORIGIN } from '@zarvo/native-contract/page-origin';
import { addDays } from '@zarvo/values/calendar-date';
import { formatDate } from '@zarvo/values/format';
import type { BrowserContext, Page } from 'playwright';
import { expect } from 'vitest';
import type { Random } from '../../engine/src/sample/random';
import type { Shop } from '../shop';
import { currentRow, Typist } from '../typing';
import type { Entry } from './entries';
import { bookedFigures, type MeantDocument, meantFigures } from './meant-books';

const PATIENCE = { timeout: 30_000 };
const FIRST_DAY = '2026-12-10';
const DAY_MS = 24 * 60 * 60 * 1000;

interface HeldEntry {
  entry: Entry;
  /** What is still to be typed. */
  rest: readonly string[];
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
  /** The next receipt or payment has no till yet. */
  #lacksTill = false;

  constructor(
    readonly shop: Shop,
    readonly context: BrowserContext,
    public page: Page,
    readonly random: Random,
    /** Notes what the clerk does, for whoever looks for the fault. */
    readonly note: (deed: string) => void,
  ) {}

  static async atWork(shop: Shop, context: BrowserContext, random: Random, note: (deed: string) => void) {
    await context.clock.install({ time: new Date(`${FIRST_DAY}T09:30:00`) });
    return new Clerk(shop, context, await openTab(context), random, note);
  }

  get typist(): Typist {
    return new Typist(this.page);
  }

  /** Types on without looking. A new line is Enter, and `{F9}` the key of that name. */
  async type(keys: string): Promise<void> {
    const delay = this.random.between(15, 60);
    for (const [key, name] of keys.matchAll(/\{([^}]+)\}|[\s\S]/g)) {
      if (name) await this.page.keyboard.press(name, { delay });
      else await this.page.keyboard.type(key, { delay });
    }
  }

  async openFromMenu(entry: string): Promise<void> {
    this.#lacksTill = true;
    this.#screen = entry;
    await this.type(`{Alt+Digit${entry.slice(0, 1)}}${entry.slice(1)}`);
  }

  /** As Alt+← does, which is a key of the window. */
  async goBack(): Promise<void> {
    await this.page.evaluate(() => history.back());
  }

  async begin({ menu, till }: Entry): Promise<void> {
    if (this.#screen !== menu) await this.openFromMenu(menu);
    if (till && this.#lacksTill) await this.type(`${till}\n`);
    this.#lacksTill = false;
  }

  /** Types the rest of an entry and saves it; the books then hold all that was meant. */
  async finish({ documents }: Entry, rest: readonly string[], date = this.workingDate): Promise<void> {
    for (const part of rest) await this.type(part);
    await this.type('{F3}');
    this.meant.push(...documents.map(document => ({ ...document, date })));
    // What is dated on a day to come is asked about once.
    if (date > this.workingDate) {
      await this.page.getByRole('alert').filter({ hasText: 'later than the working date' }).waitFor();
      await this.type('{F3}');
    }
    await expect.poll(() => bookedFigures(this.shop), PATIENCE).toEqual(meantFigures(this.meant));
  }

  /** The field where the clerk is, once it stays the same: the keys typed last may still be on their way. */
  async place(): Promise<string> {
    let field = '';
    const hasStayed = async () => {
      const before = field;
      field = await this.typist.focused();
      return field !== '' && field === before;
    };
    await expect.poll(hasStayed, { ...PATIENCE, interval: 300 }).toBe(true);
    return field;
  }

  async hold(entry: Entry, rest: readonly string[]): Promise<void> {
    const at = await this.place();
    this.held.push({ entry, rest, date: this.workingDate, at });
    await this.type('{F7}');
    await expect.poll(() => this.typist.focused(), PATIENCE).not.toBe(at);
    // The next entry has the till of the last one that was saved here, if there was any.
    this.#lacksTill = (await this.place()).endsWith('account');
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
    // The next entry of its kind begins there, with the same till.
    this.#screen = held.entry.menu;
    this.#lacksTill = false;
  }

  /** Goes down the list to the first row with the text. */
  async goToRow(text: string): Promise<void> {
    const enterList = async () => {
      await this.type('{Control+ArrowDown}');
      return currentRow(this.page);
    };
    await expect.poll(enterList, PATIENCE).not.toBe('');
    await this.type('{Home}');
    while (!(await currentRow(this.page)).includes(text)) {
      const before = await this.#cursor();
      await this.page.keyboard.press('ArrowDown');
      // The list may still be writing keys that came while it opened. Behind its last row this wait fails.
      await expect.poll(() => this.#cursor(), { ...PATIENCE, interval: 10 }).not.toBe(before);
    }
  }

  #cursor(): Promise<string | null | undefined> {
    return this.page.evaluate(() => document.activeElement?.getAttribute('aria-activedescendant'));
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
    const [screen, lacksTill] = [this.#screen, this.#lacksTill];
    this.page = await openTab(this.context);
    this.workingDate = this.today;
    this.#screen = '';
    await work();
    await this.page.close();
    await page.bringToFront();
    Object.assign(this, { page, workingDate });
    this.#screen = screen;
    this.#lacksTill = lacksTill;
  }
}

async function openTab(context: BrowserContext): Promise<Page> {
  const page = await context.newPage();
  await page.goto(`${PAGE_ORIGIN}/status`);
  await page.waitForLoadState('networkidle');
  return page;
}
