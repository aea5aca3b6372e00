/*
 * Makes ids at equal, earlier and later times, and expects them well formed, distinct and already
 * sorted in the order of making.
 */
import { isRecordId } from '@zarvo/native-contract/identifier';
import { expect, test } from 'vitest';
import { newRecordId } from './record-id';

test('ids rise in the order of their records, whatever the clock does', () => {
  const now = Date.now();
  const ids = [now, now, now, now - 5000, now + 1, now].map(time => newRecordId(time));
  expect(ids.every(isRecordId)).toBe(true);
  expect(new Set(ids).size).toBe(ids.length);
  expect([...ids].sort()).toEqual(ids);
});
