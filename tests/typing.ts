import type { Keyboard, Locator, Page } from 'playwright';
import { expect } from 'vitest';
import type { Zarvo } from '../desktop/testing/start-zarvo';

const PATIENCE = { timeout: 120_000, interval: 10 };
const MOST_STEPS = 50;

type Texts = readonly (readonly [field: string, text: string])[];

/** A user without a mouse: types where the focus is, and only once it is where it should be. */
export class Typist {
  readonly keyboard: Keyboard;
  readonly #view: Pick<Page, 'evaluate'>;

  constructor(page: Page, view: Pick<Page, 'evaluate'> = page) {
    this.keyboard = page.keyboard;
    this.#view = view;
  }

  /** Makes a user of the tab that is shown now. */
  static async at(zarvo: Zarvo): Promise<Typist> {
    return new Typist(zarvo.screen, await zarvo.page('tab'));
  }

  /** The focused field's name: its label, or in the head of a bill its id. */
  focused(): Promise<string> {
    return this.#view.evaluate(() => {
      const element = document.activeElement;
      if (!element || element === document.body) return '';
      if (/^bill-(?!item)/.test(element.id)) return element.id;
      const [label] = 'labels' in element && element.labels instanceof NodeList ? element.labels : [];
      return element.ariaLabel ?? (label ?? element).textContent?.trim() ?? '';
    });
  }

  arrivesAt(field: string): Promise<void> {
    return expect.poll(() => this.focused(), PATIENCE).toBe(field);
  }

  async press(...keys: string[]): Promise<void> {
    for (const key of keys) await this.keyboard.press(key);
  }

  /** Types a text into each field in turn; Enter goes on to the next one named. */
  async fill(texts: Texts): Promise<void> {
    for (const [field, text] of texts) {
      await this.enterTo(field);
      await this.keyboard.type(text);
    }
  }

  /** Presses Enter until the focus is on the field named. */
  enterTo(field: string): Promise<void> {
    return this.#pressTo('Enter', field);
  }

  tabTo(field: string): Promise<void> {
    return this.#pressTo('Tab', field);
  }

  backTo(field: string): Promise<void> {
    return this.#pressTo('Shift+Tab', field);
  }

  async #pressTo(key: 'Enter' | 'Tab' | 'Shift+Tab', field: string): Promise<void> {
    for (let steps = 0; steps < MOST_STEPS; steps += 1) {
      const before = await this.focused();
      if (before === field) return;
      await this.keyboard.press(key);
      // The focus may be nowhere for a moment, on its way to a field that is still to come.
      await expect.poll(() => this.focused(), PATIENCE).toSatisfy(now => now !== '' && now !== before);
    }
    throw new Error(`${key} does not lead to ${field}`);
  }
}

/**
 * Waits until a field shows what was typed into it, or a select the choice. Keys may still be on their way there, and a
 * focus that the test sets by a call would overtake them.
 */
export function showsTyped(field: Locator, text: string): Promise<void> {
  const shown = () =>
    field.evaluate(element =>
      element instanceof HTMLSelectElement
        ? element.selectedOptions[0]?.label
        : Reflect.get(element, 'value'),
    );
  return expect.poll(shown, PATIENCE).toBe(text);
}

/** The text of the row on which the list's cursor stands, once the list has the keys. */
export function currentRow(page: Page): Promise<string> {
  return page.evaluate(() => {
    const row = document.activeElement?.getAttribute('aria-activedescendant');
    return (row && document.getElementById(row)?.textContent) || '';
  });
}

/** Opens a menu entry by its keys, such as `8a`. */
export async function openFromMenu(
  { screen, tab }: { screen: Pick<Page, 'keyboard'>; tab: Pick<Page, 'getByRole'> },
  entry: string,
) {
  const [pad, ...letters] = entry;
  await screen.keyboard.press(`Alt+Digit${pad}`);
  await tab.getByRole('menu').waitFor();
  for (const letter of letters) await screen.keyboard.press(letter);
}
