import { addDays } from '@zarvo/values/calendar-date';
import { formatMoney } from '@zarvo/values/format';
import { expect } from 'vitest';
import { currentRow } from '../typing';
import type { Clerk } from './clerk';
import { drawEntry, newAmount } from './entries';
import type { MeantDocument } from './meant-books';

const PATIENCE = { timeout: 30_000 };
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
};

type Change = (clerk: Clerk, old: MeantDocument) => Promise<void>;

/** Changes a receipt that is found in a report, and comes back by that report. */
async function changeReceipt(clerk: Clerk, change: Change): Promise<void> {
  const { meant, page, random, workingDate } = clerk;
  // Reports end on the working date.
  const receipts = meant.filter(({ isReceipt, date }) => isReceipt && date <= workingDate);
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
  await clerk.goBack();
  await expect.poll(() => new URL(page.url()).pathname, PATIENCE).toBe(address);
  await expect.poll(() => currentRow(page), PATIENCE).not.toBe('');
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

async function remove({ page }: Clerk): Promise<void> {
  await page.keyboard.press('Control+Delete');
  await page.getByRole('button', { name: 'Delete', exact: true }).last().press('Enter');
  // The list of receipts takes the place of the one that has gone.
  await page.getByRole('grid', { name: 'Receipts' }).waitFor();
}

function amountOf({ postings }: MeantDocument): string {
  // Columns of amounts have no sign of the currency.
  return formatMoney(postings[0]?.[1] ?? 0).slice(1);
}
