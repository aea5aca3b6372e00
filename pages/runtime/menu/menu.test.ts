/*
 * Checks the menus that buildMenuPads makes, mostly from the real report catalogue, and what the
 * search, the match of an address to its pad and the smaller payments menu derive from them. One
 * set of pads is built up front and shared; cases for reading only or for further books build
 * their own and hand them to the helpers as among. A change to the letters or the order of the
 * catalogue can therefore alter the results expected here.
 */
import { expect, test } from 'vitest';
import { buildMenuPads } from './build-menu-pads';
import type { MenuPad } from './menu-pad';
import { buildMenuSearchIndex, padForPath, paymentsReceiptsPad } from './menu-search';
import { reportCatalog } from './report-catalog';

const pads = buildMenuPads(reportCatalog);
const pad = (key: string, among: readonly MenuPad[] = pads) => among.find(one => one.key === key);
/**
 * The first character of a code is the pad, the second the entry; a missing one gives undefined.
 */
const entry = (code: string, among: readonly MenuPad[] = pads) =>
  pad(code.charAt(0), among)?.entries.find(({ key }) => key === code.charAt(1));
const keys = (one: MenuPad | undefined) => one?.entries.map(({ key }) => key).join('');

test('reports without a letter take the free ones, and the rest share the last', () => {
  expect(pads.map(({ key }) => key).join('')).toBe('123456789');
  for (const key of '45679') {
    const letters = keys(pad(key)) ?? '';
    // The letters have to run from A without a gap, however many there are.
    expect(letters).toBe('ABCDEFGHIJKLMNOPQRSTUVWXYZ'.slice(0, letters.length));
  }
  expect([entry('4P')?.title, entry('5Y')?.title, entry('7L')?.title, entry('9D')?.title]).toEqual([
    'Bank Book',
    'Fertilizer Stock & Sales Register',
    'Book Debits',
    'GST E-Invoice Export',
  ]);
  // Nine letters are free for 17 reports, so eight get their own and the ninth, Purchase Due
  // Dates, leads the shared Z.
  expect(entry('7Z')).toMatchObject({
    title: 'More Special Reports',
    to: '/reports/special-reports/purchase-due-dates',
  });
  expect(entry('7Z')?.actions?.map(action => `${action.key} ${action.title}`)).toContain(
    'I Seed Stock Register',
  );
});

// 26 reports just fill the alphabet. Of 30, the first 25 get a letter and five share Z. With no
// letter free, the three without one are left out and the 26 keyed ones remain.
test.each([
  [26, false, 'Z Report 25'],
  [30, false, 'Z More Stock Reports'],
  [3, true, 'Z Keyed'],
])('%d reports without a letter (all letters taken: %s) end with %s', (count, taken, last) => {
  const keyless = Array.from({ length: count }, (_, place) => ({
    title: `Report ${place}`,
    to: `/r${place}`,
  }));
  const keyed = taken
    ? [...'ABCDEFGHIJKLMNOPQRSTUVWXYZ'].map(key => ({ key, title: 'Keyed', to: '/k' }))
    : [];
  const entries = pad(
    '5',
    buildMenuPads([{ title: 'Stock Reports', reports: [...keyless, ...keyed] }]),
  )?.entries;
  expect(entries).toHaveLength(26);
  expect(`${entries?.at(-1)?.key} ${entries?.at(-1)?.title}`).toBe(last);
});

test('where nothing can be written, entries lead to their lists or disappear', () => {
  const readable = buildMenuPads(reportCatalog, { readOnly: true, online: true });
  expect([keys(pad('1', readable)), keys(pad('2', readable)), keys(pad('3', readable))]).toEqual([
    'BCDEFHILNOY',
    'AD',
    'ACIM',
  ]);
  expect(entry('1B', readable)).toMatchObject({
    to: '/transactions/accounting/vouchers',
    search: { voucher_type: 'BR,CR' },
    write: false,
  });
  expect(entry('8X', readable)?.title).toBe('Backups');
  // Go to finds an entry by these, and the entry screens aren't there.
  expect(
    pad('1', readable)?.entries.filter(({ heading, also }) => /^New/.test(heading ?? '') || also),
  ).toEqual([]);
});

test('one further book of sale bills opens directly, several by their number', () => {
  const one = entry('1G', buildMenuPads(reportCatalog, { multiKeys: ['A/1'] }));
  // The entry also carries a search that is undefined, which toEqual passes over.
  expect(one).toEqual({
    key: 'G',
    title: 'G S T Outward - Multiple',
    to: '/transactions/invoice-outward/new-multi/A%2F1',
    write: true,
  });
  expect(entry('1G', buildMenuPads(reportCatalog, { multiKeys: ['A', 'B'] }))?.actions?.[1]?.title).toBe(
    'New Entries: B',
  );
});

// Form N is named only by an action of 5N. Goods movements fit /stock as well as the longer
// section of pad 1, which wins. /stockroom merely begins alike, so the place is -1 and pads[-1] is
// undefined.
test.each([
  ['/reports/stock-reports/form-n', '5'],
  ['/reports/gst-reports/gstr-1/b2b', '9'],
  ['/stock/goods-movements/x', '1'],
  ['/stock/items', '3'],
  ['/stockroom', undefined],
  ['/status', undefined],
])('%s belongs to pad %s', (path, key) => {
  expect(pads[padForPath(pads, path)]?.key).toBe(key);
});

test('everything is found by its name and its keys', () => {
  const index = buildMenuSearchIndex(pads);
  expect(index.slice(0, 3).map(({ title }) => title)).toEqual(['Main menu', '0 Day Status', '1B Receipts']);
  expect(index).toContainEqual({
    title: '1BM Receipts: View / Modify / Delete / Print',
    to: '/transactions/accounting/vouchers?voucher_type=BR%2CCR',
    keywords: 'Transactions',
  });
  // B, C, D, H, I, N and O come from pad 1; A, K, Q, R and Y are added to them.
  expect(keys(paymentsReceiptsPad(pads))).toBe('ABCDHIKNOQRY');
});
