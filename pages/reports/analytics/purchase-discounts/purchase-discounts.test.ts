/*
 * Tests the purchase discount model on six small rows. Each search goes through the route's own
 * parser and the real column table, so the defaults of the address and the rules for summing
 * columns are tested along with it.
 */
import type { PurchaseDiscountRow } from '@zarvo/native-contract/books/reports/analytics/purchase-discounts';
import { expect, test } from 'vitest';
import { isGroupRow } from '~/kit/report/report-view';
import { purchaseDiscountColumns } from './columns';
import { buildPurchaseDiscountView, purchaseDiscountPrintRows, purchaseDiscountSuppliers } from './model';
import { parsePurchaseDiscountSearch } from './route';

/**
 * The id also serves as date and bill number, so sorting by bill follows the ids. The taxes of 0.1
 * and 0.2 are there because their binary sum isn't exactly 0.3. `more` comes last and overrides
 * the rest.
 */
function row(id: string, product: string, more: Partial<PurchaseDiscountRow> = {}): PurchaseDiscountRow {
  return {
    ...{ id, kind: 'PIN', supplier_id: 'agro', supplier: 'Agro', product_id: product, product, date: id },
    ...{ invoice_number: id, invoice_id: id, batch: '', expiry: '', converted_unit: 'kg', quantity: 1 },
    ...{
      converted_quantity: 1,
      price: 1,
      gross: 1,
      discount: 0,
      cgst: 0.1,
      sgst: 0.2,
      igst: 0,
      additions: 0,
    },
    ...{ deductions: 0, net: 1.3, net_rate: 1.3 },
    ...more,
  };
}

/**
 * Row 4 has another unit and no quantity, row 5 is a return and row 6 has no supplier account.
 */
const rows = [
  row('1', 'Urea', { gross: 1.01 }),
  row('2', 'Zinc', { additions: 0.5 }),
  row('3', 'Urea', { gross: 1 }),
  row('4', 'Urea', { converted_unit: 'litre', quantity: 0 }),
  row('5', 'Urea', { kind: 'PR' }),
  row('6', 'Urea', { supplier_id: '', supplier: 'Somebody' }),
];

const build = (search: object) => {
  const choices = parsePurchaseDiscountSearch({ supplier: 'agro', ...search });
  return buildPurchaseDiscountView(rows, choices, purchaseDiscountColumns(choices.view));
};

test('a summary has a line for each product and unit, with prices to the nearest paisa', () => {
  const { lines, filled } = build({ view: 'summary' });
  // Rows 1 and 3 make the first line: 2.01 for two units is 1.005, which goes up to 1.01, and the
  // tax is twice 0.3. Row 4 has no quantity to divide by, so its price is 0.
  expect(lines.map(({ name, text, figures }) => [name, text.unit, figures.price, figures.tax])).toEqual([
    ['Urea', 'kg', 1.01, 0.6],
    ['Urea', 'litre', 0, 0.3],
    ['Zinc', 'kg', 1, 0.3],
  ]);
  expect(filled).toMatchObject({ charges: { listed: true }, less: { listed: false } });
  expect(build({ view: 'summary', q: 'urea' }).filled?.charges?.found).toBe(false);
});

test('paper has the lines of each product between its name and its total', () => {
  const { rows: listed } = build({ sort: '-bill' });
  const printed = purchaseDiscountPrintRows(listed, purchaseDiscountColumns('detail'));
  const told = printed.map(line => (isGroupRow(line) ? `${line.label}${line.figures.gross}` : line.id));
  // Bills run down as 4, 3, 2, 1, and grouping then brings 4, 3 and 1 together under Urea. A total
  // has no label, so it shows as its gross alone: 1 + 1 + 1.01 = 3.01.
  expect(told).toEqual(['Urea3.01', '4', '3', '1', '3.01', 'Zinc1', '2', '1']);
  expect(build({ show: 'returns' }).lines.map(({ id }) => id)).toEqual(['5']);
});

test('whoever has no account can’t be chosen', () => {
  expect(purchaseDiscountSuppliers(rows)).toEqual([{ value: 'agro', label: 'Agro' }]);
});
