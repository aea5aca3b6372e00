/*
 * Opens the customer list in a browser while the account types cannot be read, then lets them
 * through. Accounts are answered from the start, so the alert can only come from the types.
 */
import { listAccounts } from '@zarvo/native-contract/books/accounts/accounts';
import { Refusal } from '@zarvo/service/refusal';
import { expect, test } from 'vitest';
import '~/app/page.css';
import { sampleAccount } from '~/masters/testing/sample-account';
import { answered, recorded } from '~/testing/answered';
import { openApp } from '~/testing/open-app';

test('customers whose types could not be read are not called none, and stand there after Retry', async () => {
  let isReadable = false;
  const ravi = sampleAccount({ legal_name: 'Ravi', display_name: 'Ravi', account_type: 'c', city: 'Tenali' });
  const customer = { id: 'c', name: 'Customer', display_order: 1, statement: '' };
  const { screen } = await openApp('/reports/special-reports/customer-list', {
    answers: [
      answered(listAccounts, [ravi]),
      recorded('account_types', () => (isReadable ? [customer] : new Refusal(500, 'The books are busy.'))),
    ],
  });
  await expect.element(screen.getByRole('alert')).toHaveTextContent('The books are busy.');
  // Without type names no account passes the default types, so the list is empty here; the error
  // must stand in place of the empty text.
  await expect.element(screen.getByText('No names match')).not.toBeInTheDocument();
  // Has to change before the click, since Retry asks again at once.
  isReadable = true;
  await screen.getByRole('button', { name: 'Retry' }).click();
  await expect.element(screen.getByRole('row').filter({ hasText: 'Ravi' })).toBeVisible();
});
