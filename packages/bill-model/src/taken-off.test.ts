/*
 * Checks when a return is told that its original bill had an amount taken off as a whole. One
 * chosen return line is the base: the cases change it or put another line beside it, and the
 * doubts that come back are compared by the start of their text.
 */
import type { ReturnBillLine } from '@zarvo/native-contract/books/bills/bill-lookups';
import { expect, test } from 'vitest';
import { type BillLine, blankBillLine } from './bill-line';
import { newChargeLine } from './item-line';
import { setChargeAmount, setChargeType, setDiscountPercent, setLineUnits } from './line-changes';
import { chooseOriginalBill } from './original-bills';
import { sampleLine } from './sample-bill';
import { findTakenOffDoubts } from './taken-off';

const tax = { hasGstin: false, isIgst: false };

/**
 * The 158 is a tenth of the 2 × 790 = 1580 billed, and none of the prices here shows it.
 */
const original: ReturnBillLine = {
  ...{ key: 'k', product_id: 'item', invoice_no: 'P-12', invoice_date: '2025-04-02', year: '' },
  ...{ batch: '', batch_id: '', manufactured: '', expiry: '', state_code: '37', taken_off: 158 },
  ...{ quantity: 2, bill_quantity: 2, returned: 0, left: 2 },
  ...{ billed_rate: 790, unit_price: 790, included_unit_price: 790, tax_rate: 0 },
};
const chosen = chooseOriginalBill(sampleLine({ ref_invoices: [original] }, tax), 'k', tax);
const back = setLineUnits(chosen, 2, tax);

/**
 * The default of 1 is the smallest amount that counts as a discount, so 'Round off' passes by its
 * name, while 0.99 passes by its size.
 */
function less(name: string, amount = 1): BillLine {
  return setChargeAmount(setChargeType({ ...newChargeLine('2', tax), name }, 'LESS', tax), amount, tax);
}

test.each<[string, BillLine[], boolean]>([
  ['nothing is taken off', [back, blankBillLine('3')], true],
  ['two lines name the bill', [back, { ...back, id: '2' }], true],
  ['only the paise are rounded off', [back, less('Round off')], true],
  ['a charge with a name of its own rounds them', [back, less('R/OFF', 0.99)], true],
  ['the share is taken off as a whole', [back, less('Festival discount')], false],
  ['the share is taken off the line', [setDiscountPercent(back, 10, tax)], false],
  ['the goods were free', [{ ...back, net_amount: 0 }], false],
])('a return is told what its bill took off as a whole: %s', (_, lines, isTold) => {
  // The list of one text also proves that two lines of the same bill raise a single doubt.
  expect(findTakenOffDoubts(lines).map(({ text }) => text.slice(0, 44))).toEqual(
    isTold ? ['₹158.00 was taken off P-12 as a whole. Take '] : [],
  );
});

test('a saved return is not asked again about its bill', () => {
  const line = { ...back, invoice_item_id: 'saved' };
  expect(findTakenOffDoubts([line], [{ ...line, id: 'saved' }])).toEqual([]);
});
