import type { ReadCharge, ReadLine } from '@zarvo/native-contract/books/bill-reads/bill-reads';
import type { StockItem } from '@zarvo/native-contract/books/items/items';
import type { PrintedBill } from '@zarvo/native-contract/control/bill-reads';
import { expect, test } from 'vitest';
import type { BillLine } from '../bill-line';
import { billTotals } from '../bill-totals';
import { setLineGstRate, setLineUnits } from '../line-changes';
import { headerFromQr, headerFromRead } from './header';
import { billReadChecks, type CheckedRead } from './read-checks';
import type { EinvoiceQr } from './read-entries';
import { matchBillRead } from './read-lines';
import { sampleRead, sampleReadCharge, sampleReadLine, sampleStockItem } from './sample-read';

const TAX = { hasGstin: true, isIgst: false };
const RATES = [0, 5, 18, 28];
const CHARGES = [
  sampleStockItem({ id: 'freight', entry_type: 'ADD', gst_rate: 0 }),
  sampleStockItem({ id: 'packing', entry_type: 'ADDG', gst_rate: 18 }),
];
const QR: EinvoiceQr = {
  sellerGstin: '29ABCDE1234F1ZW',
  buyerGstin: '',
  number: 'ka/12',
  type: 'INV',
  date: '2026-04-10',
  total: 1050,
  items: 1,
  mainHsn: '3102',
  irn: '',
  irnDate: '',
};

interface Case {
  lines?: Partial<ReadLine>[];
  charges?: Partial<ReadCharge>[];
  item?: Partial<StockItem>;
  totals?: Partial<PrintedBill['totals']>;
  round_off?: number;
  /** What whoever read the photos noticed. */
  noticed?: string[];
  paper?: string;
  qr?: Partial<EinvoiceQr>;
  /** What the user did to each line. */
  change?: (line: BillLine) => BillLine;
  skipped?: number;
  bill?: Partial<CheckedRead>;
}

/** A bill of 10 bags at 100 with GST of 5%: 1,050 in all. */
function textsOf(given: Case): string[] {
  const { lines = [{}], charges = [], qr, change = line => line, skipped, bill } = given;
  const read = sampleRead({
    lines: lines.map(sampleReadLine),
    charges: charges.map(sampleReadCharge),
    totals: { taxable: 0, cgst: 0, sgst: 0, igst: 0, net: 0, ...given.totals },
    round_off: given.round_off ?? 0,
    checks: given.noticed ?? [],
    ...(given.paper && { other_paper: given.paper }),
  });
  const matched = matchBillRead(read, [sampleStockItem(given.item), ...CHARGES], TAX, RATES, '2026-04-10');
  const entries = matched.lines.map((entry, index) => ({
    ...entry,
    line: entry.line && change(entry.line),
    skipped: index + 1 === skipped,
  }));
  const kept = [...entries, ...matched.charges].flatMap(({ line, skipped }) =>
    line && !skipped ? [line] : [],
  );
  const checks = billReadChecks({
    header: headerFromRead(read, qr && { ...QR, ...qr }),
    lines: entries,
    charges: matched.charges,
    reading: read.result,
    totals: billTotals(kept, TAX),
    companyGstin: '',
    companyState: '29',
    rates: RATES,
    entered: [],
    ...bill,
  });
  return checks.map(({ level, text }) => (level === 'stop' ? `STOP ${text}` : text));
}

test('a bill that agrees with itself has nothing to tell', () => {
  const totals = { taxable: 1001, cgst: 25, sgst: 25, net: 1051 };
  expect(textsOf({ lines: [{ taxable: 1001 }], totals })).toEqual([]);
  expect(textsOf({ lines: [{ gst_rate: null }] })).toEqual([]);
});

test.each<[string, Case, string[]]>([
  [
    'another buyer, and a bill that is in the books',
    {
      qr: { buyerGstin: '29XYZDE1234F1ZW' },
      bill: { companyGstin: '29qqqqq1234f1zw', entered: [{ number: 'KA/12', date: '2026-04-09' }] },
    },
    [
      "The bill is made out to GSTIN 29XYZDE1234F1ZW, not this company's 29QQQQQ1234F1ZW.",
      'STOP Bill ka/12 from this supplier is already entered.',
    ],
  ],
  [
    'a line without an item',
    { lines: [{ item_id: '', description: '' }] },
    ['STOP Line 1 (no name read): choose its item.'],
  ],
  [
    'another GST rate',
    { lines: [{ gst_rate: 28 }], change: line => setLineGstRate(line, 18, TAX) },
    ['Line 1 (UREA 45KG): the bill charges GST 28%, the line 18%.'],
  ],
  [
    'an unknown GST rate',
    { lines: [{ gst_rate: 12.5 }] },
    ['Line 1 (UREA 45KG): GST 12.5% is not a rate the books post.'],
  ],
  [
    'another taxable value',
    { lines: [{ taxable: 123456.7 }] },
    ["Line 1 (UREA 45KG): the bill's taxable value is ₹1,23,456.70; the line comes to ₹1,000.00."],
  ],
  [
    'no units',
    { lines: [{ units: 0, gross: 1000 }] },
    ['STOP Line 1 (UREA 45KG): no units were read; enter them.'],
  ],
  [
    'another number of packs',
    {
      item: { quantity_conversion_factor: 0.5, converted_unit: 'litre', name: 'Neem Oil 500ml' },
      lines: [
        { printed_quantity: 5, printed_unit: 'L', units: 9, gross: 900, taxable: 0, description: 'NEEM' },
      ],
    },
    ['Line 1 (NEEM): the bill bills 5 L, which is 10 packs of Neem Oil 500ml (500 ML a pack), not 9 units.'],
  ],
  [
    'units that the amount contradicts',
    { lines: [{ gross: 2000, taxable: 2000 }] },
    [
      "Line 1 (UREA 45KG): 10 × ₹100.00 was read, which isn't its amount of ₹2,000.00: compare with the bill how many came.",
    ],
  ],
  [
    'units that the amount contradicted until the user put them right',
    { lines: [{ gross: 2000, taxable: 2000 }], change: line => setLineUnits(line, 20, TAX) },
    [],
  ],
  [
    'a part of a pack, which loose goods may have',
    { lines: [{ units: 4.25, gross: 425, taxable: 0 }] },
    ["Line 1 (UREA 45KG): 4.25 packs of 45 KG aren't whole ones: compare with the bill how many came."],
  ],
  [
    'a part of a kilogram of loose goods',
    {
      item: { quantity_conversion_factor: 1 },
      lines: [{ units: 4.25, gross: 425, taxable: 0 }],
    },
    [],
  ],
  [
    'a line read twice, and one left out',
    { lines: [{}, {}, { units: 9, gross: 900, taxable: 0 }, {}], skipped: 2 },
    ['Lines 1 and 4 are the same item, batch and units: when photos overlap, each line is read once.'],
  ],
  [
    'goods that expire before they are made',
    { lines: [{ mfg_date: '2026-04-01', expiry_date: '2026-03' }] },
    ['Line 1 (UREA 45KG): it expires (2026-03-31) before it was made (2026-04-01).'],
  ],
  [
    'charges',
    {
      charges: [
        { label: '', amount: 40 },
        { kind: 'ADDG', gst_rate: 18, charge_id: 'freight' },
        { label: 'PACKING', charge_id: 'packing' },
        { kind: 'ADDG', gst_rate: 18, item_id: 'item' },
      ],
    },
    [
      'STOP Charge ₹40.00: choose its charge, or leave it out.',
      'Charge FREIGHT: the bill charges GST 18% on it; the charge chosen takes no GST.',
      'Charge PACKING: the bill charges no GST on it; the charge chosen adds GST.',
    ],
  ],
  [
    'totals',
    { totals: { taxable: 1001.01, cgst: 30, sgst: 30, net: 1061.5 } },
    [
      "The bill's taxable value is ₹1,001.01; the lines come to ₹1,000.00.",
      "The bill's GST is ₹60.00; the lines come to ₹50.00.",
      "The bill's total is ₹1,061.50; the lines come to ₹1,050.00 (₹11.50 apart).",
    ],
  ],
  [
    'first of all why no photo shows a total',
    { noticed: ['The bill continues.'], charges: [{ label: '', amount: 40 }] },
    ['The bill continues.', 'STOP Charge ₹40.00: choose its charge, or leave it out.'],
  ],
  ['no sum that the lines make by now', { noticed: ['The lines come to ₹5.00.'], totals: { net: 1050 } }, []],
  [
    'a paper that is no bill, whatever it comes to',
    { noticed: ['This says CREDIT NOTE.', 'The lines …'], paper: 'CREDIT NOTE', totals: { net: 1050 } },
    ['This says CREDIT NOTE.'],
  ],
  [
    'the tax of another state',
    { totals: { igst: 50 } },
    ["The bill charges IGST, but the supplier is in this company's state."],
  ],
  [
    'the tax of this state',
    { totals: { cgst: 25, sgst: 25 }, bill: { companyState: '37' } },
    ['The bill charges CGST and SGST, but the supplier is in another state.'],
  ],
  ['CGST where the company has no state', { totals: { cgst: 25, sgst: 25 }, bill: { companyState: '' } }, []],
  [
    'an e-invoice of more',
    {
      qr: { total: 1050.06, items: 3 },
      bill: { roundOffCharge: true },
      charges: [{ charge_id: 'freight', amount: 0 }],
    },
    [
      'The e-invoice is for ₹1,050.06; the lines come to ₹1,050.00 (₹0.06 apart).',
      'The e-invoice lists 3 item(s); 1 were read.',
    ],
  ],
  [
    'charges counted as items, and a rounded total',
    {
      qr: { total: 1050.9, items: 2 },
      round_off: -0.4,
      charges: [
        { charge_id: 'freight', amount: 0 },
        { charge_id: 'freight', amount: 0, label: 'Round off' },
      ],
    },
    [],
  ],
])('%s', (_, given, texts) => {
  expect(textsOf(given)).toEqual(texts);
});

test('a bill that is in the books is stopped before it is read', () => {
  const totals = billTotals([], TAX);
  const [check, ...others] = billReadChecks({
    header: headerFromQr(QR),
    lines: [],
    charges: [],
    totals,
    companyGstin: '',
    companyState: '',
    rates: RATES,
    entered: [{ number: 'KA/12', date: '2026-04-09' }],
  });
  expect([check?.level, others]).toEqual(['stop', []]);
});
