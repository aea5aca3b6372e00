import type { Account } from '@zarvo/native-contract/books/accounts/accounts';
import { afterEach, expect, test } from 'vitest';
import '~/app/page.css';
import { closeApp, openApp } from '~/testing/open-app';

afterEach(closeApp);

test('customers whose types could not be read are not called none, and stand there after Retry', async () => {
  let isReadable = false;
  const ravi = {
    ...{ id: 'a1', legal_name: 'Ravi', display_name: 'Ravi', account_type: 'c', area: '', city: 'Tenali' },
    ...{ phone: '', addresses: [], default_address_id: '' },
  } as unknown as Account;
  const { screen } = await openApp('/reports/special-reports/customer-list', {
    answer: ({ path }) => {
      if (path === '/api/zarvo/accounts') return { body: [ravi] };
      if (path !== '/api/collections/account_types/records') return undefined;
      if (!isReadable) return { status: 500, body: { message: 'The books are busy.' } };
      return { body: { items: [{ id: 'c', name: 'Customer' }] } };
    },
  });
  await expect.element(screen.getByRole('alert')).toHaveTextContent('The books are busy.');
  await expect.element(screen.getByText('No names match')).not.toBeInTheDocument();
  isReadable = true;
  await screen.getByRole('button', { name: 'Retry' }).click();
  await expect.element(screen.getByRole('row').filter({ hasText: 'Ravi' })).toBeVisible();
});
