/*
 * Checks the stock transaction reports from rows or daily trade parts through to the finished
 * view, without drawing a screen. The helpers row and trade make input, while view and viewOf
 * parse a raw search and build the view as a report's config asks. Most expectations then compare
 * the order of groups and lines through shown, or the totals and group notes. Marking is tested by
 * cutting a finished view down with markedView.
 */
import type {
  DailyTrade,
  StockTransactionRow,
} from '@zarvo/native-contract/books/reports/lines/stock-transactions';
import { runAtOnce } from '@zarvo/values/steps';
import { thousandths } from '@zarvo/values/thousandths';
import { expect, test } from 'vitest';
import { sumColumns } from '~/kit/report/column-sums';
import { isGroupRow, markedView } from '~/kit/report/report-view';
import { batchSalesConfig } from './batch-sales';
import type { StockTransactionReportConfig } from './config';
import { dealerConfig } from './dealer';
import { buildStockTransactionView, type StockTransactionLine, stockTransactionLines } from './model';
import { formatPercentChange } from './rate-verification';
import { saleAraConfig } from './sale-ara';
import { parseStockTransactionSearch } from './search';
import { tradeLines } from './trade-lines';

/**
 * Later spreads win, so a test names just what matters to it. Left alone, each row has a quantity
 * of 2 and an amount of 10, which the expected totals count on.
 */
function row(party: string, more: Partial<StockTransactionRow> = {}): StockTransactionRow {
  return {
    ...{ invoice_id: `bill-${party}`, date: '2025-06-01', reference: 'S/1', party_name: party },
    ...{ item_id: 'urea', item_name: 'Urea', quantity: 2, amount: 10 },
    ...more,
  };
}

function view(config: StockTransactionReportConfig, rows: StockTransactionRow[], raw: object = {}) {
  return viewOf(config, stockTransactionLines(rows), raw);
}

/**
 * The raw search goes through the parser first, so a test that gives none runs with the report's
 * default choices. The build works in steps, and runAtOnce carries it to its end so that the
 * result can be compared directly.
 */
function viewOf(config: StockTransactionReportConfig, lines: StockTransactionLine[], raw: object = {}) {
  const search = parseStockTransactionSearch(config.choices, { ...raw });
  const { q, batch } = search;
  return runAtOnce(
    buildStockTransactionView(lines, {
      ...{ levels: config.levels(search), order: config.order?.(search), q },
      table: config.table(search),
      summary: config.summary?.(search) ?? false,
      ...(config.batch && { batch }),
    }),
  );
}

/**
 * Writes a group as its label and count in brackets, with a dash for each level: a group Urea of 2
 * lines at level 1 reads -[Urea 2]. Other lines give their party.
 */
const shown = (found: { rows: ReturnType<typeof view>['rows'] }) =>
  found.rows.map(line =>
    isGroupRow(line) ? `${'-'.repeat(line.level ?? 0)}[${line.label} ${line.count}]` : line.text.party,
  );

/**
 * Two sales to one customer differ in batch and date, and the area "* City" is there to be counted
 * as no village.
 */
const batches = [
  row('Ravi', { area: 'TENALI', date: '2025-06-01' }),
  row('Ravi', { area: 'TENALI', date: '2025-06-09', batch_number: 'B1' }),
  row('Anil', { area: '* City' }),
];

test('who bought a batch stands by village or by customer, stock without a batch last', () => {
  const byVillage = view(batchSalesConfig, batches);
  expect(shown(byVillage)).toEqual(['[TENALI 2]', 'Ravi', 'Ravi', '[(No village) 1]', 'Anil']);
  // B1 comes first although its sale of 9 June is later than the one of 1 June without a batch:
  // here the batch decides before the date.
  expect(byVillage.lines.map(line => line.text.batch)).toEqual(['B1', '', '']);
  // The label has the village after the customer's name; Anil stands alone, as his area counts as
  // none.
  expect(shown(view(batchSalesConfig, batches, { view: 'customer' }))).toEqual([
    ...['[Anil 1]', 'Anil'],
    ...['[Ravi, TENALI 2]', 'Ravi', 'Ravi'],
  ]);
});

// Two of the three rows lack a batch, so the blank value and the searched words "no batch" both
// leave 2, and B1 leaves 1.
test.each([
  [{ batch: ' ' }, 2],
  [{ batch: 'B1' }, 1],
  [{ q: 'no batch' }, 2],
])('the address %j leaves %i lines', (search, count) => {
  expect(view(batchSalesConfig, batches, search).lines).toHaveLength(count);
});

test('a summary has a line for each dealer, which can be marked', () => {
  // The two bills with the party id r become one line, which shows the GSTIN even though just the
  // later bill has it. The bill without a party name goes under Cash.
  const bills = [row('Ravi', { party_id: 'r' }), row(''), row('Ravi', { party_id: 'r', gstin: '37X' })];
  const summary = view(dealerConfig, bills);
  expect(summary.rows.map(line => !isGroupRow(line) && [line.name, line.text.gstin])).toEqual([
    ['Ravi', '37X'],
    ['Cash', ''],
  ]);
  // The lines count bills, 2 for Ravi and 1 for Cash, and three bills of 10 make 30.
  expect(summary.lines.map(line => line.figures.count)).toEqual([2, 1]);
  expect(summary.totals).toEqual({ count: 3, amount: 30 });
  const table = dealerConfig.table(parseStockTransactionSearch(dealerConfig.choices, {}));
  // The totals of a marked view are summed again from the marked lines: Ravi alone leaves 2 bills
  // and 20.
  const marked = markedView(summary, new Set([summary.lines[0]?.id ?? '']), parties =>
    sumColumns(table, parties),
  );
  expect([marked.rows.length, marked.totals]).toEqual([1, { count: 2, amount: 20 }]);
});

/**
 * Makes lines from bills by way of the column-wise answer that tradeLines reads. Each item sold
 * counts as quantity 2 and amount 10, of which 8 is taxable and 2 is GST.
 */
function trade(
  bills: [date: string, party: string, mode: 'cash' | 'credit', book: string, items: string[]][],
) {
  // Each item keeps the index of its bill: bills with one and two items give the indexes 0, 1, 1,
  // which tie the lines to the bills through entry.
  const lines = bills.flatMap(([, , , , items], bill) => items.map(item => ({ bill, item })));
  // The lists within bills, and those within lines, must be equally long, since position joins the
  // values of one record.
  const part: DailyTrade = {
    bills: {
      entry: bills.map((_, bill) => bill),
      invoice_id: bills.map((_, bill) => `bill-${bill}`),
      date: bills.map(([date]) => date),
      reference: bills.map((_, bill) => `S/${bill}`),
      party_id: bills.map(() => ''),
      party_name: bills.map(([, party]) => party),
      payment_mode: bills.map(([, , mode]) => mode),
      book: bills.map(([, , , book]) => book),
    },
    lines: {
      entry: lines.map(({ bill }) => bill),
      item_id: lines.map(({ item }) => item),
      batch_number: lines.map(() => ''),
      units: lines.map(() => thousandths(2000)),
      paise: lines.map(() => 1000),
      taxable_paise: lines.map(() => 800),
      gst_paise: lines.map(() => 200),
    },
  };
  const products = {
    id: ['urea', 'zinc'],
    name: ['Urea', 'Zinc'],
    group: [],
    group_code: [],
    company: [],
    packing_factor: [],
  };
  // No parties are passed and the bills have empty party ids, so the names expected below come
  // from the bills' own party_name.
  return tradeLines(
    { products, parties: { id: [], name: [], trade_name: [], area: [], representative: [] } },
    [part],
  );
}

test('a day has its products, and tells of cash and credit what its marked lines sold', () => {
  // Anil's bill lists zinc before urea, yet Urea is expected first, so the order of products does
  // not come from the bill.
  const lines = trade([
    ['2025-06-01', 'Ravi', 'cash', '', ['urea']],
    ['2025-06-01', 'Anil', 'credit', '', ['zinc', 'urea']],
    ['2025-06-02', 'Ravi', 'credit', '', ['urea']],
  ]);
  const days = viewOf(saleAraConfig, lines);
  expect(shown(days)).toEqual([
    ...['[01-06-2025 3]', '-[Urea 2]', 'Ravi', 'Anil', '-[Zinc 1]', 'Anil'],
    ...['[02-06-2025 1]', '-[Urea 1]', 'Ravi'],
  ]);
  // Four lines sold make quantity 8 and amount 40. One of them is cash, taxable 8; three are
  // credit, with GST of 3 × 2 = 6.
  expect(days.totals).toMatchObject({ quantity: 8, amount: 40, cashTaxable: 8, creditGst: 6 });
  const search = parseStockTransactionSearch(saleAraConfig.choices, {});
  const notes = (rows: typeof days.rows) =>
    rows.filter(isGroupRow).map(group => saleAraConfig.groupNote?.(group, search));
  // The first day has one cash line and two credit lines, hence 8.00 and 2.00 against 16.00 and
  // 4.00.
  expect(notes(days.rows)[0]).toBe('Ca.Sales 8.00 GST 2.00 · Cr.Sales 16.00 GST 4.00');
  // The third line in the shown order is Anil's zinc, sold on credit, so its day is left with a
  // single product.
  const marked = markedView(days, new Set([days.lines[2]?.id ?? '']), sales =>
    sumColumns(saleAraConfig.table(search), sales),
  );
  expect(shown(marked)).toEqual(['[01-06-2025 1]', '-[Zinc 1]', 'Anil']);
  // With no cash line marked, the cash half of the note goes away; the product group has an empty
  // note.
  expect(notes(marked.rows)).toEqual(['Cr.Sales 8.00 GST 2.00', '']);
});

test('by bill book, a day has the books one after the other, and bills bear their names', () => {
  const lines = trade([
    ['2025-06-01', 'Ravi', 'cash', 'Wholesale', ['urea']],
    ['2025-06-01', 'Anil', 'cash', 'Retail', ['zinc']],
    ['2025-06-02', 'Ravi', 'cash', 'Retail', ['urea']],
  ]);
  // Retail comes before Wholesale within 1 June although its bill was entered second, while the
  // days stay in order.
  expect(lines.map(({ text }) => text.reference)).toEqual(['Retail S/1', 'Wholesale S/0', 'Retail S/2']);
});

// A small fall keeps its sign even when it rounds to 0.0, and the sign is a true minus, not a
// hyphen. Zero itself has no sign.
test.each([
  [12.345, '+12.3%'],
  [-0.04, '−0.0%'],
  [0, '0.0%'],
])('a difference of %d reads %s', (percent, text) => {
  expect(formatPercentChange(percent)).toBe(text);
});
