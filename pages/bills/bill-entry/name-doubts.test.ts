/*
 * Checks when findNameDoubts asks about a typed name that belongs to a saved account with a GSTIN.
 * Each row changes a few fields of one blank cash bill and expects either exactly that doubt or
 * none.
 */
import { BLANK_PARTY } from '@zarvo/bill-model/bill-draft';
import { blankBillLine } from '@zarvo/bill-model/bill-line';
import { expect, test } from 'vitest';
import { blankAddress } from '~/masters/account-addresses';
import { sampleAccount } from '~/masters/testing/sample-account';
import { findNameDoubts } from './name-doubts';

const GSTIN = '37ABCDE1234F1Z5';
const REGISTERED = sampleAccount({
  display_name: 'Ravi Agencies, Tenali',
  trade_name: 'Ravi Agencies',
  legal_name: 'K Ravi',
  addresses: [{ ...blankAddress, id: 'home', account: 'ravi', gstin: GSTIN }],
});
const FARMER = sampleAccount({ id: 'sita', display_name: 'Sita', legal_name: 'Sita' });
const BILL = { name: '', gstin: '', account_id: '', shop: GSTIN, mode: 'quantity' } as const;

// A name counts in any case and with outer spaces, but only as a whole: "ravi" alone matches none
// of the three names of the account. The last four rows each switch off one condition by a GSTIN,
// a chosen account, a shop without GSTIN or a typed line total.
test.each([
  [true, { name: 'RAVI agencies' }],
  [true, { name: 'ravi agencies, tenali' }],
  [true, { name: ' k ravi' }],
  [false, { name: 'ravi' }],
  [false, { name: 'sita' }],
  [false, { name: 'K Ravi', gstin: GSTIN }],
  [false, { name: 'K Ravi', account_id: REGISTERED.id }],
  [false, { name: 'K Ravi', shop: '' }],
  [false, { name: 'K Ravi', mode: 'line_total' as const }],
])('whether a buyer with a GSTIN was only typed: %s for %o', (isAsked, changes) => {
  // The shop's GSTIN and the line's mode go into other arguments, so only the rest may reach the
  // party.
  const { shop, mode, ...party } = { ...BILL, ...changes };
  const doubts = findNameDoubts(
    { payment_mode: 'cash', party: { ...BLANK_PARTY, ...party } },
    [{ ...blankBillLine(), calculation_mode: mode }],
    { places: [], accounts: [FARMER, REGISTERED], gstin: shop },
  );
  const text = `“${changes.name.trim()}” is a saved account with a GSTIN. Choose it by F2, or save again to keep the name.`;
  expect(doubts).toEqual(isAsked ? [{ text, at: 'party' }] : []);
});
