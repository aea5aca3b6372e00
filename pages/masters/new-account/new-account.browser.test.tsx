/*
 * Drives the whole app in a browser, mostly by keys, through adding an account: from its own
 * address, from the list of accounts, as a first step and on behalf of a bill. The answers of the
 * books are canned, and each test puts those it needs to differ before the common ones. Checks
 * look at what the user sees, such as focus, values and descriptions, and at the requests that
 * were sent. Answers that come late, or never, show what the screen does while it waits.
 */
import { listAccountGroups } from '@zarvo/native-contract/books/account-groups/account-groups';
import {
  type Account,
  createAccount,
  getAccount,
  listAccounts,
} from '@zarvo/native-contract/books/accounts/accounts';
import { listPlaces } from '@zarvo/native-contract/books/places/places';
import { Refusal, wrongField } from '@zarvo/service/refusal';
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import '~/app/page.css';
import type { EntryReturn } from '~/runtime/navigation/entry-return';
import { accessibilityFaults } from '~/testing/accessibility';
import { type Answered, answered, lateAnswer, recorded } from '~/testing/answered';
import { openApp } from '~/testing/open-app';
import { sampleAccount } from '../testing/sample-account';

/**
 * Customer stands neither first nor last, so a test that finds it chosen can't pass merely because
 * the screen took the end of the list.
 */
const TYPES = ['Bank', 'Customer', 'Expense'].map((name, place) => ({
  ...{ id: name, name, display_order: place, statement: '' },
}));
const NEW_ID = 'account00000001';
const TAKEN = 'Another account already has the ledger name Rama Rao, Guntur.';

/**
 * A test that needs another answer for one of these calls lists it ahead of this array, and relies
 * on the earlier entry being used.
 */
const BOOKS: Answered[] = [
  recorded('account_types', TYPES),
  answered(listPlaces, { data: [{ id: 'p', name: 'GUNTUR' }] }),
  answered(listAccountGroups, { data: [] }),
  answered(createAccount, { data: NEW_ID }),
  answered(getAccount, sampleAccount({ id: NEW_ID, display_name: 'Rama Rao' })),
];

// Any screen can ask for a party; this one needs no answers of its own.
const CALLER = '/settings/keyboard';

test('an account is added by keys alone; what is wrong stands beside its field and nothing typed is lost', async () => {
  // The first save is refused because of the ledger name and the next one accepted, which lets one
  // test go through both.
  let taken = true;
  const { screen, sent, path } = await openApp('/accounts/add', {
    answers: [
      answered(createAccount, () => {
        if (!taken) return { data: NEW_ID };
        taken = false;
        return wrongField('display_name', TAKEN);
      }),
      ...BOOKS,
    ],
  });
  const named = (label: string) => screen.getByLabelText(label, { exact: true });
  await expect.element(named('Account name')).toHaveFocus();
  // Three letters and Enter are enough for the town. The list has it as GUNTUR, and the field is
  // to show it as Guntur.
  await userEvent.keyboard('Rama Rao{Enter}gun{Enter}');
  await expect.element(named('City / town')).toHaveValue('Guntur');
  await userEvent.keyboard('{Enter}');
  await expect.element(screen.getByRole('dialog', { name: 'Account type' })).toBeVisible();
  // Most accounts are customers. What one brings along he mostly owes, and he mostly lives next door.
  await userEvent.keyboard('{Enter}');
  await expect.element(named('Account type')).toHaveTextContent('Customer');
  await expect.element(named('Balance side')).toHaveValue('debit');
  await userEvent.keyboard('0.05{Enter}');
  await expect.element(named('State code')).toHaveValue('37');
  // A single digit must be stopped by the form itself: the count of requests at the end leaves no
  // room for one sent here.
  await userEvent.fill(named('State code'), '3');
  await userEvent.keyboard('{F3}');
  await expect.element(named('State code')).toHaveAccessibleDescription(/^Enter a 2-digit state code/);
  // The 37 has to replace the 3 and not follow it, as the saved address is expected to hold
  // exactly 37. This save reaches the books and meets the refusal, which must bring the focus to
  // the ledger name.
  await userEvent.keyboard('37{F3}');
  await expect.element(named('Ledger name')).toHaveFocus();
  await expect.element(named('Ledger name')).toHaveAccessibleDescription(TAKEN);
  // F3 is pressed twice on purpose: the second press must not add the account again.
  await userEvent.keyboard('Rama Rao, Brodipet{F3}{F3}');

  await expect.poll(path).toBe(`/accounts/${NEW_ID}`);
  // The first request is the refused one and is skipped; the second is the one that saved.
  // Anything in the rest would be a double save.
  const [, saved, ...more] = sent(createAccount);
  expect(more).toEqual([]);
  expect(saved?.body).toMatchObject({
    legal_name: 'Rama Rao',
    display_name: 'Rama Rao, Brodipet',
    city: 'Guntur',
    area: 'GUNTUR',
    account_type: 'Customer',
    opening_balance: 0.05,
    opening_balance_type: 'debit',
    addresses: [{ place: 'Guntur', state_code: '37' }],
  });
});

test('what is typed behind a town waits for the list of towns', async () => {
  // This answer stays open until the test resolves it, so the order of typing and arrival is
  // certain.
  const places = lateAnswer<{ data: { id: string; name: string }[] }>();
  const { screen } = await openApp('/accounts/add', {
    answers: [answered(listPlaces, () => places.promise), ...BOOKS],
  });
  const named = (label: string) => screen.getByLabelText(label, { exact: true });
  await expect.element(named('Account name')).toHaveFocus();
  // All of this is typed while no town can be found yet. The keys behind the town must neither be
  // lost nor land in the wrong field.
  await userEvent.keyboard('Rama Rao{Enter}gun{Enter}{Enter}cust{Enter}');
  places.resolve({ data: [{ id: 'p', name: 'GUNTUR' }] });
  await expect.element(named('Account type')).toHaveTextContent('Customer');
  await expect.element(named('City / town')).toHaveValue('Guntur');
});

test('a new account is in the list at once, before that has come anew', async () => {
  // Only the first reading of the list gets an answer, with Sita alone in it; every later one
  // stays pending for good. If Rama Rao shows up in the list, it can't have come from a reread.
  const lists = [Promise.resolve([sampleAccount({ id: 'account00000002', display_name: 'Sita' })])];
  const { screen } = await openApp('/accounts', {
    answers: [answered(listAccounts, () => lists.pop() ?? lateAnswer<Account[]>().promise), ...BOOKS],
  });
  await expect.element(screen.getByText('Sita').first()).toBeVisible();
  await userEvent.keyboard('{F9}');
  await expect.element(screen.getByLabelText('Account name', { exact: true })).toHaveFocus();
  await userEvent.keyboard('Rama Rao{Enter}gun{Enter}{Enter}cust{Enter}{F3}');
  await expect.element(screen.getByRole('heading', { name: 'Rama Rao' })).toHaveFocus();
  // These keys lead back to the list of accounts, where the old entry and the new one must now
  // stand together.
  await userEvent.keyboard('{Alt>}2{/Alt}a');
  await expect.element(screen.getByText('Sita').first()).toBeVisible();
  await expect.element(screen.getByText('Rama Rao').first()).toBeVisible();
});

test('all that a GST number needs is marked at once, with the reason', async () => {
  const { screen, sent } = await openApp('/accounts/add', { answers: BOOKS });
  const named = (label: string) => screen.getByLabelText(label, { exact: true });
  await expect.element(named('Account name')).toHaveFocus();
  await userEvent.keyboard('Ravi{Enter}gun{Enter}{Enter}cust{Enter}');
  // The number is filled in while the business name, street and pincode are still empty, so that
  // one save has several faults to report.
  await userEvent.fill(named('GST number'), '37AAAAA0000A1Z5');
  await userEvent.keyboard('{F3}');
  // The focus goes to the first of the faulty fields, while the others are marked at the same
  // time.
  await expect.element(named('Business name')).toHaveFocus();
  for (const label of ['Business name', 'Street address']) {
    await expect.element(named(label)).toHaveAccessibleDescription('Needed with a GST number');
  }
  await expect.element(named('Pincode')).toHaveAccessibleDescription('Enter a 6-digit pincode');
  // The faults are found before anything is sent, so the books get no request at all.
  expect(sent(createAccount)).toEqual([]);
});

test('help beside a field closes where it leads elsewhere, and F3 saves while it is open', async () => {
  const { screen, path } = await openApp('/accounts/add', { answers: BOOKS });
  const named = (label: string) => screen.getByLabelText(label, { exact: true });
  // A locator searches only when it is used, so it can be made before the dialog exists and serves
  // for both openings.
  const help = screen.getByRole('dialog', { name: 'Help with State code' });
  await expect.element(named('Account name')).toHaveFocus();
  await userEvent.keyboard('Rama Rao{Enter}gun{Enter}{Enter}cust{Enter}');
  await userEvent.click(named('State code'));
  // Going back one stop from the field reaches its help, which then opens.
  await userEvent.keyboard('{Shift>}{Tab}{/Shift}');
  await expect.element(help).toBeVisible();
  // The entry chosen in the help leads to the GST number. The dialog has to close by itself, or it
  // would stay open beside a field that it doesn't belong to.
  await userEvent.keyboard('{ArrowDown}{Enter}');
  await expect.element(named('GST number')).toHaveFocus();
  await expect.element(help).not.toBeInTheDocument();
  await userEvent.click(named('State code'));
  await userEvent.keyboard('{Shift>}{Tab}{/Shift}');
  await expect.element(help).toBeVisible();
  // The save key has to work from inside the open help; the changed path shows that the account
  // was added.
  await userEvent.keyboard('{F3}');
  await expect.poll(path).toBe(`/accounts/${NEW_ID}`);
});

test('types that cannot be read leave the form as it stands, and say why', async () => {
  const { screen, asked } = await openApp('/accounts/add', {
    answers: [recorded('account_types', new Refusal(400, 'Busy.')), ...BOOKS],
  });
  const name = screen.getByLabelText('Account name', { exact: true });
  await expect.element(name).toHaveFocus();
  await userEvent.keyboard('Rama Rao');
  await expect.element(screen.getByText('Busy.')).toBeVisible();
  await expect.element(name).toHaveValue('Rama Rao');
  // Some repeats after a refusal are allowed, but the bound fails a screen that keeps asking
  // without end.
  expect(asked.filter(({ path }) => path.includes('account_types')).length).toBeLessThan(5);
});

test('as a first step it waits for the usual type, and what is typed meanwhile is not lost', async () => {
  // The placeholder is replaced as soon as the promise below is made, since a promise runs its
  // executor at once. The test can therefore call it later to let the types arrive.
  let answerTypes = () => {};
  const types = new Promise<typeof TYPES>(resolve => {
    answerTypes = () => resolve(TYPES);
  });
  const { router, screen, asked } = await openApp(CALLER, {
    answers: [recorded('account_types', () => types), ...BOOKS],
  });
  await router.navigate({ to: '/accounts/add', state: { firstStep: 'account' } });
  await expect.element(screen.getByRole('heading', { name: 'Add account' })).toBeVisible();
  // Only when the types have been asked for, and not answered, does the missing name field below
  // prove that the screen is waiting for them.
  await expect.poll(() => asked.some(({ path }) => path.includes('account_types'))).toBe(true);
  const name = screen.getByLabelText('Account name', { exact: true });
  expect(name.elements()).toEqual([]);
  // No field exists to take these letters yet. They must be kept and put into the account name
  // once the form appears.
  await userEvent.keyboard('Sita');
  answerTypes();
  await expect.element(name).toHaveValue('Sita');
  await expect.element(screen.getByLabelText('Account type', { exact: true })).toHaveTextContent('Customer');
});

test('for a bill it starts with what the bill knows, and goes back as its party', async () => {
  const tooLong = 'At most 100 characters.';
  // The decrement comes after the comparison: the first call compares 1 and is refused, the second
  // compares 0 and succeeds.
  let refusals = 1;
  const answers = [
    answered(createAccount, () =>
      refusals-- > 0 ? wrongField('addresses.0.address_1', tooLong) : { data: NEW_ID },
    ),
    ...BOOKS,
  ];
  const { router, screen, sent } = await openApp(CALLER, { answers });
  // The opening navigation must have settled before the next one begins, so that the two don't
  // cross.
  await expect.poll(() => router.state.status).toBe('idle');
  const entryReturn: EntryReturn = {
    href: CALLER,
    target: { field: 'party' },
    name: 'Sita',
    partyType: 'Customer',
    party: { place: 'Guntur', phone: '', gstin: '', state_code: '37', pan: '', aadhaar: '' },
  };
  await router.navigate({ to: '/accounts/add', state: { entryReturn } });
  // The ledger name is made up of the name and the place that the bill supplied; nothing has been
  // typed so far.
  await expect.element(screen.getByLabelText('Ledger name', { exact: true })).toHaveValue('Sita, Guntur');
  await expect.element(screen.getByLabelText('Account type', { exact: true })).toHaveTextContent('Customer');
  expect(await accessibilityFaults('main')).toEqual([]);
  await userEvent.keyboard('{F3}');
  const street = screen.getByLabelText('Street address', { exact: true });
  // The refusal names its field by a path into the request, addresses.0.address_1, and the form
  // must find the matching input for it.
  await expect.element(street).toHaveFocus();
  await expect.element(street).toHaveAccessibleDescription(tooLong);
  await userEvent.keyboard('{F3}');
  // The new account's id travels back in the navigation state, on the address that the bill gave
  // as its return.
  await expect.poll(() => router.state.location.state.entryAdded).toMatchObject({ account: NEW_ID });
  expect(router.state.location.pathname).toBe(CALLER);
  // This is the refused request. It shows that what the bill knew was in the form from the first
  // save on.
  expect(sent(createAccount)[0]?.body).toMatchObject({
    account_type: 'Customer',
    addresses: [{ place: 'Guntur', state_code: '37' }],
  });
});

test('a GSTIN that was misread on a photo is corrected together with the PAN in it', async () => {
  const { router, screen } = await openApp(CALLER, { answers: BOOKS });
  await expect.poll(() => router.state.status).toBe('idle');
  // The PAN is the third to twelfth character of the GSTIN: 37, then AAAPI1111A, then 1ZP. The two
  // must agree here for the correction to carry over.
  const read = { gstin: '37AAAPI1111A1ZP', state_code: '37', pan: 'AAAPI1111A', aadhaar: '' };
  const entryReturn: EntryReturn = {
    ...{ href: CALLER, target: { field: 'party' }, name: 'Sita', partyType: 'Customer' },
    party: { place: 'Guntur', phone: '', ...read },
  };
  await router.navigate({ to: '/accounts/add', state: { entryReturn } });
  const named = (label: string) => screen.getByLabelText(label, { exact: true });
  await userEvent.click(named('GST number'));
  // Eight steps left from the end of 15 characters put the cursor behind the seventh, the misread
  // I. Backspace removes it and L takes its place, so only one character changes.
  await userEvent.keyboard(`{End}${'{ArrowLeft}'.repeat(8)}{Backspace}L`);
  await expect.element(named('GST number')).toHaveValue('37AAAPL1111A1ZP');
  await expect.element(named('Address PAN')).toHaveValue('AAAPL1111A');
});
