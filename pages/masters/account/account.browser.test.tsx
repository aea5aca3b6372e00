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
  await closeApp();

  const copy = await openApp(PAGE, { answer, mode: 'managed_readonly' });
  await expect.element(copy.screen.getByText('₹200.00 Dr')).toBeVisible();
  await expect.element(copy.screen.getByRole('link', { name: /edit|add/i })).not.toBeInTheDocument();
  await userEvent.keyboard('erp');
  expect(copy.path()).toBe(PAGE);
  await userEvent.keyboard('l');
  await expect
    .poll(copy.path)
    .toMatch(new RegExp(`^/reports/financial-reports/ledger.*account=${ACCOUNT.id}`));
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
  await userEvent.keyboard('522265');
  await userEvent.fill(named('Street address'), 'Main Road');
  await userEvent.keyboard('{F3}');
  await expect.element(named('GST number')).toHaveFocus();
  await expect.element(named('GST number')).toHaveAccessibleDescription(/36ABCDE1234F1Z5 has a slip/);
  await userEvent.fill(named('Pincode'), '');
  await userEvent.fill(named('Street address'), '');
  await userEvent.fill(named('GST number'), '37ABCDE1234F1Z5');
  await userEvent.keyboard('{Enter}');
  await expect.poll(path).toBe(PAGE);
  const saved = asked.find(({ method }) => method === 'PATCH');
  expect(saved?.path).toBe('/api/zarvo/account-addresses/address00000002');
  expect(saved?.body).toMatchObject({ account: ACCOUNT.id, gstin: '37ABCDE1234F1Z5', state_code: '37' });
});

test('a changed phone puts back nothing that another computer has saved meanwhile', async () => {
  let account = sampleAccount({
    ...ACCOUNT,
    account_type: 't1',
    opening_balance: 38_824,
    legal_name: 'Ravi',
    trade_name: 'Ravi',
    city: 'Tenali',
    display_name: 'Ravi, Tenali',
  });
  const open = (address: string) =>
    openApp(PAGE + address, {
      answer: call => {
        if (call.path === `/api/zarvo${PAGE}`) return { body: account };
        if (call.path === '/api/collections/account_types/records') {
          return { body: { items: [{ id: 't1', name: 'Customer' }] } };
        }
        return answer(call);
      },
    });
  const form = await open('/edit');
  await userEvent.fill(form.screen.getByLabelText('Phone', { exact: true }), '9848012345');
  await userEvent.fill(form.screen.getByLabelText('Business name', { exact: true }), 'Ravi Kumar');
  account = { ...account, opening_balance: 5000, city: 'Repalle', display_name: 'Ravi, Repalle' };
  await userEvent.keyboard('{F3}');
  await expect.poll(form.path).toBe(PAGE);
  expect(form.asked.find(({ method }) => method === 'PUT')?.body).toMatchObject({
    phone: '9848012345',
    opening_balance: 5000,
    display_name: 'Ravi Kumar, Repalle',
  });
  await closeApp();

  const address = await open('/addresses/address00000001');
  await userEvent.fill(address.screen.getByLabelText('Phone', { exact: true }), '9848012345');
  const [first, ...others] = account.addresses;
  if (first) account = { ...account, addresses: [{ ...first, pincode: '522201' }, ...others] };
  await userEvent.keyboard('{F3}');
  await expect.poll(address.path).toBe(PAGE);
  const sent = address.asked.find(({ method }) => method === 'PATCH')?.body;
  expect(sent).toMatchObject({ phone: '9848012345', pincode: '522201', place: 'Tenali' });
});
