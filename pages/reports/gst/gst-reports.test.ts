/*
 * Runs the models, column tables and search parsers of the GST reports on small hand-made rows,
 * without a screen or a server. Most tests pass rows through a build function together with the
 * column table it totals by, then compare names, figures and totals. The last tests check the
 * defaults of a search and which columns lead on a phone. The expected figures can be worked out
 * by hand from the rows, so a changed sign, scale or rounding shows up here.
 */
import type { TaxSummaryRow } from '@zarvo/native-contract/books/reports/gst/gst-tax-summary';
import { monthPeriodWithin } from '@zarvo/values/months';
import { thousandths } from '@zarvo/values/thousandths';
import { expect, test } from 'vitest';
import { phoneCardLayout } from '~/kit/grid/card-layout';
import { type ColumnTable, gridColumns } from '~/kit/report/list-columns';
import type { ListLine } from '~/kit/report/report-view';
import { einvoiceColumns } from './einvoice-export/columns';
import { hsnStockColumns } from './hsn-stock/columns';
import { buildHsnStockLines } from './hsn-stock/model';
import { gstMonthColumns } from './monthly-totals/columns';
import { buildGstMonthRows, monthLabel } from './monthly-totals/model';
import { invoiceSeriesColumns } from './series-status/columns';
import { lineBillColumns } from './tax-bills/columns';
import { buildLineBills } from './tax-bills/model';
import { gstr3bDetailsDefaults, parseGstr3bDetailsSearch } from './tax-bills/route';
import { gstr3bColumns } from './tax-summary/columns';
import { buildGstr3bModel } from './tax-summary/model';
import { tdsTcsColumns } from './tds-tcs/columns';
import { buildTdsTcsLines, tdsTcsTax } from './tds-tcs/model';
import { parseTdsTcsSearch } from './tds-tcs/route';
import { salesPurchaseDetailsColumns } from './transaction-details/columns';
import { buildSalesPurchaseDetailsLines, detailLines } from './transaction-details/model';
import { parseSalesPurchaseDetailsSearch } from './transaction-details/route';

const rates = { cgst_rate: 9, sgst_rate: 9, igst_rate: 0 };
/**
 * A sale of 100 with 9 + 9 tax, shared by the two GSTR-3B tests. They spread it first and override
 * single fields after it.
 */
const line = {
  account_id: 'sales',
  trading_account: 'Sales',
  ...rates,
  taxable: 100,
  cgst: 9,
  sgst: 9,
  igst: 0,
};

test('GSTR-3B sets the output against the input', () => {
  const taxes: TaxSummaryRow[] = [
    { side: 'output', invoice_type: 'SIN', ...line },
    { side: 'output', invoice_type: 'SR', ...line, taxable: -10, cgst: -0.9, sgst: -0.9 },
  ];
  const { rows, totals } = buildGstr3bModel(taxes, gstr3bColumns);
  // The group and its lines keep the sign of the output side: 9 + 9 = 18 for the sale, -0.9 - 0.9
  // = -1.8 for the return, 16.2 together.
  expect(rows.map(row => [row.kind, row.figures.tax])).toEqual([
    ['group', 16.2],
    ['line', 18],
    ['line', -1.8],
  ]);
  // The total counts output against input. With no input rows that is 0 - 16.2, hence the minus.
  expect(totals.tax).toBe(-16.2);
});

test('a line of GSTR-3B finds its bills, however its rates are written', () => {
  const bill = {
    invoice_type: 'SIN',
    invoice_number: 'P-1',
    date: '2025-07-01',
    party: 'A',
    gstin: '',
  } as const;
  // The two bills differ in the CGST rate alone, so b2 drops out through the rate and nothing
  // else.
  const details = [
    { ...bill, ...line, invoice_id: 'b1', cgst_difference: 0 },
    { ...bill, ...line, invoice_id: 'b2', cgst_difference: 0, cgst_rate: 2.5 },
  ];
  // The rates come as a padded string, a number and a plain string, as an address may carry them;
  // they have to compare as numbers to match 9, 9 and 0.
  const asked = { type: 'SIN', account: 'sales', cgst: '9.00', sgst: 9, igst: '0' };
  const find = (search: object) =>
    buildLineBills(
      { details, differences: [] },
      parseGstr3bDetailsSearch({ ...gstr3bDetailsDefaults, ...search }),
      lineBillColumns(false),
    );
  expect(find(asked)).toMatchObject({ title: 'Sales Details', account: 'Sales', lines: [{ item: 'b1' }] });
  // The type has to match in its exact case, and the free text search does not find a bill by its
  // type.
  expect(find({ ...asked, type: 'sin' }).lines).toEqual([]);
  expect(find({ ...asked, q: 'sin' }).lines).toEqual([]);
});

test('a month opens for the days that the period has of it', () => {
  expect(monthPeriodWithin('2024-04', '2024-04-15', '2024-06-10')).toEqual({
    start: '2024-04-15',
    end: '2024-04-30',
  });
  expect(monthPeriodWithin('2024-06', '2024-04-15', '2024-06-10')).toEqual({
    start: '2024-06-01',
    end: '2024-06-10',
  });
  // Month 13 has no name, so the label falls back to the text it was given.
  expect([monthLabel('2024-04'), monthLabel('2024-13')]).toEqual(['April 2024', '2024-13']);
  const side = { taxable: 100, cgst: 2.5, sgst: 2.5, igst: 1 };
  const month = (name: string) => ({ month: name, input: side, output: side });
  // May stands twice, as when a long period is asked for in parts. It must come out as one line
  // with 5 + 5 = 10, and the totals must still count both parts: 5 + 10 = 15 and 1 + 1 + 1 = 3.
  const months = [month('2024-04'), month('2024-05'), month('2024-05')];
  const { lines, totals } = buildGstMonthRows(months, gstMonthColumns);
  expect(lines.map(({ id, figures }) => [id, figures.inGst])).toEqual([
    ['2024-04', 5],
    ['2024-05', 10],
  ]);
  expect(totals).toMatchObject({ inGst: 15, outIgst: 3 });
});

test('each line of the GST details tells of its own bill, and its price comes to its total', () => {
  // Bills and lines come as columns, one array for each field, and are joined by entry, not by
  // position. Bill 8 has no lines, so the third line must take its data from the third bill.
  const lines = detailLines({
    bills: {
      ...{ entry: [7, 8, 9], invoice_id: ['a', 'b', 'c'], invoice_number: ['P-1', 'P-2', 'P-3'] },
      ...{ date: ['2025-07-01', '2025-07-02', '2025-07-02'], gstin: ['', '', ' '] },
      posting_date: ['2025-07-01', '2025-07-02', '2025-07-05'],
    },
    lines: {
      ...{ entry: [7, 7, 9], line_id: ['1', '2', '3'], product: ['Urea', 'Zinc', 'DAP'] },
      ...{ category: ['', '', 'SEEDS'], units: [1000, 2000, 2500].map(thousandths), price: [1, 2, 40] },
      ...{ discount: [0, 0, 550], taxable: [100, 400, 9450], cgst: [3, 10, 236], sgst: [3, 10, 236] },
      igst: [0, 0, 0],
    },
  });
  const sorting = { q: '', sort: '' };
  const view = buildSalesPurchaseDetailsLines(lines, sorting, salesPurchaseDetailsColumns);
  expect(lines.map(({ item, name }) => `${item} ${name}`)).toEqual(['a Urea', 'a Zinc', 'c DAP']);
  expect(lines[2]?.text).toMatchObject({ invoice: 'P-3', received: '2025-07-05', gstin: '' });
  // Units are thousandths and the tax amounts are hundredths: 2500 gives 2.5, at a price of 40
  // that is 100 gross, less 5.50 discount leaves 94.50, plus 2.36 + 2.36 tax makes 99.22.
  expect(lines[2]?.figures).toMatchObject({ qty: 2.5, gross: 100, discount: 5.5, gst: 4.72, total: 99.22 });
  expect(view.filled?.received).toEqual({ listed: true, found: true });
  // Taxable is 1 + 4 + 94.50 = 99.50; the tax of 0.06 + 0.20 + 4.72 brings it to 104.48.
  expect(view.totals).toMatchObject({ taxable: 99.5, total: 104.48 });
});

test('items without an HSN code stand last and are counted', () => {
  const sold = { quantity: 1, taxable: 10, cgst: 1, sgst: 1, igst: 0, description: '' };
  // The blank code of Urea is trimmed to an empty one. It gets a group of its own at the end and
  // is not counted among the codes.
  const { rows, ...counts } = buildHsnStockLines(
    [
      { ...sold, product_id: 'a', product: 'Urea', hsn: ' ' },
      { ...sold, product_id: 'b', product: 'Zinc', hsn: '3105' },
    ],
    { q: '', sort: '', group: 'hsn' },
    hsnStockColumns,
  );
  expect(rows.map(row => ('label' in row ? row.label : row.name))).toEqual([
    'HSN 3105',
    'Zinc',
    'No HSN code',
    'Urea',
  ]);
  expect(counts).toMatchObject({ missingHsn: 1, codes: 1, filled: { igst: { listed: false } } });
});

test.each([
  [100_005, 0.1, 100.01],
  [1234.5, 1, 12.35],
  [-1234.5, 1, -12.35],
  [1.15, 30, 0.35],
])('tax on %d at %d percent is %d', (amount, rate, tax) => {
  expect(tdsTcsTax(amount, rate)).toBe(tax);
});

test('the statement leaves out parties below an amount, and rates that are none', () => {
  const party = { city: '', pan: 'abc', gross: 100, net: 90 };
  const rows = [
    { ...party, account_id: 'a', name: 'A' },
    { ...party, account_id: 'b', name: 'B', gross: 99.99 },
  ];
  // A rate of 150 percent is dropped to an empty one, which makes the tax 0. The minimum is
  // inclusive: 100 stays, 99.99 is counted as below.
  const search = parseTdsTcsSearch({ rate: 150, min: '100' });
  expect(search).toMatchObject({ rate: '', min: '100' });
  expect(buildTdsTcsLines(rows, search, tdsTcsColumns(search, 0))).toMatchObject({
    below: 1,
    lines: [{ name: 'A', text: { pan: 'ABC' }, figures: { amount: 100, tax: 0 } }],
  });
});

test('details hide their optional columns until the address says otherwise', () => {
  // A missing list means the default five hidden columns, while an empty list is a choice of its
  // own and hides none.
  expect(parseSalesPurchaseDetailsSearch({}).hide).toHaveLength(5);
  expect(parseSalesPurchaseDetailsSearch({ hide: [] }).hide).toEqual([]);
});

test.each([
  ['GSTR-3B', gstr3bColumns, 2, 'Total Tax'],
  ['its bills', lineBillColumns(false), 3, 'Tot.Amt'],
  ['the months', gstMonthColumns, 1, 'Inward GST, Outward GST'],
  ['the series', invoiceSeriesColumns, 1, 'Missing, Issued'],
  ['the lines of e-invoices', einvoiceColumns, 2, 'Item total'],
])('on a phone, a line of %s shows its main figures', (_, table, pinned, shown) => {
  // The tables have different line types, so they are cast to the common one; only their column
  // definitions matter here.
  const columns = gridColumns(table as ColumnTable<ListLine>, { hide: [] }, [], [], {
    totals: undefined,
    totalLabel: '',
  });
  const { lead } = phoneCardLayout(columns, pinned, 0);
  expect(lead.map(({ title }) => title).join(', ')).toBe(shown);
});
