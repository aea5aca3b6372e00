/*
 * Pins which ids are drawn from the answer to a save, in which order, and that empty texts and
 * missing answers yield none.
 */
import { expect, test } from 'vitest';
import { savedDocumentIds } from './saved-documents';

test.each([
  ['invoice', { data: { invoiceID: 'a', invoiceIDs: ['b', ''] }, invoiceID: 'c' }, ['a', 'b', 'c']],
  ['invoice', { data: 'a' }, []],
  ['voucher', { data: ['a', 'b'] }, ['a', 'b']],
  ['note', { data: 'a' }, ['a']],
  ['note', undefined, []],
] as const)('the ids in the answer to a saved %s', (kind, answer, ids) => {
  expect(savedDocumentIds(kind, answer)).toEqual(ids);
});
