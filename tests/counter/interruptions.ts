import { addDays } from '@zarvo/values/calendar-date';
import { formatDate, formatMoney } from '@zarvo/values/format';
import { expect } from 'vitest';
import { currentRow } from '../typing';
import { type Clerk, PATIENCE } from './clerk';
import { drawEntry, newAmount, SALE_PRICE } from './entries';
import type { MeantDocument } from './meant-books';

/** The Cash Book and the 4 Col Day Book. */
const REPORTS = ['{Alt+Digit4}b', '{Alt+Digit4}a'];

/** What comes between the rows of an entry. The clerk then types on where he was. */
export const INTERRUPTIONS: Record<string, (clerk: Clerk) => Promise<void>> = {
  'a look at the day': async clerk => {
    await clerk.type('{Alt+Digit0}');
    await clerk.page.getByRole('heading', { name: 'Day Status', level: 1 }).waitFor();
    await clerk.goBack();
  },
  'an entry in another tab': clerk =>
    clerk.inAnotherTab(async () => {
      const entry = drawEntry(clerk.random);
      await clerk.begin(entry);
      await clerk.finish(entry, entry.parts);
    }),
  midnight: clerk => clerk.passNight(),
  'another working date': clerk => clerk.setWorkingDate(addDays(clerk.today, -1)),
  'a correction': clerk => changeReceipt(clerk, correct),
  'a deletion': clerk => changeReceipt(clerk, remove),
  'a corrected bill': correctBill,
};

type Change = (clerk: Clerk, old: MeantDocument) => Promise<void>;

/** Changes a receipt that is found in a report, and comes back by that report. */
async function changeReceipt(clerk: Clerk, change: Change): Promise<void> {
  const { meant, page, random, workingDate } = clerk;
  // Reports end on the working date.
  const receipts = meant.filter(({ kind, date }) => kind === 'receipt' && date <= workingDate);
  if (!receipts.length) return;
  const old = random.pick(receipts);
  const report = random.pick(REPORTS);
  clerk.note(`  ${amountOf(old)} in ${report}`);
  await clerk.type(report);
  await clerk.goToRow(amountOf(old));
  const address = new URL(page.url()).pathname;
  await clerk.type('\n');
  const opened = page.getByRole('heading', { name: /^Receipt R-/, level: 1 });
  await opened.waitFor();
  meant.splice(meant.indexOf(old), 1);
  await change(clerk, old);
  await comeBack(clerk, address);
}

/** Goes back from a document to the list with this address, and on to the entry. */
async function comeBack(clerk: Clerk, list: string): Promise<void> {
  await clerk.goBack();
  await expect.poll(() => new URL(clerk.page.url()).pathname, PATIENCE).toBe(list);
  await expect.poll(() => currentRow(clerk.page), PATIENCE).not.toBe('');
  await clerk.goBack();
}

async function correct(clerk: Clerk, old: MeantDocument): Promise<void> {
  const amount = newAmount(clerk.random);
  await clerk.type('{F4}');
  await clerk.typist.arrivesAt('Received from, row 1');
  await clerk.type(`\n\n${amount}{F3}`);
  await clerk.page.getByRole('heading', { name: /^Receipt R-/, level: 1 }).waitFor();
  const postings = old.postings.map(([account, moved]) => [account, Math.sign(moved) * amount] as const);
  clerk.meant.push({ ...old, postings });
}

/** Adds what was forgotten to a bill that is found in the list of all bills, and comes back by that. */
async function correctBill(clerk: Clerk): Promise<void> {
  const { meant, page, random, workingDate } = clerk;
  const bills = meant.filter(({ kind, date }) => kind === 'credit sale' && date <= workingDate);
  if (!bills.length) return;
  const old = random.pick(bills);
  const customer = old.postings[0]?.[0] ?? 'Ravi Kumar';
  clerk.note(`  bill of ${customer}, ${amountOf(old)}`);
  await clerk.type('{Alt+Digit1}y');
  await clerk.goToRow(formatDate(old.date), customer, amountOf(old));
  const address = new URL(page.url()).pathname;
  await clerk.type('\n');
  const opened = page.getByRole('heading', { name: /^Sale P-/, level: 1 });
  await opened.waitFor();
  const units = random.between(1, 20);
  await clerk.type('{F4}');
  // The edit begins on the blank line.
  await expect.poll(() => clerk.typist.focused(), PATIENCE).toMatch(/^Item, line/);
  await clerk.type(`ng1\n${units}{F3}`);
  await opened.waitFor();
  const sold = units - old.units;
  meant.splice(meant.indexOf(old), 1, { ...old, units: -sold, postings: [[customer, sold * SALE_PRICE]] });
  await comeBack(clerk, address);
}

async function remove({ page }: Clerk): Promise<void> {
  await page.keyboard.press('Control+Delete');
  await page.getByRole('dialog').getByRole('button', { name: 'Delete' }).press('Enter');
  // The list of receipts takes the place of the one that has gone.
  await page.getByRole('grid', { name: 'Receipts' }).waitFor();
}

function amountOf({ postings }: MeantDocument): string {
  // Columns of amounts have no sign of the currency.
  return formatMoney(postings[0]?.[1] ?? 0).slice(1);
}
