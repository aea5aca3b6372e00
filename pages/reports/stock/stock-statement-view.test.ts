/*
 * Checks the stock statement without a page: a raw address goes through its parser, and the
 * choices, a fixed set of rows and the column table go through the view builder. Most checks
 * compare the order of names and groups as one text, so a wrong filter, sort or sum shows up in
 * the same place. The others follow figures through a change of unit, the notes on paper and what
 * the parsers drop from an address.
 */
import type { StockRow } from '@zarvo/native-contract/books/reports/stock/stock-row';
import { expect, test } from 'vitest';
import { isGroupRow } from '~/kit/report/report-view';
import { stockStatementPaper, stockStatementTable } from './stock-statement/columns';
import { parseGroupStatementSearch, parseStockStatementSearch } from './stock-statement-search';
import { buildStockStatementView } from './stock-statement-view';

/**
 * An item with these figures alone counts as unused and is listed only when `zero` is set.
 */
const NO_STOCK = {
  opening_stock: 0,
  purchases: 0,
  sales_returns: 0,
  sales: 0,
  purchase_returns: 0,
  leakage: 0,
  closing_stock: 0,
};

/** An item that is made by "Zuari", or whoever the name begins with, and holds half a litre, unless told otherwise. */
function item(name: string, figures: Partial<StockRow> = {}): StockRow {
  // Inward, total and outward stay 0 even when a test sets purchases or sales, so expected sums
  // other than 0 must come from the movements.
  return {
    item_id: name.toLowerCase(),
    item_name: name,
    product_name: '',
    company_name: 'Zuari',
    technical_name: '',
    packing_label: '',
    packing_factor: 0.5,
    register_page: '',
    ...NO_STOCK,
    inward: 0,
    total: 0,
    outward: 0,
    ...figures,
  };
}

/**
 * Each row has its own part: Acephate has a register page, Neem 2 is below zero and lacks a maker,
 * Neem 10 has a family, Sack moves 9 in and out but has no size, and Unused has nothing at all.
 */
const rows = [
  item('Acephate', { opening_stock: 4, closing_stock: 4, register_page: '12' }),
  item('Neem 2', { closing_stock: -3, sales: 3, company_name: '' }),
  item('Neem 10', { closing_stock: 6, opening_stock: 6, company_name: 'Agro', product_name: 'Neem' }),
  item('Sack', { purchases: 9, sales: 9, packing_factor: 0, product_name: 'Sacks' }),
  item('Unused'),
];
/**
 * Sack alone is in `c2`, and the tax group is 18% throughout, so a filter for 5% finds nothing.
 */
const info = new Map(
  rows.map(({ item_id }) => [item_id, { category: item_id === 'sack' ? 'c2' : 'c1', tax_group: '18%' }]),
);
function view(search: object, parse = parseStockStatementSearch, listed = rows) {
  const choices = parse({ ...search });
  return buildStockStatementView(listed, info, choices, stockStatementTable(choices));
}
const shown = (search: object, parse = parseStockStatementSearch) =>
  view(search, parse)
    .rows.map(row => (isGroupRow(row) ? `[${row.label} ${row.count}]` : row.name))
    .join(', ');

// Some cases need a second look. Neem 2 comes before Neem 10, as numbers in names count as
// numbers. Sorted by closing stock, Zuari with 4 precedes Agro with 6, yet the unnamed group stays
// last despite its -3. "zuari" is found in the maker, not in the item's name.
test.each([
  [{}, 'Acephate, Neem 2, Neem 10, Sack'],
  [{ zero: true, sort: '-page,-item' }, 'Acephate, Unused, Sack, Neem 10, Neem 2'],
  [{ category: 'c2' }, 'Sack'],
  [{ gst: '5%' }, ''],
  [{ mfr: 'Agro' }, 'Neem 10'],
  [{ q: 'zuari', negative: 'hide' }, 'Acephate, Sack'],
  [{ negative: 'only' }, 'Neem 2'],
  [{ group: 'manufacturer' }, '[Agro 1], Neem 10, [Zuari 2], Acephate, Sack, [(No manufacturer) 1], Neem 2'],
  [{ group: 'manufacturer', summary: true, sort: 'closing' }, '[Zuari 2], [Agro 1], [(No manufacturer) 1]'],
  [{ group: 'manufacturer', summary: true, sort: '-item' }, '[Zuari 2], [Agro 1], [(No manufacturer) 1]'],
])('with %j it lists %s', (search, rows) => {
  expect(shown(search)).toBe(rows);
});

test('families without a figure in litres stand aside, unless zeros are asked for', () => {
  // Sack has a factor of 0, so its 9 in and 9 out become zero litres and its family is dropped.
  // Acephate and Neem 2 have no product name and share the undefined group; with zeros, Unused
  // joins them. Counted in units, the 9 are back and Sacks stays.
  expect(shown({}, parseGroupStatementSearch)).toBe('[Neem 1], [* Undefined Group 2]');
  expect(shown({ zero: true }, parseGroupStatementSearch)).toBe('[Neem 1], [Sacks 1], [* Undefined Group 3]');
  expect(shown({ unit: 'units' }, parseGroupStatementSearch)).toContain('[Sacks 1]');
  // Paper tells of those that it leaves out, too.
  const search = parseGroupStatementSearch({});
  const { missingSize } = view({}, parseGroupStatementSearch);
  const printed = { total: { label: 'Total', values: {} }, marked: '', find: '', order: '' };
  const paper = stockStatementPaper(printed, { search, category: '', company: new Map(), missingSize });
  expect(paper.totals?.map(({ label }) => label)).toEqual([
    'Total',
    'Sack has no litres/kg size and shows zero',
  ]);
});

test('figures are converted before they are added, and items without a size are told', () => {
  const moved = item('Urea', {
    packing_factor: 50,
    opening_stock: 10,
    purchases: 5,
    sales_returns: 1,
    sales: 4,
    purchase_returns: 1,
    leakage: 2,
    closing_stock: 9,
  });
  const choices = { unit: 'tonnes', negative: 'hide' };
  const { lines, totals, ...about } = view(choices, parseStockStatementSearch, [moved, ...rows]);
  // A bag of 50 is 0.05 tonnes. Opening is 10 × 0.05, inward (5 + 1) × 0.05, outward (4 + 1 + 2) ×
  // 0.05, and 0.8 less 0.35 leaves 0.45.
  expect(lines.find(line => line.name === 'Urea')?.figures).toMatchObject({
    opening: 0.5,
    inward: 0.3,
    total: 0.8,
    outward: 0.35,
    closing: 0.45,
  });
  // Urea's 0.45, Acephate's 0.002 and Neem 10's 0.003. Neem 2 is hidden and adds nothing here, but
  // is still counted in `negatives` below.
  expect(totals.closing).toBe(0.455);
  expect(about).toMatchObject({
    ...{ negatives: 1, missingSize: [expect.any(String)] },
    filled: { damage: { found: true }, page: { found: true } },
  });
});

test('an address keeps only what the statement knows', () => {
  const search = {
    summary: 'true',
    sort: '-closing,item,x,closing',
    hide: ['closing', 'x', 'serial'],
    unit: 'kg',
  };
  // A summary needs a group, the second `closing` and the unknown `x` go, and hidden columns take
  // the order of the known list.
  expect(parseStockStatementSearch(search)).toMatchObject({
    summary: false,
    sort: '-closing,item',
    hide: ['serial', 'closing'],
    unit: 'units',
  });
  expect(parseStockStatementSearch({ sort: 'x', group: 'family' })).toMatchObject({
    sort: 'item',
    group: '',
  });
  // The preset of bulk holds only where the address names no unit. An unknown one replaces the
  // preset and then falls back to units.
  expect(parseGroupStatementSearch({ unit: 'kg', group: 'technical', tech: 'x' })).toMatchObject({
    unit: 'units',
    group: 'family',
    tech: [],
  });
});
