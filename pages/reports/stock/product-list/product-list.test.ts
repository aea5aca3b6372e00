import type { StockItem } from '@zarvo/native-contract/books/items/items';
import { expect, test } from 'vitest';
import { stockItem } from '~/stock/testing/stock-item';
import { priceListColumns } from '../price-list/columns';
import { buildPriceListLines } from '../price-list/model';
import { parsePriceListSearch } from '../price-list/route';
import { productListColumns } from './columns';
import { buildProductListLines } from './model';
import { parseProductListSearch } from './route';

const item = (id: string, name: string, own: Partial<StockItem> = {}) =>
  stockItem({ id, name, group: 'urea', company_name: 'Agro', product_name: '', ...own });
const ITEMS = [
  item('big', 'Urea 50kg'),
  item('small', 'Urea 5kg', { sale_price: 80 }),
  item('alone', 'Neem oil', { group: '', company_name: '', mrp: 12 }),
  item('freight', 'Freight', { entry_type: 'ADD' }),
];
const NAMES = new Map([['urea', 'Urea']]);
const stock = (item_id: string, inward_qty: number, quantity_on_hand: number) => ({
  item_id,
  opening_stock: 0,
  inward_qty,
  outward_qty: inward_qty - quantity_on_hand,
  quantity_on_hand,
});

test('what was sold out is listed with the stock, and a group once with its technical name', () => {
  const board = [stock('big', 4, 0), stock('small', 0, 0)];
  const lines = (show: string) => {
    const search = parseProductListSearch({ show });
    return buildProductListLines(ITEMS, board, NAMES, search, productListColumns(search)).lines;
  };
  expect(lines('products').map(({ item, name }) => [item, name])).toEqual([['big', 'Urea']]);
  expect(lines('technical').map(({ id, name }) => [id, name])).toEqual([
    ['item:alone', 'Neem oil'],
    ['urea', 'Urea'],
  ]);
  expect(lines('both').map(({ name }) => name)).toEqual(['Neem oil', 'Urea 5kg', 'Urea 50kg']);
});

test('a price list leaves out the prices that none of its items has', () => {
  const shown = (company: string[]) => {
    const search = parsePriceListSearch({ company });
    const { lines, filled } = buildPriceListLines(ITEMS, NAMES, search, priceListColumns);
    return [lines.length, filled?.exclusive?.listed, filled?.mrp?.listed];
  };
  expect(shown([])).toEqual([3, false, true]);
  expect(shown(['Agro'])).toEqual([2, false, false]);
});
