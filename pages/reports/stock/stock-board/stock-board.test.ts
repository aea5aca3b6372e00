/*
 * Checks the stock board without rendering it: which lines and headings each choice leaves, the
 * count below zero, the totals, and the columns and paper. Searches go through the route's parser
 * first, so its defaults and rules are tested together with the model.
 */
import type { StockBoardRow } from '@zarvo/native-contract/books/reports/stock/stock-board';
import { expect, test } from 'vitest';
import { isGroupRow } from '~/kit/report/report-view';
import { stockBoardColumns, stockBoardPaper } from './columns';
import { buildStockBoard } from './model';
import { parseStockBoardSearch } from './route';

/**
 * The bulk quantity is half the quantity, so the two totals can't be mistaken for each other. The
 * name serves as id too, and has to be unique.
 */
function row(name: string, quantity: number, company: string, technical: string): StockBoardRow {
  return {
    item_id: name,
    item_name: name,
    category_id: 'c1',
    company_name: company,
    technical_name: technical,
    packing_label: '1 l',
    board_quantity: quantity,
    bulk_quantity: quantity / 2,
    mrp: 0,
    opening_stock: 0,
    inward_qty: 0,
    outward_qty: 0,
    quantity_on_hand: quantity,
  };
}

// These rows stand in no order of their own: that of the books counts, whatever it is.
const rows = [
  row('Zinc', 4, 'Agro', 'Sulphate'),
  row('Acephate', -2, '', ''),
  row('Neem', 0, 'Zuari', 'Azadirachtin'),
  row('Boron', 6, 'Zuari', ''),
];
/**
 * Parsing lets a test give only the choices it is about, and a single name such as Agro where the
 * model needs a list.
 */
const view = (search: object) => {
  const choices = parseStockBoardSearch({ ...search });
  return buildStockBoard(rows, choices, stockBoardColumns(choices));
};
/**
 * Writes a group as its label and count in brackets and an item as its bare name, so one string
 * shows both order and grouping.
 */
const shown = (search: object) =>
  view(search)
    .rows.map(line => (isGroupRow(line) ? `[${line.label} ${line.count}]` : line.name))
    .join(' ');

// Neem has no stock and appears only with zero. The only item below zero, Acephate, has no
// company, so searching for zuari among the negatives finds nothing. The last case shows that a
// summary is ignored in the company order.
test.each([
  [{}, 'Zinc Acephate Boron'],
  [{ zero: true, sort: 'item,opening' }, 'Acephate Boron Neem Zinc'],
  [{ sort: '-manufacturer' }, 'Boron Zinc Acephate'],
  [{ negative: 'hide' }, 'Zinc Boron'],
  [{ negative: 'only', q: 'zuari' }, ''],
  [{ order: 'company' }, '[Agro 1] Zinc [Zuari 1] Boron [(No manufacturer) 1] Acephate'],
  [{ order: 'technical', summary: true }, '[Sulphate 1] [* (Undefined Group) 2]'],
  [{ order: 'company', summary: true, mfr: 'Agro' }, '[Agro 1] Zinc'],
])('with %j it lists %s', (search, lines) => {
  expect(shown(search)).toBe(lines);
});

test('items below zero are counted also where they are left out', () => {
  // Hiding Acephate still counts it, but the text search comes before the count, so zinc leaves
  // none.
  expect([view({ negative: 'hide' }).negatives, view({ q: 'zinc' }).negatives]).toEqual([1, 0]);
  // Items below zero lower the totals: 4 - 2 + 6 is 8, and in bulk 2 - 1 + 3 is 4.
  expect(view({}).totals).toMatchObject({ opening: 8, bulk: 4 });
});

test('the paper of one category names it, and the licence that its goods need', () => {
  const search = parseStockBoardSearch({ as_on: '2025-06-01', categories: 'c1', sel: 'Zinc' });
  // The space after P1 must not reach the paper, and the licence number that wholesale and retail
  // share must be printed once.
  const company = new Map([
    ['pesticide_license_number', 'P1 '],
    ['fertilizer_wholesale_license_number', 'F1'],
    ['fertilizer_retail_license_number', 'F1'],
  ]);
  const printed = { marked: 'Marked items only', find: '', total: { label: 'Total', values: {} } };
  const paper = (...categories: string[]) =>
    stockBoardPaper(printed, { search, categories, company, groups: 0 });
  expect(paper('Fertilisers')).toMatchObject({
    title: 'STOCK - BOARD [FERTILISERS]',
    lines: [
      { label: 'AGL No : F1' },
      { label: 'As On : 01-06-2025', value: 'Quantities in units · Marked items only' },
    ],
  });
  // Seeds get no licence line, so a single line is left; without a category both licences are
  // named.
  expect(paper('Seeds').lines).toHaveLength(1);
  expect(paper().lines?.[0]).toEqual({ label: 'PL No : P1   AGL No : F1' });
});

test('a summary shows litres alone', () => {
  const table = stockBoardColumns({ order: 'technical', summary: true });
  // A column that doesn't say whether it is shown counts as shown.
  const left = Object.entries(table).filter(([, column]) => column.shown ?? true);
  expect(left.map(([key]) => key)).toEqual(['item', 'bulk']);
});
