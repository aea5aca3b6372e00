import { expect, test, vi } from 'vitest';
import { addressMarks, searchMarks } from './marks';

test('many marks stay in the tab, a few in the address, and both are read back', () => {
  const stored = new Map<string, string>();
  vi.stubGlobal('sessionStorage', {
    getItem: (key: string) => stored.get(key) ?? null,
    setItem: (key: string, text: string) => stored.set(key, text),
  });
  const ids = (count: number) =>
    Array.from({ length: count }, (_, place) => `account${place}`.padEnd(15, 'x'));
  expect(addressMarks(ids(200))).toEqual(ids(200));

  const all = addressMarks(ids(2_000));
  const fewer = addressMarks(ids(1_999));
  expect(all.join()).toHaveLength(2);
  expect(addressMarks(ids(2_000))).toEqual(all);
  expect(searchMarks(all)).toEqual(ids(2_000));
  expect(searchMarks(fewer)).toEqual(ids(1_999));
  expect(searchMarks('~99')).toEqual([]);
});
