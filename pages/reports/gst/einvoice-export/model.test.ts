/*
 * Checks the bill counts and sums of the e-invoice view without Find and then with it. Both checks
 * read the same four lines of two bills, which shows what Find changes and what it leaves alone.
 */
import type { EinvoiceExportRow } from '@zarvo/native-contract/books/e-invoice/einvoice-export';
import { expect, test } from 'vitest';
import { einvoiceColumns } from './columns';
import { buildEinvoiceExcludedRows, einvoiceLines } from './model';

const ROW: EinvoiceExportRow = {
  invoice_id: 'a',
  line_number: 1,
  invoice_number: 'A1',
  date: '2026-04-01',
  buyer: 'Sri Rama Traders',
  gstin: '37ABCDE1234F1Z5',
  pincode: '522201',
  state_name: 'Andhra Pradesh',
  product: 'Urea 45 kg',
  hsn: '3102',
  gst_rate: 5,
  taxable: 100.1,
  net: 105.1,
  invoice_net: 215,
};

test('a bill counts once, and what lacks a pincode or state counts whatever Find hides', () => {
  const lines = einvoiceLines([
    ROW,
    { ...ROW, line_number: 2, taxable: 100.2 },
    { ...ROW, invoice_id: 'b', invoice_number: 'B7', buyer: 'Ravi', pincode: ' ', invoice_net: 10 },
    { ...ROW, invoice_id: 'b', line_number: 2, buyer: 'Ravi', state_name: '', invoice_net: 10 },
  ]);
  // Each bill adds its value once, so 215 + 10 gives 225 and not 450. Both lines of b lack
  // something, yet make one incomplete bill.
  expect(buildEinvoiceExcludedRows(lines, '', einvoiceColumns)).toMatchObject({
    bills: 2,
    invoiceValue: 225,
    incompleteBills: 1,
  });
  // Find leaves the two lines of a, with 100.1 + 100.2 = 200.3 taxable; b is hidden and still
  // counts as incomplete.
  expect(buildEinvoiceExcludedRows(lines, 'rama', einvoiceColumns)).toMatchObject({
    lines: [{ id: 'a:1' }, { id: 'a:2' }],
    bills: 1,
    invoiceValue: 215,
    incompleteBills: 1,
    totals: { taxable: 200.3 },
  });
});
