/*
 * Checks the pure functions behind the new-account form: plain values go in and the returned state
 * is compared, with no page opened. Several tests chain their calls, each taking the state the
 * last one returned, because what a later change does depends on what was typed before it.
 */
import { expect, test } from 'vitest';
import { applyAccountPatch, blankAccount } from '../account-entry/account-patch';
import { changeNewAccount, chooseType, startNewAccount } from './model';

const party = {
  place: 'GUNTUR',
  phone: '9848012345',
  gstin: '37abcde1234f1z5',
  state_code: '37',
  pan: '',
  aadhaar: '',
};
/**
 * The two spaces in the name matter: `legal_name` keeps them, the ledger name built from it has
 * one.
 */
const entry = { href: '/', target: { field: 'party' }, name: 'Rama  Rao', party } as const;

test('the ledger name follows what it is built from until it is typed, and again once it is cleared', () => {
  const built = applyAccountPatch(blankAccount, {
    salutation: 'Sri',
    legal_name: 'Rama  Rao',
    city: 'Guntur',
  });
  expect(built).toMatchObject({ display_name: 'Sri Rama Rao, Guntur', area: 'GUNTUR' });
  // Differs from the built name only in its capitals, so it still counts as built and the new city
  // replaces it.
  const moved = applyAccountPatch({ ...built, display_name: 'sri rama rao, guntur' }, { city: 'Tenali' });
  expect(moved).toMatchObject({ display_name: 'Sri Rama Rao, Tenali', area: 'TENALI' });

  const typed = applyAccountPatch(moved, { display_name: 'RAMA RAO OF TENALI', area: 'WARD 5' });
  expect(applyAccountPatch(typed, { city: 'Repalle' })).toMatchObject({
    display_name: 'RAMA RAO OF TENALI',
    area: 'WARD 5',
  });
  const cleared = applyAccountPatch(typed, { display_name: '' });
  expect(applyAccountPatch(cleared, { city: 'Repalle' }).display_name).toBe('Sri Rama Rao, Repalle');
});

test('a bill fills in what it knows of its party', () => {
  expect(startNewAccount(entry, 'Customer')).toMatchObject({
    account: {
      legal_name: 'Rama  Rao',
      display_name: 'Rama Rao, Guntur',
      area: 'GUNTUR',
      phone: '9848012345',
    },
    // The form shows one telephone number, that of the account, so the address has none.
    address: { place: 'Guntur', phone: '', gstin: '37ABCDE1234F1Z5', state_code: '37' },
    withAddress: true,
  });
});

// Columns: address as printed, first line, second line. In the second row 60 + 2 + 36 = 98
// characters fit before the last comma, so it breaks there. The third has no comma and breaks at
// its space; the fourth has neither and is cut at 100, leaving 17.
test.each([
  ['Main Road, Tenali', 'Main Road, Tenali', ''],
  [
    `${'x'.repeat(60)}, ${'y'.repeat(36)}, ${'z'.repeat(40)}`,
    `${'x'.repeat(60)}, ${'y'.repeat(36)}`,
    'z'.repeat(40),
  ],
  [`${'x'.repeat(60)} ${'y'.repeat(50)}`, 'x'.repeat(60), 'y'.repeat(50)],
  ['x'.repeat(117), 'x'.repeat(100), 'x'.repeat(17)],
])('the address %s has room in two lines', (printed, address_1, address_2) => {
  const started = startNewAccount({ ...entry, party: { ...party, address_1: printed } }, 'Supplier');
  expect(started.address).toMatchObject({ address_1, address_2 });
});

test('the type brings its usual address until one is typed; the city alone is none', () => {
  const named = changeNewAccount(startNewAccount(undefined, ''), { city: 'Guntur' });
  expect(named.address.place).toBe('Guntur');
  const bank = chooseType(named, 't1', 'Bank');
  expect(bank).toMatchObject({ withAddress: true, account: { account_type: 't1' } });
  expect(chooseType(bank, 't2', 'Expense').withAddress).toBe(false);
  // A pincode alone makes the address a typed one, which a type without a usual address must not
  // hide.
  const begun = { ...bank, address: { ...bank.address, pincode: '522002' } };
  expect(chooseType(begun, 't2', 'Expense').withAddress).toBe(true);
});
