import { listAccountGroups } from '@zarvo/native-contract/books/account-groups/account-groups';
import { updateAccountAddress } from '@zarvo/native-contract/books/accounts/account-addresses';
import { type Account, getAccount, updateAccount } from '@zarvo/native-contract/books/accounts/accounts';
import { listPlaces } from '@zarvo/native-contract/books/places/places';
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import '~/app/page.css';
import { accessibilityFaults } from '~/testing/accessibility';
import { answered, recorded } from '~/testing/answered';
import { closeApp, openApp } from '~/testing/open-app';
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

const answersWith = (account: () => Account) => [
  answered(getAccount, account),
  answered(listPlaces, { data: [] }),
  answered(listAccountGroups, { data: [] }),
  answered(updateAccount, undefined),
  answered(updateAccountAddress, undefined),
  recorded('account_types', [{ id: 't1', name: 'Customer', display_order: 1, statement: '' }]),
];
const answers = answersWith(() => ACCOUNT);

test('one key leads from an account to its ledger, and on a copy of the books no key changes it', async () => {
  const open = await openApp(PAGE, { answers });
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

  const copy = await openApp(PAGE, { answers, mode: 'managed_readonly' });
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
  const { screen, sent, path } = await openApp(`${PAGE}/addresses/address00000002`, { answers });
  const named = (label: string) => screen.getByLabelText(label, { exact: true });
  await expect.element(named('City / village')).toHaveFocus();
  await expect.element(named('State code')).toHaveAttribute('readonly');
  await userEvent.fill(named('GST number'), '36abcde1234f1z5');
  await expect.element(named('State code')).toHaveValue('36');
  await userEvent.keyboard('{F3}');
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
  await expect.element(named('Address PAN')).toHaveFocus();
  expect(path()).toBe(`${PAGE}/addresses/address00000002`);
  await userEvent.keyboard('{F3}');
  await expect.poll(path).toBe(PAGE);
  expect(sent(updateAccountAddress)).toMatchObject([
    {
      parameters: { id: 'address00000002' },
      body: { account: ACCOUNT.id, gstin: '37ABCDE1234F1Z5', state_code: '37' },
    },
  ]);
});

test.each([
  ['/accounts/add', 'Phone', '/accounts'],
  [`${PAGE}/edit`, 'Phone', PAGE],
  [`${PAGE}/addresses/address00000001`, 'Street address', PAGE],
])('Cancel at %s asks before it drops what was typed, and only then', async (address, field, after) => {
  const { screen, path, router } = await openApp(address, { answers });
  const typedField = screen.getByLabelText(field, { exact: true });
  const cancel = screen.getByRole('main').getByText('Cancel', { exact: true });
  const question = screen.getByRole('alertdialog');
  await userEvent.fill(typedField, '98480');
  await userEvent.click(cancel);
  await expect.element(question).toHaveTextContent('This screen has unsaved changes. Leave and lose them?');
  await userEvent.click(question.getByRole('button', { name: 'Cancel' }));
  await expect.element(typedField).toHaveValue('98480');
  expect(path()).toBe(address);
  await userEvent.click(cancel);
  await userEvent.click(question.getByRole('button', { name: 'Leave' }));
  await expect.poll(path).toBe(after);

  await router.navigate({ to: address });
  await expect.element(typedField).toBeVisible();
  await userEvent.click(cancel);
  await expect.poll(path).toBe(after);
  await expect.element(question).not.toBeInTheDocument();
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
  const open = (address: string) => openApp(PAGE + address, { answers: answersWith(() => account) });
  const form = await open('/edit');
  await userEvent.fill(form.screen.getByLabelText('Phone', { exact: true }), '9848012345');
  await userEvent.fill(form.screen.getByLabelText('Business name', { exact: true }), 'Ravi Kumar');
  account = { ...account, opening_balance: 5000, city: 'Repalle', display_name: 'Ravi, Repalle' };
  await userEvent.keyboard('{F3}');
  await expect.poll(form.path).toBe(PAGE);
  expect(form.sent(updateAccount)[0]?.body).toMatchObject({
    phone: '9848012345',
    opening_balance: 5000,
    display_name: 'Ravi Kumar, Repalle',
  });
  await closeApp();

  // Bills would go on with the number that his address has.
  const [tenali, ...elsewhere] = account.addresses;
  if (tenali) account = { ...account, addresses: [{ ...tenali, phone: '9848012345' }, ...elsewhere] };
  const again = await open('/edit');
  const phone = again.screen.getByLabelText('Phone', { exact: true });
  await userEvent.fill(phone, '9848012346');
  await userEvent.keyboard('{F3}');
  await expect
    .element(phone)
    .toHaveAccessibleDescription(/9848012345, which stands in the address in Tenali/);
  await userEvent.keyboard('{Pause}{F3}');
  await expect.poll(again.path).toBe(PAGE);
  await closeApp();

  const address = await open('/addresses/address00000001');
  await userEvent.fill(address.screen.getByLabelText('Phone', { exact: true }), '9848012345');
  const [first, ...others] = account.addresses;
  if (first) account = { ...account, addresses: [{ ...first, pincode: '522201' }, ...others] };
  await userEvent.keyboard('{F3}');
  await expect.poll(address.path).toBe(PAGE);
  expect(address.sent(updateAccountAddress)[0]?.body).toMatchObject({
    phone: '9848012345',
    pincode: '522201',
    place: 'Tenali',
  });
});
