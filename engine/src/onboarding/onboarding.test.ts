/*
 * Follows the first steps of a shop through the paths for company and onboarding. The first test
 * goes from empty books to the finished state, and its calls build on one another. The others
 * cover a repeated or refused set-up and a shop that already has bills.
 */
import { value } from '@zarvo/service/database';
import { expect, test } from 'vitest';
import { answeringBooks } from '../../testing/answering-books';
import { openNewYear } from '../../testing/test-engine';
import * as company from '../company/routes';
import { draftInvoice } from '../sample/draft-invoice';
import { openSample } from '../sample/open-sample';
import { saveInvoice } from '../sample/save-invoice';
import { Change } from '../writing/change';
import * as onboarding from './routes';

function openNewCompany() {
  const database = openNewYear();
  return { database, ...answeringBooks(database, [company, onboarding]) };
}

test('leads a new company from its details to its own shortcuts', async () => {
  const { database, read, write } = openNewCompany();
  const status = async () => (await read('onboarding')).data;
  const nothing = { details: false, account: false, item: false, bill: false, finished: false };
  // The place isn't among the missing, so new books come with one; the blank saved below takes it
  // away.
  expect(await status()).toEqual({
    active: true,
    steps: nothing,
    books: false,
    first_bill: '',
    missing: ['address_1', 'pincode', 'mobile'],
    categories: ['PESTICIDES', 'FERTILIZERS', 'SEEDS', 'NUTRIENTS', 'GENERAL'],
  });

  const details = { address_1: '12 Main Road', pincode: '522001', mobile: '9848012345' };
  await write('PUT', 'company-particulars', { ...details, place: ' ' });
  await write('POST', 'onboarding/books', { categories: ['SEEDS', 'GENERAL'] });
  // Making the books completes no step: the accounts made with them include none of a customer, no
  // item is there, and the details still lack a place.
  expect(await status()).toMatchObject({ books: true, missing: ['place'], steps: nothing });
  // What the owner puts in has to stand against what the shop has.
  const side = 'SELECT opening_balance_type FROM accounts_master WHERE display_name = ?';
  expect(['Capital', 'Cash'].map(name => value(database, side, name))).toEqual(['credit', 'debit']);
  await write('PUT', 'company-particulars', { place: 'Guntur' });
  // Sending the place alone leaves the other particulars as they were.
  expect(await status()).toMatchObject({ missing: [], steps: { ...nothing, details: true } });

  await write('POST', 'onboarding/finish');
  expect(await status()).toMatchObject({ active: false, steps: { finished: true } });
});

test('a call that is sent again after a failure makes no second set of books', async () => {
  const { database, write } = openNewCompany();
  const count = (table: string) => value(database, `SELECT count(*) FROM ${table}`);
  // Four tables that a second set of books would make longer.
  const counts = () => ['accounts_master', 'document_series', 'gst_accounts', 'stock'].map(count);
  const categories = ['PESTICIDES'];
  await write('POST', 'onboarding/books', { categories });
  const first = counts();
  await write('POST', 'onboarding/books', { categories });
  expect(counts()).toEqual(first);
  // One name is known and the other isn't. The unchanged counts show that nothing was made for the
  // known one either.
  const unknown = write('POST', 'onboarding/books', { categories: ['SEEDS', 'TOYS'] });
  await expect(unknown).rejects.toMatchObject({ status: 400 });
  expect(counts()).toEqual(first);
});

test('knows the first sale bill of a shop at work', async () => {
  const { database, masters, random } = openSample();
  const change = new Change(database);
  // The purchase is left out, and the first of two sales is taken. Both have the same date, so the
  // order of entry has to decide.
  const [, first] = (['PIN', 'SIN', 'SIN'] as const).map(type =>
    saveInvoice(change, masters, draftInvoice(database, random, masters, type, '2025-05-01')),
  );
  expect((await answeringBooks(database, [onboarding]).read('onboarding')).data).toMatchObject({
    active: false,
    steps: { account: true, item: true, bill: true },
    first_bill: first,
  });
});
