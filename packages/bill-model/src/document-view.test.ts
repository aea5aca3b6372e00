/*
 * Runs saved documents through the functions that lay out their columns, totals and type facts,
 * and compares the displayed text. Most tests start from one sample bill and override only the
 * fields they are about, so figures that a test doesn't set, such as the 1,000.00 taxable, come
 * from the sample. For columns, a helper turns the bill into lines, asks for the columns and
 * reduces the first line to titles with their text.
 */
import type { SavedInvoice, SavedInvoiceLine } from '@zarvo/native-contract/books/documents/saved-invoice';
import { expect, test } from 'vitest';
import { invoiceColumns } from './document-columns';
import { invoiceCounts, invoiceIsIgst, invoiceLines, labelledTotals } from './document-lines';
import { count, day, money } from './document-text';
import {
  carriesPartyNumber,
  invoiceListTypes,
  newInvoiceTarget,
  partyNumberLabel,
  partyWord,
  printsAsBill,
} from './document-types';
import { sampleSavedInvoice, sampleSavedLine } from './sample-bill';

/**
 * The empty id and zero position make invoiceLines assign its own. The empty name of an ADD charge
 * makes its label come from the charge type.
 */
const charge = (line_type: 'ADD' | 'LESS', amount: number) => ({
  id: '',
  item_id: '',
  position: 0,
  line_type,
  sku: '',
  name: line_type === 'LESS' ? 'Rebate' : '',
  amount,
  cost_allocation_kind: '',
  cost_allocation_basis: '',
  cost_allocation_precision: 3,
});

/** Title and text of each column of the first line. */
function shown(line: Partial<SavedInvoiceLine>, saved: Partial<SavedInvoice> = {}, hasGstin = true) {
  // `saved` is spread last, so `items` given there would replace the line.
  const bill = sampleSavedInvoice({ items: [sampleSavedLine(line)], ...saved });
  const lines = invoiceLines(bill);
  const context = {
    type: bill.invoice_type,
    hasGstin,
    isIgst: false,
    accountName: (id: string) => id,
    godownName: () => 'Main',
  };
  const [first] = lines;
  // Keys keep the order of the columns, which the consumer check below relies on. A note follows
  // its value after a bar.
  return Object.fromEntries(
    invoiceColumns(context, lines).map(column => [
      column.title,
      [first && column.value(first), first && column.note?.(first)].filter(Boolean).join(' | '),
    ]),
  );
}

test('a bill shows what its party can check', () => {
  // Equality is exact, so this also proves that Gross stays away while it says no more than
  // Taxable.
  expect(shown({})).toEqual({
    Code: 'UR45',
    Item: 'Urea 45 kg',
    Units: '10',
    Rate: '100.00',
    'Incl. rate': '118.00',
    Taxable: '1,000.00',
    'GST %': '18',
    'CGST+SGST': '180.00',
    'Net amt': '1,180.00',
    HSN: '3102',
  });
  // Without a GSTIN the b2c order applies: the amount directly follows the rate, as there is no
  // discount to stand between them.
  const consumer = shown({ price: 118 }, {}, false);
  expect(Object.keys(consumer).slice(0, 6)).toEqual([
    'Code',
    'Item',
    'Units',
    'Rate incl.',
    'Amount',
    'GST %',
  ]);
});

// Each row holds the changed fields and the columns they should lead to. A typed total brings
// Gross in whatever its figures are, and IGST beside the halves leaves no single rate, hence
// "mixed".
test.each<[string, Partial<SavedInvoiceLine>, Record<string, string>]>([
  ['unequal halves', { sgst_amount: 90.01 }, { CGST: '90.00', SGST: '90.01' }],
  ['mixed taxes', { igst_rate: 18, igst_amount: 5 }, { 'GST %': 'mixed', IGST: '5.00' }],
  [
    'an amount without goods',
    { calculation_mode: 'amount', quantity: 0, price: 0, entered_amount: 1000 },
    { Units: '—', Rate: '—', 'Net amt': '1,180.00 | entered 1,000.00' },
  ],
  [
    'discounts and a typed total',
    {
      calculation_mode: 'line_total',
      entered_amount: 1180,
      amount_tax_basis: 'inclusive',
      discounts: [
        { basis: 'percent', value: 10, applied_amount: 100 },
        { basis: 'amount', value: 45, applied_amount: 45 },
      ],
      discount_amount: 145,
    },
    {
      'Disc.': '10%+45 | 100.00 + 45.00',
      'Net amt': '1,180.00 | fixed total 1,180.00 incl.',
      Gross: '1,000.00',
    },
  ],
  [
    'goods from a challan',
    {
      goods_allocations: [{ movement_id: 'm1', quantity: 4, reference: 'DC 9', movement_date: '2025-05-30' }],
      stock_locations: [{ location: 'main', quantity: 6 }],
    },
    { Godown: 'Main', 'Goods received': 'DC 9 (30/05/2025): 4' },
  ],
  [
    'goods from a challan without a number',
    {
      name: 'Urea 45kg',
      goods_allocations: [{ movement_id: 'm1', quantity: 4, reference: '', movement_date: '2025-05-30' }],
    },
    { 'Goods received': 'Urea 45kg (30/05/2025): 4' },
  ],
])('the columns tell of %s', (_about, line, columns) => {
  // Only the named columns are compared.
  expect(shown(line)).toMatchObject(columns);
});

test('on a note an amount without goods says nothing of units, and itself once', () => {
  const line = { calculation_mode: 'amount', quantity: 0, price: 0, entered_amount: 1180 } as const;
  const note = shown(line, { invoice_type: 'CNI' });
  // A note always shows just item and amount, so empty quantities and prices drop out where a bill
  // keeps a dash.
  expect(note).not.toHaveProperty('Ref. qty');
  expect(note).not.toHaveProperty('Price');
  // What was typed is the line's own amount, which stands there once.
  expect(note['Net amt']).toBe('1,180.00');
});

test('charges without a place follow the items, and a deduction is one whatever its stored sign', () => {
  const saved = sampleSavedInvoice({
    items: [sampleSavedLine({ position: 0 })],
    other_charges: [charge('LESS', -50), charge('ADD', 20)],
    round_off: -0.4,
  });
  // Position 0 counts as none: the item gets index + 1, the charges 10,000 + index.
  expect(invoiceLines(saved).map(({ id, position }) => `${id} ${position}`)).toEqual([
    'saved 1',
    'charge-0 10000',
    'charge-1 10001',
  ]);
  // With no discount and gross equal to taxable, Taxable stands alone and unmuted. The rebate
  // stored as -50 stays -50.
  expect(labelledTotals(saved, false, false)).toEqual([
    { label: 'Taxable', amount: 1000 },
    { label: 'CGST incl.', amount: 90 },
    { label: 'SGST incl.', amount: 90 },
    { label: 'Rebate', amount: -50 },
    { label: 'Add', amount: 20 },
    { label: 'Round off', amount: -0.4 },
  ]);
  expect(invoiceCounts(saved)).toEqual({ lines: 1, units: 10 });
});

test('totals restate the taxable value behind a discount, and name sums without charges', () => {
  const saved = sampleSavedInvoice({ discount_amount: 100, taxable_amount: 900, other_deductions: 5 });
  // The discount is 900 - 1,000 = -100. IGST is listed at 0 because the flag asks for it, the
  // halves because they have amounts. The deduction of 5 gets its own row only because no LESS
  // charge explains it.
  expect(labelledTotals(saved, true)).toEqual([
    { label: 'Gross', amount: 1000 },
    { label: 'Discount', amount: -100 },
    { label: 'Taxable', amount: 900, info: true },
    { label: 'IGST', amount: 0 },
    { label: 'CGST', amount: 90 },
    { label: 'SGST', amount: 90 },
    { label: 'Other deductions', amount: -5 },
  ]);
});

test('a bill is inter-state by its states, a note as it was saved', () => {
  const bill = sampleSavedInvoice();
  // The party's state is 37, so a company in 29 sells across states. Without a company state the
  // stored flag decides, as it does for a note.
  expect(invoiceIsIgst(bill, '29')).toBe(true);
  expect(invoiceIsIgst(bill, '37')).toBe(false);
  expect(invoiceIsIgst({ ...bill, is_igst: true }, '')).toBe(true);
  expect(invoiceIsIgst({ ...bill, invoice_type: 'CNI' }, '29')).toBe(false);
});

test('each type of document has its names and addresses', () => {
  // A missing target joins as empty text, which leaves the trailing space for OSL and XYZ. The
  // unknown XYZ behaves as a customer's bill and is listed alone.
  const facts = ['SIN', 'PIN', 'SR', 'CNR', 'OSL', 'XYZ'].map(type =>
    [
      type,
      partyWord(type),
      carriesPartyNumber(type) && partyNumberLabel(type),
      printsAsBill(type),
      invoiceListTypes(type),
      newInvoiceTarget(type)?.search?.type ?? newInvoiceTarget(type)?.to,
    ].join(' '),
  );
  expect(facts).toEqual([
    'SIN Customer false true SIN,PR /transactions/invoice-outward/new',
    'PIN Supplier Supp. bill no. false PIN,SR /transactions/invoice-inward/new',
    'SR Customer Return no. true PIN,SR /transactions/invoice-inward/new',
    'CNR Supplier Their note no. false CNI,CNR CNI',
    'OSL Customer Sale no. true OSL ',
    'XYZ Customer false true XYZ ',
  ]);
});

test('nothing is shown for nothing', () => {
  expect([money(0), count(0), day('')]).toEqual(['', '', '']);
  // Counts round to three decimals; text that is no date comes back unchanged.
  expect([money(226290.5), count(1234.5678), day('2024-04-01T10:00'), day('soon')]).toEqual([
    '2,26,290.50',
    '1,234.568',
    '01/04/2024',
    'soon',
  ]);
});
