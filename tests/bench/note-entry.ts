import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { NewEntryDraft } from '@zarvo/native-contract/books/entry-drafts/entry-drafts';
import { PAGE_ORIGIN } from '@zarvo/native-contract/page-origin';
import type { Page } from 'playwright';
import { FULL_YEAR, makeSampleBooks } from '../../engine/src/sample/sample-books';
import { typedNote } from '../../engine/src/sample/save-invoice';
import { launchEngine } from '../../engine/testing/launch-engine';
import { launchPages } from '../launch-pages';
import { noteTimes, printTimes, savedAfter, timeKeys } from '../page-times';

// A credit note on the whole screen over the books of a large shop: what a key and a save take.

const KEY_BUDGET_MS = 16;
const SAVE_BUDGET_MS = 150;
const LINES = 200;
const KEYS = 60;
const SAVES = 5;
/** A note from Drafts opens at its end, and the arrows have lines on both sides. */
const TYPED_TOTAL = `Total, line ${LINES - 6}`;
const NEW_NOTE = `${PAGE_ORIGIN}/transactions/notes/new`;

const folder = mkdtempSync(join(tmpdir(), 'zarvo-bench-'));
console.log('Making the books of a large shop…\n');
const { masters } = makeSampleBooks(join(folder, 'data.db'), FULL_YEAR);
const engine = await launchEngine({ folder });
// The browser draws frames as soon as they are ready: waiting for the screen's next turn would hide what the work
// takes.
const context = await launchPages(engine, ['--disable-frame-rate-limit', '--disable-gpu-vsync']);
try {
  await context.addInitScript(noteTimes, 'Credit note issued saved');
  const page = await context.newPage();

  await openNote(page, 0);
  await page.getByLabel(TYPED_TOTAL, { exact: true }).focus();
  // The typed amount is never empty, and has no more digits than an amount has.
  const digits = Array.from({ length: KEYS }, (_, key) => (key && key % 2 === 0 ? 'Backspace' : '3'));
  await timeKeys(page, `A total typed in a note of ${LINES} lines`, digits, KEY_BUDGET_MS);
  const arrows = Array.from({ length: KEYS }, (_, key) => (key % 10 < 5 ? 'ArrowDown' : 'ArrowUp'));
  await timeKeys(page, 'Arrows from line to line', arrows, KEY_BUDGET_MS);

  const times: number[] = [];
  for (let save = 1; save <= SAVES; save += 1) {
    await openNote(page, save);
    await page.getByLabel(TYPED_TOTAL, { exact: true }).focus();
    await page.keyboard.type('3');
    await page.keyboard.press('F3');
    times.push(await savedAfter(page));
  }
  printTimes(`From the save key to "saved", ${LINES} lines`, times, SAVE_BUDGET_MS);
} finally {
  await context.browser()?.close();
  await engine.stop();
  rmSync(folder, { recursive: true, maxRetries: 5 });
}

/** Opens a note from Drafts. */
async function openNote(page: Page, place: number): Promise<void> {
  const party = masters.customers[0];
  if (!party) throw new Error('The sample has no customer.');
  const amounts = Array.from({ length: LINES }, (_, index) => ({
    ...{ name: `Rate difference ${index + 1}`, hsn: '3808', amount: 100, tax_rate: 18 },
  }));
  const { items, ...note } = typedNote(masters, { type: 'CNI', date: '2026-03-31', party, amounts });
  const id = `benchnote00000${place}`;
  const draft: NewEntryDraft = {
    ...{ family: 'note', kind: 'CNI', document_id: '', number: '', party: note.party.name },
    ...{ lines: LINES, amount: 0, opener: { path: new URL(NEW_NOTE).pathname, search: {} } },
    value: { note: { ...note, items: [] }, lines: items.map(item => ({ item })), typeId: '' },
    ...{ source: null, revision: 0 },
  };
  const { status } = await engine.call('PUT', `/api/zarvo/entry-drafts/${id}`, draft);
  if (status !== 200) throw new Error(`The draft was not taken (${status})`);
  await page.goto(`${NEW_NOTE}?draft=${id}`);
  await page.getByLabel(TYPED_TOTAL, { exact: true }).waitFor();
  await page.waitForLoadState('networkidle');
}
