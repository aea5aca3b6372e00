/*
 * Follows one billed line from an agreed lower price to the credit note for it, and checks the
 * customer's balance before and after. The sample books are written and searched directly, then
 * handed to an engine that serves both the page and the test's own `statement` calls. The page is
 * worked by keys, and after most of them the test waits for a text that shows the step is done,
 * because the next key depends on it.
 */
import { join } from 'node:path';
import type { RateDifferenceRow } from '@zarvo/native-contract/books/reports/goods/rate-difference';
import { PAGE_ORIGIN } from '@zarvo/native-contract/page-origin';
import { openReadOnly, value } from '@zarvo/service/database';
import { expect, test } from 'vitest';
import { makeSampleBooks } from '../engine/src/sample/sample-books';
import { startEngine, temporaryFolder } from '../engine/testing/test-engine';
import { openPages } from './open-pages';

const PERIOD = 'start_date=2025-04-01&end_date=2026-03-31';

test('a price agreed after the season is typed, credited with its tax, and the customer owes the less', async () => {
  const folder = temporaryFolder();
  const file = join(folder, 'data.db');
  // The file is written, searched and closed again before the engine starts on the same folder.
  makeSampleBooks(file);
  const database = openReadOnly(file);
  const sales = "SELECT party_account FROM invoice_master WHERE invoice_type = 'SIN' AND party_account <> ''";
  // The query's first row is the customer with the most sales bills, which makes a line to credit
  // likely.
  const party = String(value(database, `${sales} GROUP BY party_account ORDER BY count(*) DESC`));
  database.close();
  const engine = await startEngine({ folder });
  const statement = async (): Promise<{ rows: RateDifferenceRow[]; closing: number }> => {
    const accounts = encodeURIComponent(JSON.stringify([party]));
    const address = `special-reports/extended?report=rate-difference&${PERIOD}&accounts=${accounts}`;
    const { rows, account_balances } = (await engine.call('GET', `/api/zarvo/${address}`)).body.data;
    // One account is asked for, so the first balance is this customer's.
    return { rows, closing: account_balances[0].closing };
  };
  // Has to be read before the page changes anything, as it holds both the line to credit and the
  // balance to compare with.
  const before = await statement();
  const line = before.rows.find(({ kind }) => kind === 'SIN');
  if (!line) throw new Error('The customer has bought nothing.');

  const page = await (await openPages(engine)).newPage();
  page.setDefaultTimeout(12_000);
  const choices = `party=${party}&at=${line.line_id}&${PERIOD}`;
  await page.goto(`${PAGE_ORIGIN}/reports/special-reports/rate-difference?${choices}`);
  await page.getByText('Running Balance').waitFor();
  await page.getByRole('grid').focus();
  await page.keyboard.press('F2');
  await page.getByText('1 marked').waitFor();
  await page.getByRole('row', { name: line.invoice_number }).first().waitFor();
  await page.keyboard.press('ArrowUp');
  await page.keyboard.press('F4');
  await page.getByRole('spinbutton', { name: 'Act.Price' }).fill((line.billed_rate - 1).toFixed(2));
  await page.keyboard.press('Enter');
  await page.getByText('1 prices not saved').waitFor();
  await page.keyboard.press('F3');
  await page.getByText('1 actual prices saved.').waitFor();
  await page.keyboard.press('F9');

  // The entry is ready once it has found its book.
  const chosen = page.getByLabel('Note type').locator('option:checked', { hasText: /credit note/i });
  // An option of a closed list does not count as visible, so the default wait would time out.
  await chosen.waitFor({ state: 'attached' });
  await page.keyboard.press('F3');
  await page.getByText(/Credit note .* saved/).waitFor();
  const after = await statement();
  const credited = after.rows.find(({ line_id }) => line_id === line.line_id);
  expect(credited?.credited_note_id).not.toBe('');
  // Ten units billed at 250 and agreed at 249 must lower the balance by 10. The comparison allows
  // less than 0.05 either way, which leaves room for rounding.
  const difference = line.quantity * (line.billed_rate - (credited?.agreed_rate ?? 0));
  expect(before.closing - after.closing).toBeCloseTo(difference, 1);
});
