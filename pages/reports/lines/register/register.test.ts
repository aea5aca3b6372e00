/*
 * Checks the registers from raw answers to the finished view. Small answers are made by hand,
 * turned into lines, and run through buildRegister with choices that the screen's own parser has
 * read. Views are compared as short texts, in which a heading stands as its label and count in
 * brackets and a line as its id. The cases cover order, filters, run totals, lines without a price
 * and the conversion of packs.
 */
import type {
  PurchaseRegisterRow,
  RegisterNames,
  RepresentativeSales,
  SalesRegister,
} from '@zarvo/native-contract/books/reports/lines/registers';
import { runAtOnce } from '@zarvo/values/steps';
import { thousandths } from '@zarvo/values/thousandths';
import { expect, test } from 'vitest';
import { isGroupRow } from '~/kit/report/report-view';
import { registerColumns } from './columns';
import {
  buildRegister,
  purchaseRegisterLine,
  type RegisterLine,
  registerAreas,
  saleRegisterLines,
} from './model';
import { representativeLines } from './representative';
import { parseRegisterSearch, type RegisterKind } from './search';

interface Sale {
  mode?: 'cash';
  area?: string;
  /** Of a buyer without an account. */
  place?: string;
  product?: string;
  /**
   * Lines with the same bill share a total. By default it follows from the party, so both lines of
   * Ravi are on bill-Ravi.
   */
  bill?: string;
}

/**
 * Makes a bill with a single line. A place leaves party_id empty, so the buyer isn't found among
 * the parties and the place has to serve as the area.
 */
function sale(id: string, party: string, amount: number, more: Sale = {}): RegisterLine[] {
  const { mode = 'credit', area = 'Tenali', place = '', product = 'Urea', bill = `bill-${party}` } = more;
  const register: SalesRegister = {
    bills: {
      ...{ entry: [1], id: [bill], date: ['2025-06-01'], number: [`S/${id}`] },
      ...{ mode: [mode], account_name: [party], party_id: [place ? '' : party], place: [place] },
    },
    lines: {
      ...{ entry: [1], id: [id], product_id: ['p'], units: [thousandths(1000)] },
      ...{ entered_price: [amount], paise: [amount * 100] },
    },
  };
  // Each call brings its own names, so the id 'p' can stand for Urea in one sale and for Zinc in
  // another.
  return saleRegisterLines(names([['p', product]], [[party, area]]), [register]);
}

/** Products come in packs of half a kilogram. */
function names(
  products: [id: string, name: string][],
  parties: [id: string, areaOrRep: string][],
): RegisterNames {
  // The group is the first word of a name: 'Urea 5kg' and 'Urea 9kg' are both in Urea, which the
  // test of kilograms needs.
  const [ids, named] = [products.map(([id]) => id), products.map(([, name]) => name)];
  const accounts = parties.map(([id]) => id);
  // The same text fills area and representative: sales pass an area here, the test of
  // representatives passes their names.
  const areas = parties.map(([, area]) => area);
  return {
    products: {
      id: ids,
      name: named,
      group: named.map(name => name.split(' ')[0] ?? ''),
      group_code: named.map(() => ''),
      company: named.map(() => ''),
      packing_factor: ids.map(() => 0.5),
    },
    parties: { id: accounts, name: accounts, trade_name: accounts, area: areas, representative: areas },
  };
}

const sales = [
  ...sale('1', 'Ravi', 10),
  ...sale('2', 'Cash', 5, { mode: 'cash', place: 'Guntur' }),
  ...sale('3', 'Ravi', 30.1, { product: 'Zinc' }),
  ...sale('4', 'Anil', 7, { area: 'Vijayawada' }),
];

/**
 * The parser fills in the defaults, so a case names only the choices it is about. The columns are
 * made from the same choices as the view, as on the screen.
 */
function register(kind: RegisterKind, lines: RegisterLine[], search: object) {
  const choices = parseRegisterSearch(kind, { ...search });
  return runAtOnce(buildRegister(lines, { kind, ...choices, table: registerColumns(kind, choices) }));
}
const shown = (view: ReturnType<typeof register>) =>
  view.rows.map(row => (isGroupRow(row) ? `[${row.label} ${row.count}]` : row.id)).join(' ');

/**
 * Keeps just the lines that have a run total, so a comparison tells both where a total stands and
 * how much it is.
 */
const totals = (view: ReturnType<typeof register>) =>
  view.lines.flatMap(line => {
    const total = view.runTotal(line);
    return total === undefined ? [] : [[line.id, total]];
  });

// The pay choice takes away the headings but no lines: 1, 3 and 4 are on credit and are still
// listed, since that choice is sent with the query and isn't applied again to lines already read.
test.each([
  [{}, '[Ravi 2] 1 3 [Anil 1] 4 [Cash 1] 2'],
  [{ sort: '-amount' }, '[Ravi 2] 3 1 [Anil 1] 4 [Cash 1] 2'],
  [{ area: 'Vijayawada' }, '[Anil 1] 4'],
  [{ area: 'Guntur' }, '[Cash 1] 2'],
  [{ pay: 'cash' }, '1 2 3 4'],
  [{ q: 'zinc' }, '[Ravi 1] 3'],
])('with %j the register of sales lists %s', (search, lines) => {
  expect(shown(register('sales', sales, search))).toBe(lines);
});

test('a bill’s total stands on the last of its lines that stand together', () => {
  expect(totals(register('sales', sales, {}))).toEqual([
    ['3', 40.1],
    ['4', 7],
    ['2', 5],
  ]);
  // Sorted by amount, the 20 of the other bill comes between 10 and 30.1. The two lines of
  // bill-Ravi are then apart, and each has a total of its own.
  const apart = [...sales, ...sale('5', 'Ravi', 20, { bill: 'other' })];
  expect(totals(register('sales', apart, { sort: 'amount', q: 'ravi' }))).toEqual([
    ['1', 10],
    ['5', 20],
    ['3', 30.1],
  ]);
  // Tenali is the area of two lines and is listed once; Guntur comes from the place of the buyer
  // without an account.
  expect(registerAreas(sales)).toEqual(['GUNTUR', 'TENALI', 'VIJAYAWADA']);
});

test('a supplier’s companies have their totals, whatever the case of their names', () => {
  const row = (product_id: string, company: string, amount: number): PurchaseRegisterRow => ({
    ...{ party_id: 'p', account_name: 'Agro Agencies', product_id, product_name: product_id, company },
    ...{ area: '', quantity: 1, amount, unpriced_lines: amount ? 0 : 1 },
  });
  const lines = [row('a', 'Iffco', 10), row('b', 'IFFCO', 5), row('c', 'Zuari', 0)].map(purchaseRegisterLine);
  const view = register('purchases', lines, {});
  // Iffco and IFFCO make one run, 10 + 5 = 15. The company whose single row has no price still
  // gets a total, of 0.
  expect(totals(view).map(([, total]) => total)).toEqual([15, 0]);
  expect(view.unpriced).toBe(1);
  // The number without a price follows the search: Zuari, which has that row, isn't found by
  // 'iffco'.
  expect(register('purchases', lines, { q: 'iffco' }).unpriced).toBe(0);
});

test('sales of a representative stand by customer, or one line for each product', () => {
  const known = names(
    [
      ['a', 'Urea 5kg'],
      ['b', 'Urea 9kg'],
      ['c', 'Zinc'],
    ],
    [
      ['Ravi', 'Kiran '],
      ['Anil', ''],
    ],
  );
  // Each line is 3 units for 1000 paise, and a line names its bill by the bill's index, which is
  // also its entry.
  const sold = (bills: [account: string, name: string][], lines: [bill: number, product: string][]) => ({
    bills: {
      entry: bills.map((_, bill) => bill),
      account_id: bills.map(([account]) => account),
      account_name: bills.map(([, name]) => name),
    },
    lines: {
      entry: lines.map(([bill]) => bill),
      product_id: lines.map(([, product]) => product),
      units: lines.map(() => thousandths(3000)),
      paise: lines.map(() => 1000),
    },
  });
  // Holds the awkward cases: a product that the names don't have, a product sold out of order, a
  // return, and a buyer without an account who is written 'walk-in' on a bill and 'Walk-in ' on
  // the goods.
  const june: RepresentativeSales = {
    sales: sold(
      [
        ['Ravi', ''],
        ['', 'walk-in'],
        ['Anil', ''],
      ],
      [
        [0, 'b'],
        [0, 'a'],
        [0, 'gone'],
        [1, 'c'],
        [2, 'a'],
      ],
    ),
    returns: sold([['Ravi', '']], [[0, 'a']]),
    goods: [
      {
        account_id: '',
        account_name: 'Walk-in ',
        product_id: 'c',
        isReturn: false,
        units: thousandths(1000),
        paise: null,
      },
    ],
  };
  // The returns of June are kept on purpose, so the same return counts once in each part.
  const july = { ...june, sales: sold([['Ravi', '']], [[0, 'a']]), goods: [] };
  const lines = representativeLines(known, [june, july], false);
  expect(shown(register('representative', lines, {}))).toBe(
    '[Anil 1] Anil:a [Ravi 2] Ravi:a Ravi:b [walk-in 1] name:WALK-IN:c',
  );
  const ofKiran = register('representative', lines, { rep: 'kiran' });
  expect(shown(ofKiran)).toBe('[Ravi 2] Ravi:a Ravi:b');
  // Ravi bought 3 of product a in June and 3 in July, and 3 came back in each part: 6 sold, 6
  // returned, net 0. In money that is 20 against 20.
  expect(ofKiran.lines[0]?.figures).toEqual({
    qty: 6,
    returns: 6,
    net: 0,
    value: 20,
    returnValue: 20,
    netValue: 0,
  });
  // The summary lists headings alone. Urea 5kg counts 2 because Ravi and Anil both bought it, and
  // the one without a price is the goods of the walk-in buyer.
  const products = register('representative', lines, { view: 'products' });
  expect([shown(products), products.unpriced]).toEqual(['[Urea 5kg 2] [Urea 9kg 1] [Zinc 1]', 1]);

  const inKilograms = register('representative', representativeLines(known, [june], true), {});
  expect(shown(inKilograms)).toBe('[Anil 1] Anil:UREA [Ravi 1] Ravi:UREA [walk-in 1] name:WALK-IN:ZINC');
  // June sold 3 + 3 to Ravi, 3 + 1 to the walk-in buyer and 3 to Anil, 13 packs of 0.5 or 6.5. The
  // 3 returned make 1.5, and four priced lines of 10 less one return of 10 leave 30.
  expect(inKilograms.totals).toMatchObject({ qty: 6.5, returns: 1.5, netValue: 30 });
});
