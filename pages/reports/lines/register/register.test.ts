import type {
  PurchaseRegisterRow,
  RepresentativeSalesRow,
} from '@zarvo/native-contract/books/reports/lines/registers';
import { expect, test } from 'vitest';
import { isGroupRow } from '~/kit/report/report-view';
import {
  buildRegister,
  purchaseRegisterLine,
  type RegisterLine,
  registerAreas,
  representativeSalesLine,
  saleRegisterLines,
} from './model';
import { parseRegisterSearch, type RegisterKind } from './search';

interface Sale {
  mode?: 'cash';
  area?: string;
  product?: string;
  bill?: string;
}

function sale(id: string, party: string, amount: number, more: Sale = {}): RegisterLine[] {
  const { mode = 'credit', area = 'Tenali', product = 'Urea', bill = `bill-${party}` } = more;
  return saleRegisterLines({
    bills: {
      ...{ entry: [1], id: [bill], date: ['2025-06-01'], number: [`S/${id}`] },
      ...{ mode: [mode], account_name: [party], party_id: [party] },
    },
    lines: {
      ...{ entry: [1], id: [id], product_id: ['p'], units: [1000] },
      ...{ entered_price: [amount], paise: [amount * 100] },
    },
    products: [['p', product]],
    areas: [[party, area]],
  });
}

const sales = [
  ...sale('1', 'Ravi', 10),
  ...sale('2', 'Cash', 5, { mode: 'cash', area: '' }),
  ...sale('3', 'Ravi', 30.1, { product: 'Zinc' }),
  ...sale('4', 'Anil', 7, { area: 'Vijayawada' }),
];

const register = (kind: RegisterKind, lines: RegisterLine[], search: object) =>
  buildRegister(kind, lines, parseRegisterSearch(kind, { ...search }));
const shown = (view: ReturnType<typeof register>) =>
  view.rows.map(row => (isGroupRow(row) ? `[${row.label} ${row.count}]` : row.id)).join(' ');

test.each([
  [{}, '[Ravi 2] 1 3 [Anil 1] 4 [Cash 1] 2'],
  [{ sort: '-amount' }, '[Ravi 2] 3 1 [Anil 1] 4 [Cash 1] 2'],
  [{ area: 'Vijayawada' }, '[Anil 1] 4 [Cash 1] 2'],
  [{ pay: 'cash' }, '1 2 3 4'],
  [{ q: 'zinc' }, '[Ravi 1] 3'],
])('with %j the register of sales lists %s', (search, lines) => {
  expect(shown(register('sales', sales, search))).toBe(lines);
});

test('a bill’s total stands on the last of its lines that stand together', () => {
  expect([...register('sales', sales, {}).runTotals]).toEqual([
    ['3', 40.1],
    ['4', 7],
    ['2', 5],
  ]);
  const apart = [...sales, ...sale('5', 'Ravi', 20, { bill: 'other' })];
  expect([...register('sales', apart, { sort: 'amount', q: 'ravi' }).runTotals]).toEqual([
    ['1', 10],
    ['5', 20],
    ['3', 30.1],
  ]);
  expect(registerAreas(sales)).toEqual(['TENALI', 'VIJAYAWADA']);
});

test('a supplier’s companies have their totals, whatever the case of their names', () => {
  const row = (product_id: string, company: string, amount: number): PurchaseRegisterRow => ({
    ...{ party_id: 'p', account_name: 'Agro Agencies', product_id, product_name: product_id, company },
    ...{ area: '', quantity: 1, amount, unpriced_lines: amount ? 0 : 1 },
  });
  const lines = [row('a', 'Iffco', 10), row('b', 'IFFCO', 5), row('c', 'Zuari', 0)].map(purchaseRegisterLine);
  const view = register('purchases', lines, {});
  expect([...view.runTotals.values()]).toEqual([15, 0]);
  expect(view.unpriced).toBe(1);
  expect(register('purchases', lines, { q: 'iffco' }).unpriced).toBe(0);
});

test('sales of a representative stand by customer, or one line for each product', () => {
  const row = (account_name: string, product: string, representative: string): RepresentativeSalesRow => ({
    ...{ account_id: account_name, account_name, product_id: '', product_name: product, company: '' },
    ...{
      representative,
      sales_quantity: 3,
      return_quantity: 1,
      net_quantity: 2,
      sales: 30,
      returns: 10,
      net: 20,
    },
    unpriced_lines: 0,
  });
  const lines = [row('Ravi', 'Urea', 'Kiran '), row('Anil', 'UREA', 'KIRAN'), row('Ravi', 'Zinc', '')].map(
    representativeSalesLine,
  );
  expect(shown(register('representative', lines, { rep: 'kiran' }))).toBe(
    '[Anil 1] Anil:UREA [Ravi 1] Ravi:UREA',
  );
  const products = register('representative', lines, { view: 'products' });
  expect(shown(products)).toBe('[Urea 2] [Zinc 1]');
  expect(products.totals).toMatchObject({ net: 6, netValue: 60 });
});
