/*
 * Runs the desktop window from a new computer: signs up a company, sets it up, enters opening
 * stock, saves a bill and its PDF, changes the bill behind a PIN, walks the menu, then closes the
 * window and opens it again. Keys go through a Typist, with waits for headings, fields or messages
 * between them. booksOf reads the engine with the page's own session, and shopFigures makes stock,
 * customer and difference of that. All steps share one set of books, so each expected figure rests
 * on the steps before it, and the second window needs the first one's folder.
 */
import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { Frame } from 'playwright';
import { expect, test } from 'vitest';
import { newComputer, openZarvo } from './open-zarvo';
import { pdfText } from './pdf-text';
import { type ReadBooks, shopFigures } from './shop-figures';
import { COMPANY, signUp } from './sign-up';
import { openFromMenu, Typist } from './typing';

const PIN = '2468';

/** The keys of a menu entry, and the heading of its screen. */
const SCREENS = [
  ['1z', 'Drafts'],
  ['2a', 'Head of Accounts'],
  ['2c', 'A/c Grouping'],
  ['2d', 'Places'],
  ['2h', 'A/c Transfer'],
  ['3a', 'Items'],
  ['3b', 'Packings'],
  ['3c', 'Groups'],
  ['3t', 'Technical Names'],
  ['4e', 'Trial Balance'],
  ['8c', 'Bill Books'],
  ['8x', 'Devices and Backups'],
] as const;

/** Reads the open year as its page does. */
function booksOf(page: Frame): ReadBooks {
  // The inner function is sent to the page and runs there, so it cannot see the outer path and
  // gets it as an argument. The session is asked for at every read, so address and headers are
  // those that the page holds at that time.
  return path =>
    page.evaluate(async path => {
      const { session } = await Reflect.get(window, 'zarvoTabs').getContext();
      const answer = await fetch(`${session.apiBaseUrl}/api/zarvo/${path}`, { headers: session.headers });
      return answer.json();
    }, path);
}

test('a new user creates a company, bills, prints and changes a bill by keys alone, and finds all again', async () => {
  const folder = await newComputer();
  const zarvo = await openZarvo(folder);
  const { screen, strip, tab } = zarvo;
  const typist = await Typist.at(zarvo);
  const heading = (name: string | RegExp) => tab.getByRole('heading', { level: 1, name }).waitFor();
  const menu = (entry: string) => openFromMenu(zarvo, entry);
  await signUp(typist);

  // The first steps lead from screen to screen.
  await tab.getByRole('link', { name: 'Your shop’s details' }).waitFor();
  await typist.press('a');
  await typist.arrivesAt('Address');
  await typist.fill([
    ['Address', '12 Main Road'],
    ['Pincode', '522001'],
    ['Mobile', '9848012345'],
    ['Pesticides', ' '],
  ]);
  await typist.press('F3');
  await typist.arrivesAt('Account name');
  await typist.fill([
    ['Account name', 'Ravi Kumar'],
    ['City / town', 'Tenali'],
  ]);
  await typist.press('F3');
  await typist.arrivesAt('Product name');
  await typist.fill([['Product name', 'neem gold']]);
  // In the window a tab is a frame of another origin, where the browser opens no list by key.
  await typist.enterTo('GST %');
  await tab.getByRole('listbox').getByText('18%').waitFor();
  await typist.keyboard.type('18');
  await typist.press('Enter');
  await typist.arrivesAt('HSN');
  await typist.keyboard.type('3808');
  await typist.enterTo('Packings of the group');
  await typist.press('Enter');
  // 118 includes the 18% GST chosen above: 100 and 18 of tax. The amounts owed further down come
  // from this price.
  await typist.fill([
    ['Packing', '1L'],
    ['Code', 'NG1'],
    ['S.Pr incl', '118'],
  ]);
  await typist.press('F3');
  await typist.arrivesAt('bill-type');

  const books = booksOf(await zarvo.page('tab'));
  const figures = () => shopFigures(books, { customer: 'Ravi Kumar' });
  await menu('3g');
  await typist.arrivesAt('Item');
  await typist.keyboard.type('neem');
  await typist.press('Enter');
  await tab.getByText('No opening batches.').waitFor();
  await typist.press('F9');
  await typist.fill([
    ['Batch', 'B1'],
    ['Quantity', '100'],
  ]);
  await typist.press('F3');
  await tab.getByText('Opening stock saved.').waitFor();
  expect(await figures()).toEqual({ stock: 100, customer: 0, difference: 0 });

  // The first bill, on paper and in a file.
  await typist.press('Alt+Shift+S');
  await typist.arrivesAt('bill-type');
  await typist.press('F2', 'End', 'Enter');
  await typist.arrivesAt('bill-type');
  await typist.fill([
    ['bill-type', 'Pest'],
    ['bill-party', 'ravi'],
    ['Item, line 1', 'neem'],
    ['Units, line 1', '10'],
  ]);
  await typist.press('F3');
  await heading('Sale P-1');
  // Ten units leave 90 of the opening 100, and 10 × 118 = 1180 is owed.
  expect(await figures()).toEqual({ stock: 90, customer: 1180, difference: 0 });
  await typist.press('Shift+F10');
  await tab.getByRole('menuitem', { name: 'Download PDF' }).waitFor();
  await typist.press('d', 'Enter');
  const file = join(folder, 'Downloads', 'invoice.pdf');
  // A failed read counts as one more try, so the poll goes on while the file is missing or
  // incomplete. The pattern asks for the texts in this order, with anything between them, line
  // breaks too.
  await expect
    .poll(async () => pdfText(await readFile(file)))
    .toMatch(/Sri Lakshmi Traders[\s\S]*TAX INVOICE[\s\S]*Ravi Kumar[\s\S]*P-1[\s\S]*Net amount\s*1,180\.00/);
  await typist.press('Alt+Shift+S');
  await tab.getByRole('link', { name: 'New Bill' }).waitFor();

  // Whoever changes saved work is asked for the PIN, and only once.
  await menu('8r');
  await typist.arrivesAt('PIN');
  await typist.fill([
    ['PIN', PIN],
    ['Repeat PIN', PIN],
  ]);
  await typist.press('F3');
  await tab.getByText('Recovery code').waitFor();
  await menu('1y');
  await typist.arrivesAt('Find');
  await typist.keyboard.type('ravi');
  await tab.getByRole('row', { name: 'P-1' }).waitFor();
  await typist.press('Enter', 'Enter');
  await heading('Sale P-1');
  await typist.press('F4');
  await heading('Edit sale P-1');
  await typist.arrivesAt('Item, line 2');
  await typist.press('ArrowUp');
  await typist.arrivesAt('Item, line 1');
  await typist.fill([['Units, line 1', '12']]);
  await typist.press('F3');
  await typist.arrivesAt('PIN');
  await typist.keyboard.type(PIN);
  await typist.press('Enter');
  await tab.getByText('Sale bill P-1 updated').waitFor();
  // The change replaces the old quantity instead of adding to it: 100 - 12 = 88 in stock, 12 × 118
  // = 1416 owed.
  expect(await figures()).toEqual({ stock: 88, customer: 1416, difference: 0 });
  // The second change of saved work. No PIN is typed here, so another question for it would keep
  // the message below from coming.
  await menu('8a');
  await typist.arrivesAt('Address');
  await typist.keyboard.type('14 Main Road');
  await typist.press('F3');
  await tab.getByText('Company details saved.').waitFor();

  // At a normal pace, and at twenty keys a second: the list is found from another screen, and opens what was typed.
  for (const delay of [150, 50]) {
    await menu('2a');
    await typist.arrivesAt('Find');
    await typist.keyboard.type('ravi kumar, tenali', { delay });
    await typist.press('Enter', 'Enter');
    await heading(/Ravi Kumar/);
    await menu('1y');
    await heading('All Bills');
  }

  for (const [entry, title] of SCREENS) {
    await menu(entry);
    await heading(title);
  }

  const tabs = strip.getByRole('tab');
  const company = tab.getByRole('button', { name: COMPANY });
  // Doubles the tab, closes one and brings it back. The two tabs left at the end are what the
  // reopened window must show.
  await typist.press('Control+Shift+D');
  await expect.poll(() => tabs.count()).toBe(2);
  await company.waitFor();
  await typist.press('Control+w');
  await expect.poll(() => tabs.count()).toBe(1);
  await typist.press('Control+Shift+T');
  await expect.poll(() => tabs.count()).toBe(2);
  await company.waitFor();

  // With runBeforeUnload, close does not wait for the page to go. The wait for the exit code makes
  // sure that the first run is over before another opens the same folder.
  await screen.close({ runBeforeUnload: true });
  expect(await zarvo.ended).toBe(0);

  const next = await openZarvo(folder);
  await next.tab.getByRole('button', { name: COMPANY }).waitFor();
  expect(await next.strip.getByRole('tab').count()).toBe(2);
  const steps = await next.steps();
  // A missing window-created counts as 0, so it cannot pass for a late step; a missing
  // early-opening is no number and fails the comparison.
  expect(steps.get('early-opening')).toBeLessThan(steps.get('window-created') ?? 0);
});
