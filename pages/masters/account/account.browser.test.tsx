import { afterEach, expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import '~/app/page.css';
import { accessibilityFaults } from '~/testing/accessibility';
import { type BooksAnswer, closeApp, openApp } from '~/testing/open-app';
import { blankAddress } from '../account-addresses';
import { sampleAccount } from '../testing/sample-account';

const ADDRESS = { ...blankAddress, account: 'account00000001', state_code: '37' };
const ACCOUNT = sampleAccount({
  display_name: 'Ravi',
  total_debit: 200,
  addresses: [
    { ...ADDRESS, id: 'address00000001', place: 'Tenali', licenses: { seed_license_number: 'S-12' } },
    { ...ADDRESS, id: 'address00000002', place: 'Repalle', gstin: '37ABCDE1234F1Z5' },
  ],
  default_address_id: 'address00000002',
});
const PAGE = `/accounts/${ACCOUNT.id}`;

const answer: BooksAnswer = ({ path }) => {
  if (path === `/api/zarvo${PAGE}`) return { body: ACCOUNT };
  if (path === '/api/zarvo/reference-options') return { body: { data: { items: [], total: 0 } } };
  return undefined;
};

afterEach(closeApp);

test('one key leads from an account to its ledger, and on a copy of the books no key changes it', async () => {
  const open = await openApp(PAGE, { answer });
  await expect.element(open.screen.getByText('₹200.00 Dr')).toBeVisible();
  await expect
    .element(open.screen.getByRole('row', { selected: true }))
    .toHaveTextContent(/^Repalle.*Default/);
  expect(await accessibilityFaults('main')).toEqual([]);
  await userEvent.click(open.screen.getByRole('button', { name: 'Tenali' }));
  await expect.element(open.screen.getByText('S-12')).toBeVisible();
  await userEvent.keyboard('r');
  await expect.poll(open.path).toBe(`/transactions/accounting/new?type=receipt&account=${ACCOUNT.id}`);
  await open.screen.unmount();
  closeApp();

  const copy = await openApp(PAGE, { answer, mode: 'managed_readonly' });
  await expect.element(copy.screen.getByText('₹200.00 Dr')).toBeVisible();
  await expect.element(copy.screen.getByRole('link', { name: /edit|add/i })).not.toBeInTheDocument();
  await userEvent.keyboard('erp');
  expect(copy.path()).toBe(PAGE);
  await userEvent.keyboard('l');
  await expect.poll(copy.path).toBe(`/reports/financial-reports/ledger?account=${ACCOUNT.id}`);
});

test('a GSTIN that was saved without an address stays; a new one needs the whole address', async () => {
  const { screen, asked, path } = await openApp(`${PAGE}/addresses/address00000002`, { answer });
  const named = (label: string) => screen.getByLabelText(label, { exact: true });
  await expect.element(named('City / village')).toHaveFocus();
  await expect.element(named('State code')).toHaveAttribute('readonly');
  await userEvent.fill(named('GST number'), '36abcde1234f1z5');
  await expect.element(named('State code')).toHaveValue('36');
  await userEvent.keyboard('{Enter}');
  await expect.element(named('Pincode')).toHaveFocus();
  await userEvent.fill(named('GST number'), '37ABCDE1234F1Z5');
  await userEvent.keyboard('{Enter}');
  await expect.poll(path).toBe(PAGE);
  const saved = asked.find(({ method }) => method === 'PATCH');
  expect(saved?.path).toBe('/api/zarvo/account-addresses/address00000002');
  expect(saved?.body).toMatchObject({ account: ACCOUNT.id, gstin: '37ABCDE1234F1Z5', state_code: '37' });
});
