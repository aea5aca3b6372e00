/*
 * Times typing in a receipt of 200 rows, then saving receipts of 2 and of 200 rows. The sample
 * books are written to a temporary folder before the engine is launched on it. openDraft puts a
 * ready receipt into the engine over its API and opens it in the page, so that no row has to be
 * typed first. The keys are timed in one opened draft, whereas a new draft is made for each timed
 * save.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { emptyJournalEntry } from '@zarvo/bill-model/voucher';
import type { Account } from '@zarvo/native-contract/books/accounts/accounts';
import type { NewEntryDraft } from '@zarvo/native-contract/books/entry-drafts/entry-drafts';
import { PAGE_ORIGIN } from '@zarvo/native-contract/page-origin';
import type { Page } from 'playwright';
import { FULL_YEAR, makeSampleBooks } from '../../engine/src/sample/sample-books';
import { launchEngine } from '../../engine/testing/launch-engine';
import { launchPages } from '../launch-pages';
import { noteTimes, printTimes, savedAfter, timeKeys } from '../page-times';

// Receipts and journals on the whole screen over the books of a large shop.

const KEY_BUDGET_MS = 16;
const SAVE_BUDGET_MS = 150;
const MOST_ROWS = 200;
const KEYS = 60;
const SAVES = 5;
const NEW = '/transactions/accounting/new';

const folder = mkdtempSync(join(tmpdir(), 'zarvo-bench-'));
console.log('Making the books of a large shop…\n');
makeSampleBooks(join(folder, 'data.db'), FULL_YEAR);
const engine = await launchEngine({ folder });
// The browser draws frames as soon as they are ready: waiting for the screen's next turn would hide what the work
// takes.
const context = await launchPages(engine, ['--disable-frame-rate-limit', '--disable-gpu-vsync']);
try {
  // Registered before the page exists, so that it runs in every document the page loads, also
  // after each openDraft.
  await context.addInitScript(noteTimes, 'receipts saved');
  const page = await context.newPage();
  await openDraft(page, MOST_ROWS);
  // With 200 rows this is row 101, the first of the lower half.
  const middle = MOST_ROWS / 2 + 1;
  // The function runs in the browser and can't see this file's variables, so the share is handed
  // over as an argument. Half of the scroll height brings the middle rows into view before one of
  // them gets the focus.
  await page.getByRole('table', { name: 'Voucher rows' }).evaluate((table, share) => {
    const view = table.parentElement;
    if (view) view.scrollTop = view.scrollHeight * share;
  }, 0.5);
  await page.getByLabel(`Received, row ${middle}`, { exact: true }).focus();
  // The keys run 3, 3, Backspace, 3, Backspace and so on. What is typed thus swings between one
  // and two digits, and the amount changes at each key without growing over 60 keys.
  const digits = Array.from({ length: KEYS }, (_, key) => (key && key % 2 === 0 ? 'Backspace' : '3'));
  await timeKeys(page, `Amounts typed in a receipt of ${MOST_ROWS} rows`, digits, KEY_BUDGET_MS);
  await page.getByLabel(`Narration, row ${middle}`, { exact: true }).focus();
  await timeKeys(page, 'A narration', [...'by cheque of the state bank'], KEY_BUDGET_MS);

  for (const rows of [2, MOST_ROWS]) {
    const times: number[] = [];
    for (let save = 0; save < SAVES; save += 1) {
      // A saved receipt can't serve for the next time, so each round begins with a new draft.
      // Making and loading it comes before the save key and stays out of the time told.
      await openDraft(page, rows);
      await page.getByLabel('Received, row 1', { exact: true }).focus();
      await page.keyboard.type('30');
      await page.keyboard.press('F3');
      times.push(await savedAfter(page));
    }
    printTimes(`From the save key to "saved", ${rows} rows`, times, SAVE_BUDGET_MS);
  }
} finally {
  // The browser goes first, then the engine that serves it, and last the folder with the engine's
  // books.
  await context.browser()?.close();
  await engine.stop();
  rmSync(folder, { recursive: true, maxRetries: 5 });
}

/** Opens a receipt of so many rows from Drafts. */
async function openDraft(page: Page, count: number): Promise<void> {
  const accounts: Account[] = (await engine.call('GET', '/api/zarvo/accounts')).body;
  const types = (await engine.call('GET', '/api/collections/accounting_transaction_types/records')).body
    .items;
  const series = (await engine.call('GET', '/api/collections/document_series/records')).body.items;
  // The first type that takes CR vouchers decides three things below: the cash account, the type's
  // id and the document series.
  const book = types.find((type: { voucher_types: string[] }) => type.voucher_types.includes('CR'));
  const isCash = (account: Account) => account.account_type === book.cash_account_type;
  // The cash account stands in the voucher itself, so the rows are credited to other accounts.
  const payers = accounts.filter(account => !isCash(account));
  // Fifteen random characters out of 0-9 and a-z make the draft's id: byte 35 gives z, byte 36
  // gives 0 again.
  const id = Array.from(crypto.getRandomValues(new Uint8Array(15)), byte => (byte % 36).toString(36)).join(
    '',
  );
  // Each row credits 10 to one payer. The payers are taken in turn and begin anew when there are
  // fewer of them than rows: with 150 payers, row 151 has the first one again.
  const draft: NewEntryDraft = {
    family: 'voucher',
    kind: 'receipt',
    document_id: '',
    number: '',
    party: '',
    lines: count,
    amount: 0,
    opener: { path: NEW, search: {} },
    value: {
      voucher: {
        cash_bank_account: accounts.find(isCash)?.id ?? '',
        transaction_type: 'CR',
        transaction_type_id: book.id,
        document_series: series.find(
          (one: { accounting_transaction_type: string }) => one.accounting_transaction_type === book.id,
        ).id,
        transaction_date: '2026-03-31',
        payment_mode: 'Cash',
        narration: '',
        journal_entries: [],
      },
      rows: Array.from({ length: count }, (_, place) => ({
        key: `row-${place + 1}`,
        entry: { ...emptyJournalEntry(), account: payers[place % payers.length]?.id ?? '', credit: 10 },
      })),
    },
    source: null,
    revision: 0,
  };
  const { status } = await engine.call('PUT', `/api/zarvo/entry-drafts/${id}`, draft);
  if (status !== 200) throw new Error(`The draft was not taken (${status})`);
  await page.goto(`${PAGE_ORIGIN}${NEW}?draft=${id}`);
  // The page shows one row more than the draft has. When row 201 stands there, the 200 before it
  // have been taken over from the draft.
  await page.getByRole('combobox', { name: `Received from, row ${count + 1}` }).waitFor();
  await page.waitForLoadState('networkidle');
}
