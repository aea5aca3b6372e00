/*
 * Checks how rows become the lines, groups and totals of the reports, and which choices the
 * address keeps for each kind. Rows are taken through the search parser, the columns and the
 * model, as they are on the screen. Most results are read as a short string of line ids with group
 * headings in brackets, so that one comparison covers order, grouping and filtering at once.
 */
import type { PartyProductRow } from '@zarvo/native-contract/books/reports/analytics/party-product-analysis';
import { expect, test } from 'vitest';
import { paperColumns } from '~/kit/report/list-columns';
import { isGroupRow } from '~/kit/report/report-view';
import type { PartyProductKind } from './choices';
import { partyProductColumns } from './columns';
import { buildPartyProductView } from './model';
import { parsePartyProductSearch } from './route';

/**
 * Clears the sale's own figures; a return spreads this over the defaults and fills the `return_`
 * figures instead.
 */
const NONE = { quantity: 0, amount: 0, recorded_amount: 0, current_pack_quantity: 0 };

/**
 * A credit sale of 2 units at 5.25, which makes 10.50. `more` is spread last and so wins over
 * every default. Bill id and number follow from `id`, which puts each row on a bill of its own
 * unless a test says otherwise.
 */
function row(id: string, more: Partial<PartyProductRow> = {}): PartyProductRow {
  return {
    ...{ id, kind: 'SIN', payment: 'credit', party_id: 'ravi', party_name: 'Ravi', party_type: 'Customer' },
    ...{ area: 'TENALI', phone: '', product_id: 'urea', product_name: 'Urea 45kg', company: 'IFFCO' },
    ...{ group_name: 'Urea', batch: '', invoice_id: `bill-${id}`, invoice_number: `S-${id}` },
    ...{ book_reference: `S-${id}`, date: '2025-06-01', ...NONE, quantity: 2, amount: 10.5 },
    ...{ recorded_amount: 10.5, current_pack_quantity: 90, return_quantity: 0, return_amount: 0 },
    ...{ return_recorded_amount: 0, return_current_pack_quantity: 0, price: 5.25, amount_known: true },
    ...more,
  };
}

const returned = { return_quantity: 1, return_amount: 5.25, return_recorded_amount: 5.25 };
/**
 * 10 comes before 9 on purpose: compared as plain text, `S-10` would stay ahead of `S-9`. The zinc
 * row's group differs from `Urea` in case and by a trailing space, yet both must fall into one
 * group.
 */
const sales = [
  row('10'),
  row('9'),
  row('8', { kind: 'SR', ...NONE, ...returned, return_current_pack_quantity: 45 }),
  row('7', { product_id: 'zinc', product_name: 'Zinc 1kg', group_name: 'UREA ', company: '' }),
];

/**
 * Parsing first lets a case name only what departs from the defaults of its kind.
 */
const build = (kind: PartyProductKind, rows: PartyProductRow[], search: object) => {
  const choices = parsePartyProductSearch(kind, { ...search });
  const table = partyProductColumns(kind, { ...choices, hidesPhones: false });
  return buildPartyProductView(kind, rows, choices, table);
};
const shown = (view: ReturnType<typeof build>) =>
  view.rows.map(line => (isGroupRow(line) ? `[${line.label}]` : line.id)).join(' ');

// Under its product the return 8 stands after the sales, but a sort by amount puts it first, as it
// counts −5.25 there. An order by invoice does away with the groups.
test.each([
  [{}, '[Urea 45kg] 9 10 8 [Zinc 1kg] 7'],
  [{ returns: false }, '[Urea 45kg] 9 10 [Zinc 1kg] 7'],
  [{ order: 'invoice' }, '7 8 9 10'],
  [{ items: ['zinc'] }, '[Zinc 1kg] 7'],
  [{ sort: 'amount' }, '[Urea 45kg] 8 9 10 [Zinc 1kg] 7'],
  [{ view: 'group' }, 'group:UREA'],
])('with %j a customer’s products stand as %s', (search, lines) => {
  expect(shown(build('customer-products', sales, search))).toBe(lines);
});

test('a return is below zero in the detail, and nets in the summary whatever the detail shows', () => {
  const detail = build('customer-products', sales, {});
  // The price stays above zero, since −5.25 for −1 unit is still 5.25 a unit.
  expect(detail.lines.find(line => line.id === '8')).toMatchObject({
    text: { type: 'Return' },
    figures: { qty: -1, ltkg: -45, price: 5.25, amount: -5.25 },
  });
  // Urea has 2 + 2 = 4 units sold and 1 returned, so 3 net; 90 + 90 − 45 gives 135, and 21 − 5.25
  // gives 15.75.
  const summary = build('customer-products', sales, { view: 'summary', returns: false });
  expect(summary.lines[0]?.figures).toMatchObject({
    ...{ qty: 4, returned: 1, net: 3, ltkg: 135, amount: 21, netAmount: 15.75 },
  });
  // Both come to 26.25: three sales of 10.50 less the return of 5.25.
  expect(summary.totals.netAmount).toBe(detail.totals.amount);
  const groups = build('customer-products', sales, { view: 'group' });
  expect(groups.lines).toMatchObject([{ name: 'Urea', productIds: ['urea', 'zinc'] }]);

  // Two units without an amount would pull the average price down if they were counted in its
  // divisor.
  const unpriced = row('11', { amount_known: false, amount: 0 });
  const withUnpriced = build('customer-products', [...sales, unpriced], { view: 'group' });
  expect(withUnpriced.lines[0]?.figures.price).toBe(groups.lines[0]?.figures.price);
});

test('delivered goods that wait for their bill can be left out', () => {
  // An empty bill id is what marks goods as waiting for their bill.
  const goods = row('11', { invoice_id: '' });
  const billed = build('customer-products', [...sales, goods], { billed: true });
  expect(billed.lines).toEqual(build('customer-products', sales, {}).lines);
});

/**
 * Anil is a farmer from another village, Dev is customer and supplier at once and has no village,
 * row 4 is a cash buyer without an account, and row 5 is a second line of Ravi's that lacks a
 * price.
 */
const buyers = [
  row('1', { payment: 'cash' }),
  row('2', { party_id: 'anil', party_name: 'Anil', party_type: 'Farmer', area: 'Bapatla', phone: '98' }),
  row('3', { party_id: 'dev', party_name: 'Dev', party_type: 'Customer - Supplier', area: '' }),
  row('4', { party_id: '', party_name: 'Cash / Counter Party', party_type: '', payment: 'cash', area: '' }),
  row('5', { party_id: 'ravi', amount_known: false, amount: 0, recorded_amount: 0 }),
];

// Buyers without a village come last, under `* City`. One without an account is known by his name
// and village, here `name:CASH SALES|` with nothing after the bar. Ravi, who has one cash and one
// credit line, is found under both `customer` and `farmer`.
test.each([
  [{}, '[Bapatla] anil [TENALI] ravi [* City] name:CASH SALES| dev'],
  [{ order: 'party' }, 'anil name:CASH SALES| dev ravi'],
  // A summary has no days to sort by.
  [{ order: 'date' }, '[Bapatla] anil [TENALI] ravi [* City] name:CASH SALES| dev'],
  [{ order: 'date', view: 'detail' }, '1 2 3 4 5'],
  [{ order: 'party', view: 'detail' }, '[Anil] 2 [Cash Sales] 4 [Dev] 3 [Ravi] 1 5'],
  [{ who: 'customer', order: 'party' }, 'dev ravi'],
  [{ who: 'farmer', order: 'party' }, 'anil name:CASH SALES| ravi'],
])('with %j a product’s customers stand as %s', (search, lines) => {
  const view = build('product-customers', buyers, search);
  expect(shown(view)).toBe(lines);
});

test('a buyer without an account is told from all others of his name, until Find says something else', () => {
  // Two buyers called Ravi who differ only by village, which also serves as their row id.
  const ofName = ['Tenali', 'Guntur'].map(area => row(area, { party_id: '', area, payment: 'cash' }));
  const search = { view: 'detail', order: 'date', party: 'name:RAVI|TENALI' };
  const found = (q: string) => shown(build('product-customers', [row('1'), ...ofName], { ...search, q }));
  // As long as Find holds the buyer's name, the key in `party` narrows the lines to the one from
  // Tenali. With `rav` the key gives way, and all three rows match.
  expect(found('Ravi')).toBe('Tenali');
  expect(found('rav')).toBe('Tenali Guntur 1');
});

test('goods without a price are counted and told', () => {
  const view = build('product-customers', buyers, {});
  // All five rows count for quantity, 5 × 2 = 10, but only the four priced ones for the amount, 4
  // × 10.50 = 42.
  expect(view).toMatchObject({ unpriced: 1, totals: { qty: 10, amount: 42 } });
  const shape = { view: 'detail', order: 'party', returns: true, hidesPhones: false } as const;
  const { rows } = build('product-customers', buyers, shape);
  const printed = paperColumns(partyProductColumns('product-customers', shape), { hide: [] }, rows);
  const amount = printed.find(({ key }) => key === 'amount');
  // Row 5 must print as a blank, since a zero would pass for a real amount. Group headings are
  // skipped.
  const amounts = rows.flatMap(row => (isGroupRow(row) ? [] : amount?.value(row)));
  expect(amounts.filter(text => text === '')).toHaveLength(1);
});

test('the address keeps what the report knows', () => {
  // Every kind gets the same full address, so each expectation shows what that kind drops or
  // replaces.
  const of = (kind: PartyProductKind) =>
    parsePartyProductSearch(kind, {
      ...{
        party: 'p',
        product: 'i',
        items: ['i'],
        view: 'group',
        who: 'farmer',
        order: 'party',
        pay: 'cash',
      },
    });
  expect(of('customer-products')).toMatchObject({ party: 'p', product: '', view: 'group', order: 'product' });
  // A supplier's report has no `group` style and falls back to its usual one; the payment filter
  // and `who` do not apply to it.
  expect(of('supplier-products')).toMatchObject({ view: 'detail', pay: '', who: 'both' });
  expect(of('product-customers')).toMatchObject({
    items: [],
    view: 'summary',
    who: 'farmer',
    returns: false,
  });
});
