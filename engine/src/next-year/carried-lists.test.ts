/*
 * Checks how a new year takes over goods entered in the old one after the new books were made.
 * Each test opens a small sample year, makes the next year from it, enters products in one or
 * both, and lets followYear carry the difference. The assertions then read the new year's tables,
 * to see whether records of the same name became one or stayed apart.
 */
import { type BooksDatabase, value, values } from '@zarvo/service/database';
import { expect, test } from 'vitest';
import { followYear } from '../../testing/follow-year';
import { nextBooks } from '../../testing/next-books';
import { replaceLots } from '../opening-stock/save-lots';
import { savePackings } from '../packings/packings';
import { openSample } from '../sample/open-sample';
import { SMALL_YEAR } from '../sample/sample-books';
import { createGroup } from '../stock-groups/save-group';
import { saveAllocation } from '../stock-pools/allocations';
import { saveGodown } from '../stock-pools/godowns';
import { Change } from '../writing/change';

/** As the users of two years do, each in theirs. */
function enterProduct(books: BooksDatabase, packing_label: string, company_name = 'NEWCO'): string {
  const category = value<string>(books, 'SELECT min(id) FROM item_categories') ?? '';
  const group = createGroup(new Change(books), {
    ...{ sku: '', name: 'NEEM OIL', company_name, technical_name: 'AZADIRACHTIN 1% EC' },
    ...{ hsn: '3808', gst_rate: 18, category, manufacturer_name: '', manufacturer_short_name: '' },
    ...{ cib_registration_number: '', cib_registration_date: '' },
    items: [
      {
        ...{ packing_label, sku: packing_label, pieces_per_case: 0, register_page: '' },
        ...{ price: 80, purchase_price: 80, sale_price: 118, alternate_sale_price: null, mrp: 150 },
      },
    ],
  });
  // The group was made with a single item, so its id finds just one stock row.
  return value<string>(books, 'SELECT id FROM stock WHERE "group" = ?', group) ?? '';
}

/**
 * Replaces the item's lots instead of adding to them, so a second call with 3 after 12 leaves 3
 * units.
 */
function openWith(books: BooksDatabase, item: string, quantity: number): void {
  const lot = { stock_batch: '', batch: 'N1', manufactured: '', expiry: '', quantity };
  replaceLots(new Change(books), item, [lot]);
}

test('a company, packing, godown or product that both years have entered is one in the new year', () => {
  const { database: old } = openSample(SMALL_YEAR);
  const next = nextBooks(old);
  // Both years get the godown by themselves, under an id each: `location` is the old year's,
  // `depot` the new year's.
  const [location = '', depot] = [old, next].map(books => {
    const change = new Change(books);
    savePackings(change, [{ label: '750ML', quantity: 750, unit: 'ml' }]);
    return saveGodown(change, { name: 'Depot', code: '' }).id;
  });
  // Only the packing differs between the two products, so company, technical name and group have
  // to be joined while the items stay two.
  enterProduct(next, '1LTR');
  const late = enterProduct(old, '750ML');
  openWith(old, late, 12);
  const place = { source_type: 'opening_balance', source_id: late, trade_channel: '' } as const;
  saveAllocation(new Change(old), { ...place, location, quantity: 5 });
  followYear(next, old);

  // UNION ALL keeps the duplicates that a plain UNION would drop before they are counted.
  const named = `SELECT name FROM item_companies UNION ALL SELECT name FROM technical_names
    UNION ALL SELECT label FROM packings UNION ALL SELECT name FROM godowns UNION ALL SELECT name FROM stock_groups`;
  expect(values(next, `SELECT name FROM (${named}) GROUP BY name HAVING count(*) > 1`)).toEqual([]);
  const inDepot = () =>
    value(next, 'SELECT total(quantity) / 1000 FROM inventory_stock_allocations WHERE location = ?', depot);
  expect(inDepot()).toBe(5);
  openWith(old, late, 3);
  followYear(next, old);
  // The depot had 5 of 12 units; with 3 left in all, its opening goes from 5000 to 3000
  // thousandths.
  expect(inDepot()).toBe(3);
  expect(values(next, 'PRAGMA foreign_key_check')).toEqual([]);
});

test.each(['OTHERCO', 'NEWCO'])(
  'a late product of %s is none that both years had before, whatever its name',
  company => {
    const { database: old } = openSample(SMALL_YEAR);
    // Entered before the next books are made, so both years know this item by one id. That rules
    // it out as a match for the late one, even with the same company.
    const known = enterProduct(old, '1LTR');
    const next = nextBooks(old);
    const late = enterProduct(old, '1LTR', company);
    openWith(old, late, 12);
    const notices = followYear(next, old);
    expect(notices).toEqual([expect.stringMatching(/^Neem Oil 1ltr was missing in the new year/)]);
    expect(values(next, 'SELECT item FROM stock_moves WHERE item IN (?, ?)', known, late)).toEqual([late]);
    // Two rows of 1 mean separate groups; a shared group would give a single row of 2.
    expect(
      values(next, 'SELECT count(*) FROM stock WHERE id IN (?, ?) GROUP BY "group"', known, late),
    ).toEqual([1, 1]);
  },
);

test('a product that each year has of another company stays two', () => {
  const { database: old } = openSample(SMALL_YEAR);
  const next = nextBooks(old);
  // This id is unknown to the old year, so only the differing company keeps the two products
  // apart.
  const own = enterProduct(next, '1LTR', 'OTHERCO');
  const late = enterProduct(old, '1LTR');
  openWith(old, late, 12);
  followYear(next, old);
  expect(values(next, 'SELECT item FROM stock_moves WHERE item IN (?, ?)', own, late)).toEqual([late]);
});
