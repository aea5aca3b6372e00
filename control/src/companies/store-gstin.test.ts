/*
 * Follows one company's GSTIN through a chain of corrections, in which each call depends on the
 * number that the last one left.
 */
import { makeEmptyBooks } from '@zarvo/engine/new-books';
import { expect, test } from 'vitest';
import { call } from '../../testing/client';
import { openShop, registerDevice } from '../../testing/shop';
import { addYear } from './years';

test('a GSTIN that no taxpayer can have is corrected until it is right, and stays from then on', async () => {
  const shop = await openShop();
  const counter = await registerDevice(shop, shop.owner, 'Counter');
  const url = `${shop.storeUrl}/gstin`;
  const correct = async (gstin: string) => {
    const { status, json } = await call('PUT', url, counter.headers, { gstin });
    return status < 300 ? 'done' : json.message;
  };
  // With a single year the state digits aren't compared.
  expect(await correct('37abcde1234f1z5')).toBe('done');

  const next = { start: '2027-04-01', end: '2028-03-31' };
  const company = { name: 'Asha', legalName: 'Asha', place: 'Guntur', gstin: '37ABCDE1234F1Z5' };
  const books = makeEmptyBooks({ ...company, fyStart: next.start, fyEnd: next.end });
  // A second year ties the company to state 37, so the number below that begins with 36 is
  // refused.
  addYear(shop.control, shop.store, next, books);
  expect(await correct('36ABCDE1234F1Z1')).toContain('begin with these digits');

  expect(await correct('37ABCDE1234F1ZZ')).toBe('done');
  // The same number again passes as no change, before the rule that refuses to replace a sound
  // number is reached.
  expect(await correct('37ABCDE1234F1ZZ')).toBe('done');
  expect(await correct('37ABCDE1234F1Z5')).toContain('cannot be changed');
  expect((await call('GET', url, counter.headers)).json).toEqual({ gstin: '37ABCDE1234F1ZZ' });
});
