/*
 * Tests three reports through their plain functions, without a browser: the company analysis with
 * its paper, the company turnover, and the batch sales of a group. Small builders fill in rows
 * with empty or zero values, so that a test states just the fields it is about. Search choices go
 * through the routes' own parsers, which also supply the defaults.
 */
import type { CompanyAnalysisRow } from '@zarvo/native-contract/books/reports/analytics/company-analysis';
import type { CompanyTurnoverRow } from '@zarvo/native-contract/books/reports/analytics/company-turnover';
import type { GroupBatchSale } from '@zarvo/native-contract/books/reports/analytics/group-batch-sales';
import { expect, test } from 'vitest';
import { isGroupRow } from '~/kit/report/report-view';
import { companyAnalysisPaper, companyAnalysisTable } from './company-analysis/columns';
import { buildCompanyAnalysisView } from './company-analysis/model';
import { parseCompanyAnalysisSearch } from './company-analysis/route';
import { companyTurnoverColumns } from './company-turnover/columns';
import { buildCompanyTurnoverView } from './company-turnover/model';
import { parseCompanyTurnoverSearch } from './company-turnover/route';
import { buildGroupBatchSales, groupBatchSalesTable } from './group-batch-sales/columns';
import { parseGroupBatchSalesSearch } from './group-batch-sales/route';

/**
 * The given figures are spread last and so replace the zeros. The id stays empty unless given,
 * which is why the line ids expected below start with 'row:'.
 */
function party(party_name: string, figures: Partial<CompanyAnalysisRow>): CompanyAnalysisRow {
  return {
    ...{ id: '', party_id: '', party_name, opening_stock: 0, purchase_amount: 0, purchase_returns: 0 },
    ...{ credit_notes_received: 0, debit_notes_received: 0, sales_amount: 0, return_amount: 0 },
    ...{ debit_notes_issued: 0, credit_notes_issued: 0, closing_stock: 0 },
    ...figures,
  };
}

test('a company’s net value is of all its parties, whatever is found', () => {
  const rows = [
    party('Opening stock', { opening_stock: 100 }),
    party('Agro', {
      purchase_amount: 50,
      purchase_returns: 5,
      debit_notes_received: 1,
      credit_notes_received: 3,
    }),
    party('Ravi', { sales_amount: 90, return_amount: 10, debit_notes_issued: 2, credit_notes_issued: 4 }),
    party('Closing stock', { closing_stock: 80 }),
  ];
  // Find leaves one line with purchases of 50, while the summary still counts the four rows: 100 +
  // 50 − 5 + 1 + 4 is 150 debit, 90 − 10 + 3 + 2 + 80 is 165 credit.
  const { lines, totals, summary } = buildCompanyAnalysisView(rows, { q: 'agro' }, companyAnalysisTable);
  expect([lines.map(({ id }) => id), totals.purchase]).toEqual([['row:Agro'], 50]);
  expect(summary).toMatchObject({ purchases: 150, debit: 150, credit: 165, net: 15 });

  // Hiding the purchase column moves the debit total into its label, while the other two results
  // keep their columns.
  const search = parseCompanyAnalysisSearch({ mfr: 'Iffco', hide: ['purchase'] });
  const total = { label: '', values: {} };
  const paper = companyAnalysisPaper({ total, find: '' }, search, summary, {
    ...{ year: { start: '', end: '' }, notices: [] },
  });
  // The first total is the list's own, passed in blank here, so it is skipped.
  expect(paper.totals?.slice(1)).toEqual([
    { label: 'Dr Total  150.00', values: {} },
    { label: 'Cr Total', values: { sales: '165.00' } },
    { label: 'Net Value [Cr-Dr]', values: { closing: '15.00' } },
  ]);
});

/**
 * An amount brought back makes the row a sales return. The party id is empty, so customers are
 * told apart by name and place, as in the key 'name:RAVI|TENALI' below.
 */
const bill = (id: string, party_name: string, place: string, sold: number, back = 0): CompanyTurnoverRow => ({
  ...{
    id,
    kind: back ? 'SR' : 'SIN',
    party_id: '',
    party_name,
    place,
    invoice_number: id,
    book_reference: '',
  },
  ...{ invoice_id: id, date: '2025-06-01', sales_amount: sold, return_amount: back },
});

/**
 * One name at two places makes two customers, with 5 + 3 = 8 in TENALI and 1 in BAPATLA. The last
 * two rows cancel out, 2 − 2 = 0, so that customer must not appear. Bills 9 and 10 share a date,
 * which leaves their order to the bill number.
 */
const sales = [
  bill('9', 'Ravi', 'TENALI', 5),
  bill('10', 'Ravi', 'TENALI', 3),
  bill('3', 'Ravi', 'BAPATLA', 1),
  bill('4', 'Dev', 'TENALI', 2),
  bill('5', 'Dev', 'TENALI', 0, 2),
];

// In the last case 'item' is no sort key once details are on, so the customers keep their order
// and 'sale' sorts the bills under them, 3 before 5.
test.each([
  [{}, 'Ravi 1, Ravi 8'],
  [{ sort: '-net' }, 'Ravi 8, Ravi 1'],
  [{ party: ['name:RAVI|TENALI'] }, 'Ravi 8'],
  [{ details: true }, '[Ravi BAPATLA], Sale 1, [Ravi TENALI], Sale 5, Sale 3'],
  [{ details: true, sort: '-item,sale' }, '[Ravi BAPATLA], Sale 1, [Ravi TENALI], Sale 3, Sale 5'],
])('with %j a company’s customers stand as %s', (search, lines) => {
  const choices = parseCompanyTurnoverSearch({ ...search });
  const view = buildCompanyTurnoverView(sales, choices, companyTurnoverColumns(choices.details));
  // Headings are put in brackets with their place, to tell them from bills in the joined text.
  const told = view.rows.map(row =>
    isGroupRow(row) ? `[${row.label} ${row.note}]` : `${row.name} ${row.figures.net}`,
  );
  expect(told.join(', ')).toBe(lines);
  // A customer who brought everything back isn't among the parties.
  expect(view.parties.map(({ label }) => label)).toEqual(['Ravi (BAPATLA)', 'Ravi (TENALI)']);
});

test('batches of a group stand by customer, date and bill, with the columns that say something', () => {
  const sale = (id: string, party_name: string, date: string): GroupBatchSale => ({
    ...{
      id,
      product_id: 'i',
      party_name,
      invoice_number: '',
      book_reference: `DC ${id}`,
      invoice_id: '',
      date,
    },
    ...{ product_name: 'Urea', packing: '', batch: 'B', manufactured: '', expiry: '2026-01-01', quantity: 2 },
  });
  // The rows come in the wrong order on purpose. The name outranks the date, so the July sale
  // stands first, and DC 9 must come before DC 10, though plain string order would turn them
  // round.
  const rows = [
    sale('10', 'ravi', '2025-06-01'),
    sale('9', 'Ravi', '2025-06-01'),
    sale('1', 'Anil', '2025-07-01'),
  ];
  const view = buildGroupBatchSales(rows, parseGroupBatchSalesSearch({}), groupBatchSalesTable);
  const { lines, totals, filled } = view;
  // Three sales of 2 make the total of 6.
  expect([lines.map(({ text }) => text.bill), totals.qty]).toEqual([['DC 1', 'DC 9', 'DC 10'], 6]);
  // No row has a date of manufacture, so that column isn't listed, while expiry is.
  expect([filled?.manufactured?.listed, filled?.expiry?.listed]).toEqual([false, true]);
});
