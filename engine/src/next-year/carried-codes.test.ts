/*
 * Checks that tax codes corrected in the old year reach a new year that exists already. Each test
 * makes the new books first and corrects afterwards, so that a code can only arrive through
 * `followYear` and not with the opening.
 */
import { type BooksDatabase, run, tuples, value } from '@zarvo/service/database';
import { expect, test } from 'vitest';
import { followYear, forgetCarried } from '../../testing/follow-year';
import { nextBooks } from '../../testing/next-books';
import { correctPartyGstin } from '../accounts/save-address';
import { openSample } from '../sample/open-sample';
import { Change } from '../writing/change';

const [RIGHT, OTHER] = ['37AAAPL1111A1ZP', '36BBBPL2222B1ZF'];

function correct(books: BooksDatabase, addresses: readonly string[], gstin: string): void {
  for (const address of addresses) correctPartyGstin(new Change(books), address, gstin);
}

test('a GSTIN that is corrected in the old year is the new year’s, unless that has corrected it itself', () => {
  const { database: old } = openSample();
  const next = nextBooks(old);
  const registered = tuples<[string]>(old, "SELECT id FROM accounts_addresses WHERE gstin <> '' ORDER BY id");
  const [first = '', second = '', third = ''] = registered.flat();
  const unknown = value<string>(old, "SELECT id FROM accounts_addresses WHERE gstin = ''") ?? '';
  // Reads the new year afresh on each call, always in the order first, second, third, unknown.
  const gstins = () =>
    [first, second, third, unknown].map(id =>
      value<string>(next, 'SELECT gstin FROM accounts_addresses WHERE id = ?', id),
    );
  const [, , untouched] = gstins();

  correct(next, [second], OTHER);
  correct(old, [first, second, unknown], RIGHT);
  followYear(next, old);
  // The first was corrected only in the old year and follows it; the second keeps the new year's
  // own OTHER; the third was touched by nobody; the last had no GSTIN and gets one.
  expect(gstins()).toEqual([RIGHT, OTHER, untouched, RIGHT]);
  // The state comes along with the GSTIN: 37 is how RIGHT begins.
  expect(value(next, 'SELECT state_code FROM accounts_addresses WHERE id = ?', first)).toBe('37');

  // A year that was made before codes were followed has what came over until somebody changes it.
  forgetCarried(next);
  // Both years hold RIGHT for this address by now, so OTHER in the new year can only come from
  // this correction.
  correct(old, [first], OTHER);
  followYear(next, old);
  expect(gstins()[0]).toBe(OTHER);
});

test('HSN codes and states that March needed to be filed are there in April', () => {
  const { database: old, masters } = openSample();
  const next = nextBooks(old);
  const { freight } = masters.charges;
  run(old, "UPDATE stock_groups SET hsn = '38089340'");
  run(old, "UPDATE stock SET hsn = '996791' WHERE id = ?", freight.id);
  run(old, "UPDATE accounts_addresses SET state_code = '29' WHERE gstin = ''");
  followYear(next, old);
  // A single distinct row shows that no stock group was left with another code.
  expect(tuples(next, 'SELECT DISTINCT hsn FROM stock_groups')).toEqual([['38089340']]);
  expect(value(next, 'SELECT hsn FROM stock WHERE id = ?', freight.id)).toBe('996791');
  const states = "SELECT DISTINCT state_code FROM accounts_addresses WHERE gstin = ''";
  expect(tuples(next, states)).toEqual([['29']]);
});
