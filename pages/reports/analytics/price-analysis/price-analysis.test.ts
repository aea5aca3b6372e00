/*
 * Checks the price analysis from raw answer to printed rows, through the real search parser and
 * column table. One small answer of bills and lines serves most tests, and some replace its bills
 * and lines to set up a case of their own. Views are compared by the order of their ids and by
 * their figures.
 */
import type { PriceAnalysis } from '@zarvo/native-contract/books/reports/analytics/party-product-analysis';
import type { RegisterNames } from '@zarvo/native-contract/books/reports/lines/registers';
import { thousandths } from '@zarvo/values/thousandths';
import { expect, test } from 'vitest';
import { paperColumns } from '~/kit/report/list-columns';
import { isGroupRow } from '~/kit/report/report-view';
import { priceAnalysisColumns } from './columns';
import { type PriceReport, priceAnalysisLines } from './lines';
import { buildPriceAnalysisView, priceAnalysisFilterOptions } from './model';
import { isHeading, priceAnalysisPrintRows } from './print-rows';
import { parsePriceAnalysisSearch } from './route';

const names: RegisterNames = {
  products: {
    ...{ id: ['urea', 'zinc'], name: ['UREA', 'ZINC'], group: ['Urea', 'Zinc'], group_code: ['', ''] },
    ...{ company: ['', 'Zuari'], packing_factor: [0.5, 0.5] },
  },
  parties: { id: ['ravi'], name: ['Ravi'], trade_name: [''], area: [''], representative: [''] },
};

type Line = [
  ...[bill: number, id: string, product: string, batch: string, units: number, paise: number | null],
  ...[agreed: number, reference: string, made?: string, expiry?: string],
];

/**
 * The answer holds one array per field, all in the same line order, so each test row is turned
 * into columns here. A line of 4000 units and 2400 paise comes out as quantity 4, amount 24 and
 * price 6; null paise leaves it unpriced.
 */
function columnsOf(...lines: Line[]): PriceAnalysis['lines'] {
  return {
    bill: lines.map(([bill]) => bill),
    id: lines.map(([, id]) => id),
    product: lines.map(([, , product]) => product),
    batch: lines.map(line => line[3]),
    units: lines.map(line => thousandths(line[4])),
    paise: lines.map(line => line[5]),
    agreed: lines.map(line => line[6]),
    reference: lines.map(line => line[7]),
    made: lines.map(line => line[8] ?? ''),
    expiry: lines.map(line => line[9] ?? ''),
  };
}

/** Ravi bought urea, agreed at 5, and brought one back; somebody paid zinc at once. */
const answer: PriceAnalysis = {
  bills: [
    [1, 'b1', 'SIN', 'ravi', 'S-1', '2025-06-02', '2025-06-02'],
    [2, 'b2', 'SIN', '', 'S-2', '2025-06-01', '2025-06-01'],
    [3, 'b3', 'SR', 'ravi', 'R-1', '2025-06-01', ''],
    [-1, '', 'SIN', 'ravi', '', '2025-06-09', '2025-06-09'],
  ],
  lines: columnsOf(
    [1, 'urea-1', 'urea', 'B1', 4000, 2400, 5, 'DC 9'],
    [1, 'zinc-1', 'zinc', '', 1000, 700, 0, ''],
    [2, 'zinc-2', 'zinc', '', 2000, 1400, 0, ''],
    [3, 'urea-back', 'urea', '', 1000, 600, 5, ''],
    [-1, 'urea-goods', 'urea', '', 3000, null, 0, 'DC 12'],
  ),
  goods: [['zinc-1', 'DC 3', '2025-05-30']],
  cash_name: 'Cash Sales',
};

/**
 * An empty search takes the parser's defaults, so cash bills are in unless a test sets `cash:
 * false`.
 */
const build = (report: PriceReport, given: PriceAnalysis, search: object) =>
  buildPriceAnalysisView(
    report,
    priceAnalysisLines(report, names, [given]),
    parsePriceAnalysisSearch({ ...search }),
    priceAnalysisColumns(report),
  );
const shown = (view: ReturnType<typeof build>) =>
  view.rows.map(row => (isGroupRow(row) ? `[${row.label}]` : row.id)).join(' ');

// The second case leaves `cash` true and still loses the cash bill, since a chosen party overrules
// it. By amount the return comes first with -6, then the goods without a price, then 7 and 24. "DC
// 3" is found through the goods reference of zinc-1, not through its bill.
test.each([
  [{}, '[Cash Sales] zinc-2 [Ravi] urea-1 urea-goods urea-back zinc-1'],
  [{ party: ['ravi'] }, '[Ravi] urea-1 urea-goods urea-back zinc-1'],
  [{ party: ['anil'], cash: false }, ''],
  [{ mfr: ['Zuari'] }, '[Cash Sales] zinc-2 [Ravi] zinc-1'],
  [{ sort: 'amount', cash: false }, '[Ravi] urea-back urea-goods zinc-1 urea-1'],
  [{ q: 'DC 3' }, '[Ravi] zinc-1'],
])('with %j the prices stand as %s', (search, lines) => {
  expect(shown(build('price', answer, search))).toBe(lines);
});

test('a day’s bills to the same party stand by their numbers, however they were paid', () => {
  const bill = (entry: number, number: string): PriceAnalysis['bills'][number] => [
    ...([entry, number, 'SIN', '', number, '2025-06-01', '2025-06-01'] as const),
  ];
  const line = (entry: number, id: string): Line => [...([entry, id, 'urea', '', 1000, 600, 0, ''] as const)];
  // The bills come in as 10, 9, 11. Compared as plain text, S-10 and S-11 would stand before S-9.
  // The two lines of S-9 keep the order they came in.
  const counter: PriceAnalysis = {
    ...answer,
    bills: [bill(2, 'S-10'), bill(1, 'S-9'), bill(3, 'S-11')],
    lines: columnsOf(line(2, 'tenth'), line(1, 'ninth'), line(1, 'ninth too'), line(3, 'eleventh')),
  };
  expect(shown(build('price', counter, {}))).toBe('[Cash Sales] ninth ninth too tenth eleventh');
});

test('a return is taken off with its difference to the agreed price', () => {
  const { lines, totals, filled, returns, unpriced } = build('price', answer, {});
  // The difference is quantity times price less agreed price: 4 × (6 - 5) = 4 for the sale, and -1
  // × (6 - 5) = -1 for the return.
  expect(lines.find(line => line.id === 'urea-1')?.figures).toMatchObject({ price: 6, agreed: 5, diff: 4 });
  expect(lines.find(line => line.id === 'urea-back')?.figures).toMatchObject({
    ...{ qty: -1, ltkg: -0.5, price: 6, amount: -6, diff: -1 },
  });
  // Quantity is 4 + 1 + 2 - 1 + 3 = 9, with the unpriced goods counted. Amount is 24 + 7 + 14 - 6
  // = 39, to which they add nothing.
  expect(totals).toMatchObject({ qty: 9, amount: 39, diff: 3 });
  // No line here has dates, so `made` and `expiry` are missing from the list.
  const shown = Object.entries(filled ?? {}).flatMap(([key, known]) => (known?.found ? [key] : []));
  expect({ shown, returns, unpriced }).toEqual({
    shown: ['type', 'goods', 'goodsDay', 'batch', 'ltkg', 'agreed', 'diff'],
    returns: 1,
    unpriced: 1,
  });
  // Find takes no column from the screen, and paper has no empty one.
  expect(build('price', answer, { q: 'DC 3' }).filled?.type).toEqual({ listed: true, found: false });
});

test('a sale to a supplier takes off only from what that one supplied, and what went back always does', () => {
  const supplied: PriceAnalysis = {
    ...answer,
    bills: [
      [1, 'b1', 'PIN', 'ravi', 'P-1', '2025-06-01', '2025-06-01'],
      [2, 'b2', 'SIN', 'ravi', 'S-1', '2025-06-02', '2025-06-02'],
      [3, 'b3', 'PR', 'ravi', 'PPR-9', '2025-06-03', '2025-06-03'],
    ],
    lines: columnsOf(
      [1, 'in', 'urea', '', 4000, 2400, 0, '', '2025-01-01', ''],
      [2, 'out', 'urea', '', 1000, 600, 0, ''],
      [2, 'stray', 'zinc', '', 1000, 600, 0, ''],
      [3, 'back', 'zinc', '', 1000, 300, 0, ''],
    ),
  };
  const view = build('supplier', supplied, {});
  expect(shown(view)).toBe('[Ravi] in out back');
  // The purchase of 24 less the sale of 6 and the goods sent back for 3 gives 15. The stray zinc
  // sale would have made it 9.
  expect(view.totals.amount).toBe(15);
  expect(shown(build('supplier', supplied, { q: 'PPR-9' }))).toBe('[Ravi] back');
  // The purchase itself isn't found by "S-1", yet its sale stays, because stray sales are sorted
  // out before the find.
  expect(shown(build('supplier', supplied, { q: 'S-1' }))).toBe('[Ravi] out');
});

test('on paper every product, group, company and party has its total', () => {
  const table = priceAnalysisColumns('price');
  const listed = build('price', answer, { cash: false }).rows;
  const { rows, labels } = priceAnalysisPrintRows('price', listed, table);
  // Lines read as label and id, headings start with "#", and totals give their amount, or their
  // LTKG where they sum no amount, as the group totals do.
  const told = rows.map(row => {
    if (!isGroupRow(row)) return `${labels.get(row.id) ?? ''}|${row.id}`;
    return isHeading(row) ? `# ${row.label}` : `${row.label} ${row.figures.amount ?? row.figures.ltkg}`;
  });
  // Urea nets 24 - 6 = 18, and the unpriced goods add nothing. They do count in the LTKG: (4 + 3 -
  // 1) × 0.5 = 3. A product without returns has a "Product Total" instead of a "Net Total", and
  // the party ends at 18 + 7 = 25.
  expect(told).toEqual([
    ...['# Ravi', '# (No manufacturer)', 'UREA|urea-1', '|urea-goods', 'Returns :|urea-back'],
    ...['Net Total : 18', '[Urea] LTKG 3', '(No manufacturer) Total Value 18'],
    ...['# Zuari', 'ZINC|zinc-1', 'Product Total : 7', '[Zinc] LTKG 0.5', 'Zuari Total Value 7'],
    'Ravi Total Value 25',
  ]);
  // Nobody has said what these goods cost, so they don't stand there as free ones.
  const unpriced = rows.find(row => row.id === 'urea-goods');
  const figures = paperColumns(table, { hide: [] }, rows).filter(
    ({ key }) => key === 'price' || key === 'amount',
  );
  expect(figures.map(({ value }) => unpriced && value(unpriced))).toEqual(['', '']);
  // Folding a party keeps its heading and its own total; the headings, lines and totals between
  // them go.
  const folded = priceAnalysisPrintRows('price', listed, table, line => line.party.name === 'Ravi').rows;
  expect(folded.map(row => isGroupRow(row) && row.label)).toEqual(['Ravi', 'Ravi Total Value']);
  // Sorted by date, returns stand between the bills: only the first of them is headed as one.
  const byDate: PriceAnalysis = {
    ...answer,
    bills: (['SIN', 'SR', 'SIN', 'SR'] as const).map((kind, day) => [
      ...([day, `b${day}`, kind, 'ravi', `${day}`, `2025-06-0${day + 1}`, ''] as const),
    ]),
    lines: columnsOf(...[0, 1, 2, 3].map((day): Line => [day, `${day}`, 'urea', '', 1000, 600, 0, ''])),
  };
  const sorted = priceAnalysisPrintRows('price', build('price', byDate, { sort: 'date' }).rows, table);
  // The later sale and the second return, ids 2 and 3, have no label at all: the product is
  // already named and its returns already headed.
  expect([...sorted.labels]).toEqual([
    ['0', 'UREA'],
    ['1', 'Returns :'],
  ]);
});

test('the groups on offer follow the chosen companies', () => {
  const lines = priceAnalysisLines('price', names, [answer]);
  // Both companies' goods are in these lines, but only the Zuari group is on offer. The cash
  // customer is no party to choose, and urea's blank company gives no choice either.
  expect(priceAnalysisFilterOptions(lines, ['Zuari'])).toEqual({
    parties: [{ value: 'ravi', label: 'Ravi' }],
    manufacturers: ['Zuari'],
    groups: ['Zinc'],
  });
});
