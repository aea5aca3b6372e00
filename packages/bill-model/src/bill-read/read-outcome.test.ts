/*
 * Checks how a saved bill is compared with the read it came from. One helper runs a sample read
 * through matching and takes a record of it, then hands back that record with the bill lines a
 * user would save. The first test saves them untouched and expects one change, the chosen item.
 * The second edits, drops and adds lines and expects the full list of changes in order.
 */
import { expect, test } from 'vitest';
import { blankInvoiceForm } from '../bill-draft';
import { type BillLine, blankBillLine } from '../bill-line';
import { lineForItem } from '../item-line';
import { setLineRate, setLineUnits } from '../line-changes';
import { headerFromRead } from './header';
import { lineFromRead, matchBillRead } from './read-lines';
import { billReadOutcome } from './read-outcome';
import { billReadRecord } from './read-record';
import { sampleRead, sampleReadCharge, sampleReadLine, sampleStockItem } from './sample-read';

const TAX = { hasGstin: true, isIgst: false };
const UREA = sampleStockItem();
const DAP = sampleStockItem({ id: 'dap', name: 'DAP 50 kg' });
const FREIGHT = sampleStockItem({ id: 'freight', name: 'Freight', entry_type: 'ADD', gst_rate: 0 });
/**
 * The account 'other' is left out on purpose of the lookup: the saved supplier name must come from
 * the party on the bill.
 */
const NAMES = new Map([
  ['item', 'Urea'],
  ['dap', 'DAP 50 kg'],
  ['freight', 'Freight'],
  ['kaveri', 'Kaveri Agro'],
]);
const BILL = blankInvoiceForm('2026-04-10');
/**
 * The number has spaces and small letters, yet it must count as equal to the 'KA/12' that was
 * read. The small letters in the GSTIN must come out as capitals.
 */
const INVOICE = {
  ...BILL,
  invoice_number: ' ka/12 ',
  party: { ...BILL.party, account_id: 'kaveri', name: 'Kaveri Agro', gstin: '29abcde1234f1zw' },
};

/** Lines 1 and 2 matched, 3 without an item, 4 a charge, 5 a charge billed as an item. */
function readBill() {
  const read = sampleRead({
    lines: [
      sampleReadLine(),
      sampleReadLine(),
      sampleReadLine({ item_id: '', description: 'D.A.P', batch: 'b7' }),
    ],
    charges: [sampleReadCharge({ charge_id: 'freight' }), sampleReadCharge({ item_id: 'item', amount: 80 })],
  });
  const matched = matchBillRead(read, [UREA, DAP, FREIGHT], TAX, [0, 5], '2026-04-10');
  const record = billReadRecord({
    ...matched,
    header: headerFromRead(read),
    party: 'kaveri',
    bought: ['dap'],
    tax: TAX,
    billDate: '2026-04-10',
  });
  // The batch is 'B7' here but 'b7' in the read, to show that a difference in case alone is no
  // change.
  const chosen = lineFromRead('3', sampleReadLine({ item_id: '', batch: 'B7' }), DAP, TAX, [0, 5]);
  // Lines come before charges, the same order as in the record, and the one entry without a line
  // gets the chosen one.
  const lines = [...matched.lines, ...matched.charges].map(({ line }) => line ?? chosen);
  return { record, lines };
}

test('a bill saved as it was read only tells what the user chose', () => {
  const { record, lines } = readBill();
  // The blank line '9' must be dropped, or it would be told as an added line.
  const outcome = billReadOutcome(record, INVOICE, [...lines, blankBillLine('9')], TAX, NAMES);
  expect(outcome.changes).toEqual([{ field: 'item', line: 3, read: '', saved: 'DAP 50 kg' }]);
  expect(outcome).toMatchObject({ reads: ['read'], header: 'photo', invoice_number: 'ka/12', lines: 3 });
  expect(
    outcome.items.map(({ description, item_id, changed, bought }) => [description, item_id, changed, bought]),
  ).toEqual([
    ['UREA 45KG', 'item', false, false],
    ['UREA 45KG', 'item', false, false],
    ['D.A.P', 'dap', true, true],
  ]);
  // Taxable is 3 × 1000 + 80 = 3080, as the charge billed as an item counts in it and the freight
  // doesn't. Net adds 5% of 3000, which is 150, and the freight of 50: 3280.
  expect(outcome.saved).toMatchObject({
    supplier_gstin: '29ABCDE1234F1ZW',
    lines: [{ read: 1, units: 10, rate: 100, taxable: 1000 }, { read: 2 }, { read: 3, batch: 'B7' }],
    charges: [
      { read: 4, item_id: 'freight', amount: 50 },
      { read: 5, item_id: 'item', amount: 80 },
    ],
    totals: { taxable: 3080, net: 3280 },
  });
});

test('each change names its line, what was read and what was saved', () => {
  const { record, lines } = readBill();
  const [first, , , , fifth] = lines as [BillLine, BillLine, BillLine, BillLine, BillLine];
  // The rate of 100.004 against 100 must not show up as a change, while the units and the trimmed,
  // capitalised batch must.
  const changed = {
    ...setLineRate(setLineUnits(first, 12.5, TAX), 100.004, TAX),
    batch_number: ' x1',
    expiry: '2027-02-28',
  };
  const added = setLineUnits(lineForItem(blankBillLine('6'), DAP, 'PIN', TAX), 1, TAX);
  const invoice = {
    ...INVOICE,
    invoice_number: 'KA/13',
    invoice_date: '2026-04-11',
    party: { ...INVOICE.party, account_id: 'other', name: 'Other' },
  };
  const { changes } = billReadOutcome(
    record,
    invoice,
    [changed, { ...fifth, unit_price: 90 }, added],
    TAX,
    NAMES,
  );
  // Header changes come first, then those of the record's lines by place, then added lines, which
  // carry no line number.
  expect(changes).toEqual([
    { field: 'supplier', read: 'Kaveri Agro', saved: 'Other' },
    { field: 'bill no.', read: 'KA/12', saved: 'KA/13' },
    { field: 'bill date', read: '2026-04-10', saved: '2026-04-11' },
    { field: 'units', line: 1, read: '10', saved: '12.5' },
    { field: 'batch', line: 1, read: '', saved: 'X1' },
    { field: 'expiry', line: 1, read: '', saved: '2027-02-28' },
    { field: 'line removed', line: 2, read: 'UREA 45KG', saved: '' },
    { field: 'line removed', line: 3, read: 'D.A.P', saved: '' },
    { field: 'charge removed', line: 4, read: 'FREIGHT', saved: '' },
    { field: 'charge amount', line: 5, read: '80', saved: '90' },
    { field: 'line added', read: '', saved: 'DAP 50 kg' },
  ]);
});
