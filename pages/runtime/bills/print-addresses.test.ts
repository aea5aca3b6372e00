/*
 * Compares whole addresses: the usual 'a4' is left out, a count of 0 stays, and a slash within an
 * id becomes %2F.
 */
import { expect, test } from 'vitest';
import { ewbPrintViewUrl, printViewUrl } from './print-addresses';

const VIEWS = '/api/zarvo/invoice/print-view';

test.each([
  [
    printViewUrl(['a b', 'c'], { page_size: 'half', paper: 'a4', number_of_copies: 0 }),
    '/a%20b/c?page_size=half&number_of_copies=0',
  ],
  [printViewUrl(['a'], { paper: 'a5' }), '/a?paper=a5'],
  [printViewUrl(['a']), '/a'],
  [ewbPrintViewUrl('a/b'), '/ewb/a%2Fb'],
])('%s', (address, end) => {
  expect(address).toBe(VIEWS + end);
});
