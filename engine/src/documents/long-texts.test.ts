/*
 * Posts an overlong text to four kinds of documents and expects each to refuse it with status 400,
 * naming the field by its dotted path.
 */
import { expect, test } from 'vitest';
import { answeringBooks } from '../../testing/answering-books';
import { openNewYear } from '../../testing/test-engine';
import { AREAS } from '../areas';

/**
 * Seven characters 3,000 times over: 21,000, which has to exceed the limit of each field tried
 * below.
 */
const LONG = 'Guntur '.repeat(3000);

test.each([
  ['outward-invoice', { party: { name: LONG } }, 'party.name'],
  ['notes', { items: [{ description: LONG }] }, 'items.0.description'],
  ['accounting-vouchers', { narration: LONG }, 'narration'],
  ['inventory-movements', { party_name: LONG }, 'party_name'],
])('%s takes no text that would fill every list', async (path, body, field) => {
  const books = answeringBooks(openNewYear(), AREAS);
  await expect(books.write('POST', path, body)).rejects.toMatchObject({
    status: 400,
    data: { [field]: { message: expect.stringMatching(/^at most [\d,]+ characters$/) } },
  });
});
