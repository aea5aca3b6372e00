import { setLineUnits } from '@zarvo/bill-model/line-changes';
import { chooseOriginalBill } from '@zarvo/bill-model/original-bills';
import { sampleLine } from '@zarvo/bill-model/sample-bill';
import type { ReturnBillLine } from '@zarvo/native-contract/books/bills/bill-lookups';
import { expect, test } from 'vitest';
import { newBill } from './bill-draft-value';
import { BillSheet } from './bill-sheet';
import { divideOnSheet } from './divided-doubt';

/** Ten units of one of a bill's batches. */
function billedBatch(batch: string, unit_price: number): ReturnBillLine {
  return {
    ...{ key: batch, product_id: 'item', invoice_no: 'K-12', invoice_date: '2025-06-01', year: '' },
    ...{ batch, batch_id: batch, manufactured: '', expiry: '', state_code: '37', taken_off: 0 },
    ...{ quantity: 10, bill_quantity: 20, returned: 0, left: 10, tax_rate: 5 },
    ...{ billed_rate: unit_price, unit_price, included_unit_price: unit_price * 1.05 },
  };
}

test.each([
  ['at one price asks nothing for the paise that GST is rounded by', 33.33, []],
  [
    'at two prices says what it comes to',
    33,
    ['At the prices of K-12 the return comes to ₹592.52, not ₹594.95. Save again to take it.'],
  ],
])('a return of two batches %s', (_, price, doubts) => {
  const sheet = new BillSheet(newBill(true), new Map(), () => undefined);
  sheet.know({ docType: 'SR' });
  sheet.patchParty({ gstin: '37ABCDE1234F1Z5' });
  const { tax } = sheet.bill();
  const ref_invoices = [billedBatch('B1', 33.33), billedBatch('B2', price)];
  const line = chooseOriginalBill(sampleLine({ ref_invoices }, tax), 'B1', tax);
  sheet.fill(bill => ({ ...bill, lines: [setLineUnits(line, 17, tax)] }));
  expect(divideOnSheet(sheet, []).map(({ text }) => text)).toEqual(doubts);
});
