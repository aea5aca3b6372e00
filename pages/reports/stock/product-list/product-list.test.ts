import type { StockItem } from '@zarvo/native-contract/books/items/items';
import { expect, test } from 'vitest';
import { priceListColumns } from '../price-list/columns';
import { buildPriceListLines } from '../price-list/model';
import { parsePriceListSearch } from '../price-list/route';
import { buildProductListLines } from './model';
import { parseProductListSearch } from './route';

const item = (id: string, name: string, own: Partial<StockItem> = {}): StockItem => ({
  id,
  name,
  sku: '',
  entry_type: 'ITEM',
  group: 'urea',
  company_name: 'Agro',
  technical_name: 'Urea 46%',
  product_name: '',
  packing_label: '',
  packaging_size: 0,
  packaging_unit: '',
  quantity_conversion_factor: 0,
  converted_unit: '',
  hsn: '',
  category: '',
  gst_rate: 5,
  tax_group: '5%',
  pieces_per_case: 0,
  register_page: '',
  price: 0,
  purchase_price: 0,
  purchase_price_tax_basis: 'exclusive',
  sale_price: 0,
  alternate_sale_price: null,
  mrp: 0,
  posting_account: '',
  opening_stock: 0,
  quantity_on_hand: 0,
  batches: [],
  ...own,
});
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
  const lines = (show: string) =>
    buildProductListLines(ITEMS, board, NAMES, parseProductListSearch({ show })).lines;
  expect(lines('products').map(({ item, name }) => [item, name])).toEqual([['big', 'Urea']]);
  expect(lines('technical').map(({ id, name }) => [id, name])).toEqual([
    ['item:alone', 'Neem oil'],
    ['urea', 'Urea'],
  ]);
  expect(lines('both').map(({ name }) => name)).toEqual(['Neem oil', 'Urea 5kg', 'Urea 50kg']);
});

test('a price list leaves out the prices that none of its items has', () => {
  const shown = (company: string[]) => {
    const { lines } = buildPriceListLines(ITEMS, NAMES, parsePriceListSearch({ company }));
    const { exclusive, mrp } = priceListColumns(lines);
    return [lines.length, exclusive.shown, mrp.shown];
  };
  expect(shown([])).toEqual([3, false, true]);
  expect(shown(['Agro'])).toEqual([2, false, false]);
});
