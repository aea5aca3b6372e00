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

/** As a user of one year does whose colleague still works in the other. */
function enterProduct(books: BooksDatabase, packing_label: string) {
  const change = new Change(books);
  savePackings(change, [{ label: '750ML', quantity: 750, unit: 'ml' }]);
  const depot = saveGodown(change, { name: 'Depot', code: '' }).id;
  const group = createGroup(change, {
    ...{ sku: '', name: 'NEEM OIL', company_name: 'NEWCO', technical_name: 'AZADIRACHTIN 1% EC' },
    ...{
      hsn: '3808',
      gst_rate: 18,
      category: value<string>(books, 'SELECT min(id) FROM item_categories') ?? '',
    },
    ...{ manufacturer_name: '', manufacturer_short_name: '' },
    ...{ cib_registration_number: '', cib_registration_date: '' },
    items: [
      {
        ...{ packing_label, sku: packing_label, pieces_per_case: 0, register_page: '' },
        ...{ price: 80, purchase_price: 80, sale_price: 118, alternate_sale_price: null, mrp: 150 },
      },
    ],
  });
  const item = value<string>(books, 'SELECT id FROM stock WHERE "group" = ?', group) ?? '';
  return { change, depot, item };
}

test('a company, packing, godown or product that both years have entered is one in the new year', () => {
  const { database: old } = openSample(SMALL_YEAR);
  const next = nextBooks(old);
  const { depot } = enterProduct(next, '1LTR');
  const late = enterProduct(old, '750ML');
  replaceLots(late.change, late.item, [
    { stock_batch: '', batch: 'N1', manufactured: '', expiry: '', quantity: 12 },
  ]);
  const place = { source_type: 'opening_balance', source_id: late.item, trade_channel: '' } as const;
  saveAllocation(late.change, { ...place, location: late.depot, quantity: 5 });
  followYear(next, old);

  const named = `SELECT name FROM item_companies UNION ALL SELECT name FROM technical_names
    UNION ALL SELECT label FROM packings UNION ALL SELECT name FROM godowns UNION ALL SELECT name FROM stock_groups`;
  expect(values(next, `SELECT name FROM (${named}) GROUP BY name HAVING count(*) > 1`)).toEqual([]);
  const inDepot = () =>
    values(next, 'SELECT total(quantity) / 1000 FROM inventory_stock_allocations WHERE location = ?', depot);
  expect(inDepot()).toEqual([5]);
  replaceLots(late.change, late.item, [
    { stock_batch: '', batch: 'N1', manufactured: '', expiry: '', quantity: 3 },
  ]);
  followYear(next, old);
  expect(inDepot()).toEqual([3]);
  expect(values(next, 'PRAGMA foreign_key_check')).toEqual([]);
});
