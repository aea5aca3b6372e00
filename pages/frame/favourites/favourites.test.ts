/*
 * Pins the rules for favourites without rendering anything: which stored texts are accepted, when
 * two addresses count as one screen, what an address keeps and where a title comes from. The tests
 * of the menu build its real search index, so they also fail when a default or an expected title
 * no longer matches the menu.
 */
import { expect, test } from 'vitest';
import { buildMenuPads } from '~/runtime/menu/build-menu-pads';
import { buildMenuSearchIndex } from '~/runtime/menu/menu-search';
import { reportCatalog } from '~/runtime/menu/report-catalog';
import {
  favouriteAddress,
  favouriteScreenTitle,
  parseFavourites,
  READERS_DEFAULTS,
  upsertFavourite,
} from './favourites';

const texts = { name: ' Mine ', description: '', screen: '' };

// Only a stored `[]` is an emptied list; null, broken JSON and an object give the defaults. In the
// last row `1` is no record, `a` has a blank name and the address of `b` lacks the leading stroke,
// so `C` alone is left.
test.each([
  [null, ['New Bill', 'View Bills']],
  ['{bad', ['New Bill', 'View Bills']],
  ['{}', ['New Bill', 'View Bills']],
  ['[]', []],
  [
    '[1,{"id":"a","to":"//x","name":" "},{"id":"b","to":"x","name":"B"},{"id":"c","to":"/c","name":"C"}]',
    ['C'],
  ],
])('%s is read as %j', (text, names) => {
  expect(parseFavourites(text).map(({ name }) => name)).toEqual(names);
});

test('a screen is one favourite whatever the order of its choices, and there are as many as letters', () => {
  const one = upsertFavourite([], undefined, { ...texts, to: '/r?b=2&a=1' });
  // Both addresses sort to `/r?a=1&b=2`, so the first entry is found without an id. It keeps its
  // id and takes the new name and address.
  const same = upsertFavourite(one, undefined, { ...texts, name: 'Again', to: '/r?a=1&b=2' });
  expect(same).toEqual([{ ...one[0], name: 'Again', to: '/r?a=1&b=2' }]);
  expect(upsertFavourite(one, undefined, { ...texts, to: '/r/?b=2&a=1' })).toHaveLength(1);
  const full = Array.from({ length: 26 }, (_, place) => ({ ...texts, id: `f${place}`, to: `/${place}` }));
  // `toBe` asks for the very same array: with 26 favourites no letter is left, and nothing is
  // added.
  expect(upsertFavourite(full, undefined, { ...texts, to: '/more' })).toBe(full);
});

// `draft`, `at` and `sel` go by their names, `from` and `to` because their values are dates, even
// one within quotation marks (`%22`).
test.each([
  ['?at=5&draft=x&from=%222026-04-01%22&to=2026-04-30', '/r'],
  ['?q=a+b&sort=-net', '/r?q=a+b&sort=-net'],
  ['?sel=%5B%22account1%22%5D&sort=-net', '/r?sort=-net'],
  ['', '/r'],
])('a screen with %s is kept as %s', (search, address) => {
  expect(favouriteAddress('/r', search)).toBe(address);
});

test('what a reader finds on Home at first is in the menu of books that are only read', () => {
  const screens = buildMenuSearchIndex(buildMenuPads(reportCatalog, { readOnly: true, online: true }));
  for (const { to, screen } of READERS_DEFAULTS) {
    expect(screens).toContainEqual(expect.objectContaining({ to, title: screen }));
  }
});

test('a favourite is named by the longest menu code that leads there', () => {
  const screens = buildMenuSearchIndex(buildMenuPads([]));
  // `Kept` stands for the stored title, which is the answer only when the menu has no entry for
  // the address.
  const title = (to: string) => favouriteScreenTitle({ to, screen: 'Kept' }, screens);
  expect(title('/transactions/invoice-outward/new')).toBe('1FN G S T Outward (Direct): New Entries');
  expect(title('/transactions/invoices?x=1')).toBe('1Y All Bills (Find a Bill)');
  expect(title('/transactions/invoices/?x=1')).toBe('1Y All Bills (Find a Bill)');
  expect(title('/nowhere')).toBe('Kept');
});
