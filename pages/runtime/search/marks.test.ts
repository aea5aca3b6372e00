/*
 * Checks how marks move between the address and the two storages. Long lists are swapped for a
 * short name, which is looked up in the tab's storage first and then in the one that tabs share.
 */
import { expect, test, vi } from 'vitest';
import { addressMarks, searchMarks, shareMarks } from './marks';

function storage() {
  const stored = new Map<string, string>();
  return {
    getItem: (key: string) => stored.get(key) ?? null,
    setItem: (key: string, text: string) => stored.set(key, text),
  };
}

/**
 * Each id has 15 characters and counts as 24 with its surroundings: 200 ids make 4,800 and stay in
 * the address, 2,000 make 48,000 and exceed the limit of 6,000.
 */
const ids = (count: number) => Array.from({ length: count }, (_, place) => `account${place}`.padEnd(15, 'x'));

test('many marks stay in the tab, a few in the address, and both are read back', () => {
  vi.stubGlobal('sessionStorage', storage());
  vi.stubGlobal('localStorage', storage());
  expect(addressMarks(ids(200))).toEqual(ids(200));

  const all = addressMarks(ids(2_000));
  const fewer = addressMarks(ids(1_999));
  expect(all.join().length).toBeLessThan(20);
  expect(addressMarks(ids(2_000))).toEqual(all);
  expect(searchMarks(all)).toEqual(ids(2_000));
  expect(searchMarks(fewer)).toEqual(ids(1_999));
  expect(searchMarks('~99')).toEqual([]);
});

test('a copied link marks the same rows in another tab, and one that nobody copied none', () => {
  vi.stubGlobal('localStorage', storage());
  vi.stubGlobal('sessionStorage', storage());
  const copied = addressMarks(ids(2_000));
  const open = addressMarks(ids(1_000));
  const choices = new URLSearchParams({ sel: JSON.stringify(copied) });
  expect(shareMarks(`http://app.localhost/accounts?${choices}`)).toBe(true);
  expect(shareMarks('http://app.localhost/accounts?sel=%5B%22account1%22%5D')).toBe(false);

  // A fresh sessionStorage beside the same localStorage plays the other tab; only the shared list
  // can be found there.
  vi.stubGlobal('sessionStorage', storage());
  addressMarks(ids(700));
  expect(searchMarks(copied)).toEqual(ids(2_000));
  expect(searchMarks(open)).toEqual([]);
});
