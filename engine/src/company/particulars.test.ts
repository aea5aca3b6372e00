/*
 * Checks that the state code among the company's particulars must match the start of its GSTIN: 29
 * and an empty code are refused, 37 is accepted.
 */
import { expect, test } from 'vitest';
import { answeringBooks } from '../../testing/answering-books';
import { openNewYear } from '../../testing/test-engine';
import * as company from './routes';

test("the company's state is that of its GSTIN", async () => {
  const books = answeringBooks(openNewYear(), [company]);
  for (const state_code of ['29', '']) {
    await expect(books.write('PUT', 'company-particulars', { state_code })).rejects.toThrow(
      'Type 37: the GSTIN begins with it.',
    );
  }
  await books.write('PUT', 'company-particulars', { state_code: '37' });
});
