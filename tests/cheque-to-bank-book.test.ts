import { join } from 'node:path';
import { PAGE_ORIGIN } from '@zarvo/native-contract/page-origin';
import { expect, test } from 'vitest';
import { makeSampleBooks } from '../engine/src/sample/sample-books';
import { startEngine, temporaryFolder } from '../engine/testing/test-engine';
import { openPages } from './open-pages';

test('a cheque is written, cleared with its payment and reopened by keys, and the bank book follows', async () => {
  const folder = temporaryFolder();
  makeSampleBooks(join(folder, 'data.db'));
  const context = await openPages(await startEngine({ folder }));
  const register = await context.newPage();
  const book = await context.newPage();
  await book.goto(`${PAGE_ORIGIN}/reports/financial-reports/bank-book?sort=account`);
  const payment = book.getByRole('row').filter({ hasText: '000123' });
  await book.getByRole('row').nth(5).waitFor();

  const { keyboard } = register;
  await register.goto(`${PAGE_ORIGIN}/transactions/accounting/issued-cheques?view=list`);
  await register.getByText('No cheques are registered here.').waitFor();
  await keyboard.press('F9');
  const form = register.getByRole('form', { name: 'cheque' });
  await expect
    .poll(() => form.getByLabel('Bank').evaluate(field => field === document.activeElement))
    .toBe(true);
  await keyboard.press('Enter');
  await keyboard.type('balaji', { delay: 20 });
  await register.getByRole('option').first().waitFor();
  await keyboard.press('Enter');
  await keyboard.type('000123');
  for (const _ of ['issued', 'dated', 'amount']) await keyboard.press('Enter');
  await keyboard.type('500.25');
  await keyboard.press('F3');
  const cheque = register.getByRole('row').filter({ hasText: '000123' });
  await cheque.getByText('Pending').waitFor();

  await keyboard.press('F6');
  await form.getByLabel('Cleared on').waitFor();
  for (const key of ['Enter', 'Enter', 'Space']) await keyboard.press(key);
  await expect.poll(() => form.getByLabel('Series').inputValue()).not.toBe('');
  await keyboard.press('F3');
  await cheque.getByText('Cleared').waitFor();
  await payment.getByText('500.25').waitFor();

  await keyboard.press('F6');
  await form.getByText('the payment its clearance made is reversed').waitFor();
  await keyboard.press('Enter');
  await cheque.getByText('Pending').waitFor();
  await payment.waitFor({ state: 'detached' });
});
