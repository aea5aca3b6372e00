/*
 * Opens the check of the trial balance in the running app with a canned answer from the books,
 * then reads its rows and status and walks the list by keyboard. The answer holds one line of
 * opening balances and one bill, so both kinds of fault and both outcomes of Enter are covered.
 */
import {
  getUnbalancedDocuments,
  type UnbalancedDocument,
} from '@zarvo/native-contract/books/reports/financial/unbalanced-documents';
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { answered } from '~/testing/answered';
import { openApp } from '~/testing/open-app';

/**
 * Stands for opening balances with 700 too much in debit, unless changes say otherwise.
 */
const document = (changes: Partial<UnbalancedDocument>): UnbalancedDocument => ({
  date: '2026-06-01',
  voucher_type: 'OB',
  reference: '',
  invoice_id: '',
  voucher_entry_id: '',
  debit: 700,
  credit: 0,
  difference: 700,
  missing_accounts: 0,
  ...changes,
});

test('what doesn’t balance is named with its fault, and Enter opens it', async () => {
  // Debit and credit are both 700, so the bill itself balances; it is listed only for its two
  // lines on missing accounts.
  const bill = {
    voucher_type: 'SIN',
    reference: 'A12',
    invoice_id: 'abcdefghijklmno',
    credit: 700,
    difference: 0,
  };
  const { router } = await openApp('/reports/financial-reports/unbalanced-documents', {
    answers: [
      answered(getUnbalancedDocuments, {
        data: [document({}), document({ ...bill, missing_accounts: 2 })],
        openings: { capital: { account_id: 'c', account_name: 'Capital', opening_balance: -1700 } },
      }),
    ],
  });
  const rows = page.getByRole('row');
  // The credit of 0 is blank, so just the debit and the difference are read, and the end of the
  // pattern proves that no note follows.
  await expect.element(rows.filter({ hasText: 'Opening balances' })).toHaveTextContent(/700\.00.*700\.00$/);
  // Cells are read without gaps: debit, credit, a blank difference, and then the note, whose 2
  // follows straight on 700.00.
  await expect
    .element(rows.filter({ hasText: 'A12' }))
    .toHaveTextContent(/Sale.*700\.00700\.002 lines post to a missing account$/);
  await expect.element(page.getByText('2 documents do not balance')).toBeVisible();
  await expect
    .element(page.getByText('Opening balances lack 700.00 Cr'))
    .toHaveTextContent('enter 1,700.00 Cr as opening balance of Capital (2 A)');

  await userEvent.keyboard('{Enter}{Enter}{Enter}');
  // The middle of the key is empty because this line has no invoice and no reference.
  await expect.poll(() => router.state.location.search).toMatchObject({ at: 'OB::2026-06-01' });
  // Enter on the opening balances must not leave the page, as there is no document behind them.
  expect(router.state.location.pathname).toMatch(/unbalanced-documents$/);
  await userEvent.keyboard('{ArrowDown}{Enter}');
  await expect.poll(() => router.state.location.pathname).toBe('/transactions/invoices/abcdefghijklmno');
});
