/*
 * Drives the price grid and the group form in a real browser over a large shop's sample books,
 * first with runs of 60 keys and then with saves. All of it works on one item that has both a
 * price and a group, and each round saves that item once in the grid and once in the group form.
 * The timing helpers of page-times collect the figures, and the engine and browser are closed
 * before their folder is deleted.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { StockItem } from '@zarvo/native-contract/books/items/items';
import { PAGE_ORIGIN } from '@zarvo/native-contract/page-origin';
import type { Page } from 'playwright';
import { FULL_YEAR, makeSampleBooks } from '../../engine/src/sample/sample-books';
import { launchEngine } from '../../engine/testing/launch-engine';
import { launchPages } from '../launch-pages';
import { noteTimes, printTimes, savedAfter, timeKeys } from '../page-times';

// The price grid and the group form over the 5,000 items of a large shop: what a key and a save take.

const KEY_BUDGET_MS = 16;
const SAVE_BUDGET_MS = 150;
const KEYS = 60;
const SAVES = 5;

const folder = mkdtempSync(join(tmpdir(), 'zarvo-bench-'));
console.log('Making the books of a large shop…\n');
makeSampleBooks(join(folder, 'data.db'), FULL_YEAR);
const engine = await launchEngine({ folder });
// The browser draws frames as soon as they are ready: waiting for the screen's next turn would hide what the work
// takes.
const context = await launchPages(engine, ['--disable-frame-rate-limit', '--disable-gpu-vsync']);
try {
  await context.addInitScript(noteTimes, ' saved.');
  const page = await context.newPage();
  const { body } = await engine.call('GET', '/api/zarvo/items');
  // The group is needed too, because it is part of the group form's address.
  const item = (body as StockItem[]).find(({ mrp, group }) => mrp > 0 && group);
  if (!item) throw new Error('The sample has no item with a price.');
  // Focus is set only after the network is quiet, so the keys that follow go to a grid that has
  // loaded.
  const open = async (address: string, grid: string) => {
    await page.goto(PAGE_ORIGIN + address);
    await page.getByRole('grid', { name: grid }).waitFor();
    await page.waitForLoadState('networkidle');
    await page.getByRole('grid', { name: grid }).focus();
  };

  await open('/stock/items', 'Items');
  const arrows = Array.from({ length: KEYS }, (_, key) => (key % 10 < 5 ? 'ArrowDown' : 'ArrowUp'));
  await timeKeys(page, 'Arrows from price to price', arrows, KEY_BUDGET_MS);
  await goToPrice(page);
  // Two left and two right, so every four keys end in the column where they began.
  const sideways = Array.from({ length: KEYS }, (_, key) => (key % 4 < 2 ? 'ArrowLeft' : 'ArrowRight'));
  await timeKeys(page, 'Arrows from column to column', sideways, KEY_BUDGET_MS);
  // Three nines and an arrow down, fifteen times over: each row gets 999, and the arrow leaves it
  // for the next.
  const prices = Array.from({ length: KEYS }, (_, key) => (key % 4 === 3 ? 'ArrowDown' : '9'));
  await timeKeys(page, 'Prices typed, each kept by an arrow', prices, KEY_BUDGET_MS);

  const times: { grid: number[]; group: number[] } = { grid: [], group: [] };
  for (let save = 0; save < SAVES; save += 1) {
    await open(`/stock/items?at=${item.id}`, 'Items');
    await goToPrice(page);
    // Every save needs a price that differs from the one before. From an MRP of 100 the grid types
    // 101 to 105 and the group form 110 to 114, in turn, so none repeats.
    await page.keyboard.type(String(item.mrp + save + 1));
    await page.keyboard.press('F3');
    times.grid.push(await savedAfter(page));

    await open(`/stock/groups/${item.group}?item=${item.id}`, 'Packings of the group');
    await page.keyboard.press('End');
    // The price is reached from the row's end here, three columns back.
    for (let column = 0; column < 3; column += 1) await page.keyboard.press('ArrowLeft');
    await page.keyboard.type(String(item.mrp + save + 10));
    await page.keyboard.press('F3');
    times.group.push(await savedAfter(page));
  }
  printTimes('From the save key to "saved", one price', times.grid, SAVE_BUDGET_MS);
  printTimes('From the save key to "saved", a group', times.group, SAVE_BUDGET_MS);
} finally {
  await context.browser()?.close();
  await engine.stop();
  rmSync(folder, { recursive: true, maxRetries: 5 });
}

/** Goes from the item's name to its MRP. */
async function goToPrice(page: Page): Promise<void> {
  for (let column = 0; column < 7; column += 1) await page.keyboard.press('ArrowRight');
}
