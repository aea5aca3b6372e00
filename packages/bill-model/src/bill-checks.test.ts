import type { ReturnBillLine } from '@zarvo/native-contract/books/bills/bill-lookups';
import type { BillType } from '@zarvo/native-contract/books/document-fields';
import { expect, test } from 'vitest';
import { type BillCheckOptions, billProblems, findBillDoubts } from './bill-checks';
import { type BillDraft, BLANK_PARTY, blankInvoiceForm } from './bill-draft';
import { type BillLine, blankBillLine } from './bill-line';
import { recomputeLine } from './line-figures';
import { chooseOriginalBill, matchTypedOriginal } from './original-bills';
import { SAMPLE_BATCH, sampleLine } from './sample-bill';

const tax = { hasGstin: false, isIgst: false };
const party = { ...BLANK_PARTY, account_id: 'party', name: 'Sri Rama Traders' };
const bill: BillDraft = {
  ...blankInvoiceForm('2025-04-12'),
  invoice_number: '77',
  transaction_type: 'type',
  document_series: 'series',
  party,
};
const goods = sampleLine({ quantity: 3, included_unit_price: 10 }, tax);

const original: ReturnBillLine = {
  key: 'k1',
  product_id: 'item',
  invoice_no: '45',
  invoice_date: '2025-04-02',
  batch: 'b1',
  batch_id: '',
  manufactured: '2025-01-10',
  expiry: '',
  quantity: 3,
  bill_quantity: 3,
  left: 3,
  state_code: '37',
  taken_off: 0,
  returned: 1,
  billed_rate: 105,
  unit_price: 100,
  included_unit_price: 118,
  tax_rate: 18,
  year: '',
};

const headers: [string, BillType, Partial<BillDraft>, BillCheckOptions, string[]][] = [
  ['a complete sale', 'SIN', {}, {}, []],
  ['no bill book', 'SIN', { document_series: '' }, {}, ['Choose the bill type and bill book.']],
  ['no bill book on a bill for several', 'SIN', { document_series: '' }, { multi: true }, []],
  ['a cash sale without a name', 'SIN', { party: BLANK_PARTY }, {}, []],
  [
    'a credit sale without a party',
    'SIN',
    { party: BLANK_PARTY, payment_mode: 'credit' },
    {},
    ['Choose a saved account for a credit bill.', 'Enter the party name.'],
  ],
  [
    'a purchase dated after it came',
    'PIN',
    { posting_date: '2025-04-10', due_date: '2025-04-01' },
    {},
    ['The supplier bill is dated after it was received (10/04/2025). Correct its date or the received date.'],
  ],
  [
    'a return due before it came',
    'SR',
    { invoice_number: ' ', due_date: '2025-04-11' },
    {},
    [
      'Enter the return bill number.',
      'The due date cannot be before the received date: credit days run from the day the goods were received.',
    ],
  ],
  [
    'a sale due before it was made',
    'SIN',
    { due_date: '2025-04-11' },
    {},
    ['The due date cannot be before the date of the bill.'],
  ],
  [
    'a typed party without a state, reached by half a number',
    'SIN',
    { party: { ...BLANK_PARTY, name: 'Ravi', state_code: '', phone: '123' } },
    {},
    ['Enter the state code of the party.', 'A mobile number has 10 digits.'],
  ],
  [
    'a saved account whose office phone and missing state were its own matter',
    'SIN',
    { party: { ...party, state_code: '', phone: '08632-223344' } },
    {},
    [],
  ],
  [
    'states that there are none of',
    'SIN',
    { party: { ...party, state_code: '3' }, ship_to_party: { ...party, state_code: '99' } },
    { shipTo: true },
    [
      'No state has the code 3: enter its two digits, such as 37.',
      'Ship to: No state has the code 99: enter its two digits, such as 37.',
    ],
  ],
  [
    'broken GSTINs',
    'SIN',
    { party: { ...party, gstin: '29ABCDE' }, ship_to_party: { ...party, gstin: '29ABCDE1234F1Y5' } },
    { shipTo: true },
    ['A GSTIN has 15 characters.', 'Ship to: This GSTIN is not in the standard format.'],
  ],
];

test.each(headers)('%s', (_about, docType, changes, options, problems) => {
  expect(billProblems({ ...bill, ...changes }, [goods], docType, options)).toEqual(problems);
});

test('a bill needs more than its blank line', () => {
  expect(billProblems(bill, [blankBillLine('1')], 'SIN')).toEqual(['Add at least one item.']);
});

test('no more is taken off a bill than it comes to', () => {
  const deduction = { ...blankBillLine('2'), line_type: 'LESS' as const, name: 'Discount' };
  const problems = (net_amount: number) => billProblems(bill, [goods, { ...deduction, net_amount }], 'SIN');
  expect(problems(goods.net_amount)).toEqual([]);
  expect(problems(goods.net_amount + 0.01)).toEqual([
    'The bill has ₹0.01 more taken off than it comes to. Correct the deduction.',
  ]);
});

const worthNothing = 'Line 1 (Urea): it comes to ₹0.00. Enter its price, or save again to keep it.';
const expired = 'Line 1 (Urea): its batch B1 expired on 11/04/2025. Save again to sell it all the same.';
const doubts: [string, BillType, Partial<BillLine>, string[]][] = [
  ['with a price', 'SIN', {}, []],
  ['that is free', 'SIN', { included_unit_price: 0, unit_price: 0 }, [worthNothing]],
  ['that comes for nothing', 'PIN', { included_unit_price: 0, unit_price: 0 }, [worthNothing]],
  ['given away by a discount', 'SIN', { discounts: [{ basis: 'percent', value: 100 }] }, []],
  ['of a batch that had expired', 'SIN', { batch_number: 'B1', expiry: '2025-04-11' }, [expired]],
  ['of a batch on its last day', 'SIN', { batch_number: 'B1', expiry: '2025-04-12' }, []],
  ['that goes back to the supplier expired', 'PR', { batch_number: 'B1', expiry: '2025-04-11' }, []],
];

test.each(doubts)('before the save it is asked about a line %s', (_about, docType, changes, sentences) => {
  for (const taxed of [tax, { ...tax, hasGstin: true }]) {
    const line = recomputeLine({ ...goods, unit_price: 9, name: 'Urea', ...changes }, taxed);
    const found = findBillDoubts(bill, [line, blankBillLine('2')], docType);
    expect(found.map(({ text }) => text)).toEqual(sentences);
  }
});

test.each<[string, BillType, number[], Partial<BillLine>, string[]]>([
  ['are half as many as those that are paid, on two lines', 'PIN', [0.2, 0.5], {}, []],
  ['are more than that', 'PIN', [0.8], {}, [worthNothing]],
  ['are more on two lines', 'PIN', [0.2, 0.6], {}, [worthNothing, worthNothing.replace('Line 1', 'Line 2')]],
  ['are of another item', 'PIN', [0.2], { product_id: 'other' }, [worthNothing]],
  ['come back, where their bill alone tells', 'SR', [0.2], {}, [worthNothing]],
  [
    'come back from a bill that gave them',
    'SR',
    [3],
    { ref_key: 'k1', ref_invoices: [{ ...original, included_unit_price: 0 }] },
    [],
  ],
])(
  'free goods are asked about unless they come with the same item: those that %s',
  (_, docType, units, item, sentences) => {
    const given = { ...goods, ...item, name: 'Urea', unit_price: 0, included_unit_price: 0 };
    const free = units.map(quantity => recomputeLine({ ...given, quantity }, tax));
    const paid = [0.4, 1].map(quantity => recomputeLine({ ...goods, unit_price: 9, quantity }, tax));
    const found = findBillDoubts(bill, [...free, ...paid], docType);
    expect(found.map(({ text }) => text)).toEqual(sentences);
  },
);

const batches = [SAMPLE_BATCH, { ...SAMPLE_BATCH, id: 'other' }];
const lines: [string, BillType, Partial<BillLine>, string[]][] = [
  ['without units', 'SIN', { quantity: 0 }, ['enter the units.']],
  [
    'that takes four from a delivery note, and has three',
    'PIN',
    {
      goods_allocations: [{ movement_id: 'm', quantity: 4, reference: 'DC 7', movement_date: '2025-04-10' }],
    },
    ['more units are taken from delivery notes than the line has. Take fewer, or raise the units.'],
  ],
  ['as an amount', 'SIN', { quantity: 0, calculation_mode: 'amount' }, []],
  ['of an unchosen batch', 'SIN', { batches }, ['choose a batch.']],
  ['back in a batch typed by number', 'SR', { batches, batch_number: 'N1' }, []],
  [
    'with a batch date that is none',
    'PIN',
    { batch_number: 'N1', expiry: '31/2/26' },
    ['enter the expiry date as DD/MM/YYYY.'],
  ],
  [
    'with dates but no batch',
    'PIN',
    { expiry: '1/2/26' },
    ['stock without a batch has no dates: enter the batch number or clear the dates.'],
  ],
  ['with a charge to choose', 'SIN', { line_type: 'ADD', product_id: '', name: '' }, ['choose the charge.']],
  [
    'back from half an original bill',
    'SR',
    { original_invoice_number: '45' },
    ['enter both the number and the date of the original bill.'],
  ],
  [
    'back from a later bill',
    'SR',
    { original_invoice_number: '45', original_invoice_date: '2025-04-13' },
    ['the original bill is dated after this return.'],
  ],
];

test.each(lines)('a line %s', (_about, docType, changes, problems) => {
  const line = { ...goods, name: 'Urea', ...changes };
  const label = line.name ? 'Line 1 (Urea)' : 'Line 1';
  expect(billProblems(bill, [blankBillLine('9'), line], docType)).toEqual(
    problems.map(text => `${label}: ${text}`),
  );
});

test('a return takes batch, rate and GST of its original bill, and keeps the rate when that is cleared', () => {
  const line = { ...goods, ref_invoices: [original], batches: [SAMPLE_BATCH] };
  const chosen = chooseOriginalBill(line, 'k1', tax);
  expect(chosen).toMatchObject({
    batch_id: 'batch',
    unit_price: 100,
    included_unit_price: 118,
    gst_rate: 18,
  });
  expect(chooseOriginalBill(chosen, 'gone', tax)).toMatchObject({
    ref_key: '',
    original_invoice_number: '',
    unit_price: 100,
  });
  expect(matchTypedOriginal({ ...chosen, ref_key: '' }).ref_key).toBe('k1');
});

test('no more comes back than the original bill has left, however many lines share it', () => {
  const back = (quantity: number, returned = 1) =>
    chooseOriginalBill({ ...goods, quantity, ref_invoices: [{ ...original, returned }] }, 'k1', tax);
  const problems = (...returned: BillLine[]) => billProblems(bill, returned, 'SR');
  expect(problems(back(2))).toEqual([]);
  expect(problems(back(3))).toEqual(['Line 1 (Urea 45 kg): only 2 units are left to return on bill 45.']);
  expect(problems(back(1), back(1.5))).toEqual([
    'Line 2 (Urea 45 kg): only 2 units are left to return on bill 45.',
  ]);
  expect(problems(back(3, 2))[0]).toContain('only 1 unit is left');
});

test('an edited return line keeps an original bill that was saved by its number alone', () => {
  const line = { ...goods, invoice_item_id: 'saved', original_invoice_number: '45' };
  const saved = [{ ...line, id: 'saved' }];
  expect(billProblems(bill, [line], 'SR', { saved })).toEqual([]);
  expect(billProblems(bill, [{ ...line, original_invoice_number: '46' }], 'SR', { saved })).toHaveLength(1);
});
