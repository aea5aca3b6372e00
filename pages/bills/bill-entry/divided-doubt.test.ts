import { billNet } from '@zarvo/bill-model/bill-totals';
import { dividedReturn } from '@zarvo/bill-model/divided-return';
import { setChargeAmount, setLineUnits } from '@zarvo/bill-model/line-changes';
import { chooseOriginalBill } from '@zarvo/bill-model/original-bills';
import { withSameNet } from '@zarvo/bill-model/round-off';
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

test.each([
  ['comes to the same in the books as on the screen', 33.33, 17, 0.05, [595, 594.98, 595]],
  ['keeps one that is too small to take up the paise', 88.07, 19, 0.01, [1757, 1757.02, 1757.02]],
])('a return of two batches with a round off %s', (_, price, units, roundOff, nets) => {
  const tax = { hasGstin: true, isIgst: false };
  const ref_invoices = ['B1', 'B2'].map(batch => billedBatch(batch, price));
  const goods = chooseOriginalBill(sampleLine({ ref_invoices }, tax), 'B1', tax);
  const charge = sampleLine({ id: '2', product_id: '', line_type: 'ADD', name: 'Round Off' }, tax);
  const lines = [setLineUnits(goods, units, tax), setChargeAmount(charge, roundOff, tax)];
  const divided = dividedReturn(lines, tax);
  expect([lines, divided, withSameNet(divided, billNet(lines), tax)].map(billNet)).toEqual(nets);
});
