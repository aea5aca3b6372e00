/*
 * Checks which page Enter opens for a typed text, using the real report catalogue. The catalogue
 * becomes pads and then one search index that the tests share, so a renamed or added menu entry
 * can change results here. Most checks look at the first page that filterPages returns, the last
 * at the order of the others.
 */
import { expect, test } from 'vitest';
import { buildMenuPads } from '~/runtime/menu/build-menu-pads';
import { menuCodeOf } from '~/runtime/menu/menu-code';
import { buildMenuSearchIndex } from '~/runtime/menu/menu-search';
import { reportCatalog } from '~/runtime/menu/report-catalog';
import { filterPages } from './go-to';

const pages = buildMenuSearchIndex(buildMenuPads(reportCatalog));

test('every title that is typed whole opens its own screen, the first of those with the same one', () => {
  const nameOf = (title: string) => title.slice(menuCodeOf(title).length).trim();
  const wrong = pages.filter(({ title }) => {
    const name = nameOf(title);
    // Several pages can have one name, so the first of them is expected. Filtering keeps the page
    // objects themselves, which lets !== compare them.
    return filterPages(pages, name)[0] !== pages.find(other => nameOf(other.title) === name);
  });
  expect(wrong).toEqual([]);
});

// “form x” is the part of its title after the colon. “home” shares no word with “Main menu”, so
// the heading or keywords must find it.
test.each([
  ['GSTR-1', '9B GSTR-1'],
  ['gstr1', '9B GSTR-1'],
  ['gst out', '1F G S T Outward (Direct)'],
  ['cash', '4B Cash Book'],
  ['new sale', '1F G S T Outward (Direct)'],
  ['new purchase', '1E G S T Inward  (Direct)'],
  ['new receipt', '1BN Receipts: New Entries'],
  ['form x', '5N1 Department Reports: Form X'],
  ['sales register', '7ZB More Special Reports: Sales Register'],
  ['3b', '3B Packings'],
  ['tds', '9G TCS / TDS Statement'],
  ['trl bal', '4E Trial Balance'],
  ['outstanding', '7B Customer Outstanding'],
  ['expiry', '7R Near Expiry Stocks'],
  ['cheque', '8I Chq. Issued Register'],
  ['return', '1E G S T Inward  (Direct) · Sales Return'],
  ['sale', '4S Sales Ledger'],
  ['today', '0 Day Status'],
  ['home', 'Main menu'],
  ['pin', '8R Admin Lock'],
  ['deleted bills', '8S Changed Bills (Audit)'],
  ['printer', '8W Print Settings'],
  ['theme', '8U Colours'],
  ['sign out', '8Z Account & Wallet'],
])('"%s" and Enter open %s', (query, title) => {
  expect(filterPages(pages, query)[0]?.title).toBe(title);
});

test('the rest keeps the order of the menu, letters that stand apart last', () => {
  const titles = filterPages(pages, 'ledger').map(({ title }) => title);
  // Pages of equal rank keep the menu's order because the sort is stable.
  expect(titles.slice(0, 4)).toEqual([
    '4K Ledger',
    '4J Multi Ledger',
    '4M Consolidated Ledger',
    '4R Category wise Ledger',
  ]);
  expect(filterPages(pages, '')).toEqual(pages);
});
