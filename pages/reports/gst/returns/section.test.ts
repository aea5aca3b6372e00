/*
 * Runs buildReturnSection and gstReturnCsv on one small register whose rows would expose a double
 * count: bills and notes with two rates, and a small sale split over two rows. Tests that need
 * other data spread their changes over the register and leave the shared one as it is. They
 * compare lines, totals, counts of dealers or the text of the CSV.
 */
import type { GstReturnRegister } from '@zarvo/native-contract/books/reports/gst/gst-return-register';
import { expect, test } from 'vitest';
import { gstReturnCsv } from './return-column';
import type { GstReturnType, GstReturnView } from './route';
import { buildReturnSection } from './section';

/**
 * The quotes in the name and the equals sign before the number are there for the CSV test. Both
 * dates are the same, so no column of receipt appears unless a test changes one.
 */
const bill = {
  invoice_id: 'b1',
  gstin: '37ABCDE1234F1Z5',
  party: 'The "Best" Agro',
  invoice_number: '=P-10',
  date: '2025-07-03',
  posting_date: '2025-07-03',
  invoice_value: 1200,
  place_of_supply_name: '37-Andhra Pradesh',
  rate: 5,
  taxable: 1000,
};
const note = {
  ...bill,
  value: -1200,
  note_type: 'C',
  reference_number: 'P-1',
  reference_date: '2025-06-01',
} as const;
/**
 * The register lists two such bills in three rows, with P-10 before P-9, so that both the merging
 * and the sorting of b2cs-list have something to do.
 */
const small = { ...bill, gstin: '', section: 'b2cs', invoice_type: 'SIN', city: 'Tenali' } as const;
const register: GstReturnRegister = {
  b2b_export: [bill, { ...bill, rate: 18, taxable: 100 }],
  details: [
    { ...small, invoice_id: 'b10', invoice_number: 'P-10' },
    { ...small, invoice_id: 'b9', invoice_number: 'P-9', rate: 18 },
    { ...small, invoice_id: 'b10', invoice_number: 'P-10', rate: 18, taxable: 0.5 },
  ],
  b2cs: [],
  exempt: [{ description: 'Intra-State · Registered', taxable: 10 }],
  hsn: [],
  cdnr_export: [
    { ...note, taxable: -1000 },
    { ...note, rate: 18, taxable: -100 },
  ],
  missing_hsn: [],
  parties: [],
  summary: [
    { section: 'b2cs', invoice_count: 2, value: 500, taxable: 400 },
    { section: 'cdnur', invoice_count: 1, value: -50, taxable: -40 },
  ],
};

function section(view: GstReturnView, choice: { q?: string; sort?: string; type?: GstReturnType } = {}) {
  // The choice is spread last, so a test's own `q` and `sort` replace the empty defaults.
  return buildReturnSection(choice.type ?? 'gstr1', register, { view, q: '', sort: '', ...choice });
}

test('a bill with two rates has two lines, and counts once among the dealers', () => {
  // The word "regular" is in no row of the register. It matches the invoice type that the b2b
  // table adds to each line.
  const { lines, totals, dealers } = section('b2b', { q: 'regular', sort: '-taxable' });
  expect(lines.map(({ cells }) => cells.taxable)).toEqual([1000, 100]);
  // The invoice value has no total here, since it would count the bill of 1200 twice.
  expect(totals).toEqual({ taxable: 1100 });
  // For sales, the others come from the summary: 500 - 50 = 450 and 400 - 40 = 360. The note among
  // them lowers the amounts but isn't counted, which leaves 2 bills.
  expect(dealers).toEqual({
    gstn: { bills: 1, invoiceValue: 1200, taxable: 1100 },
    others: { bills: 2, invoiceValue: 450, taxable: 360 },
  });
});

test('suppliers without a GSTIN count though all that they sold is exempt', () => {
  const bare = { ...bill, gstin: '', section: 'exempt', invoice_type: 'PIN', city: '', rate: 0 } as const;
  const back = { ...bare, invoice_id: 'r1', invoice_type: 'PR', invoice_value: -200, taxable: -200 } as const;
  // The empty summary shows that purchases are counted from the details. The third row has a GSTIN
  // and must not count among the others.
  const bought = { ...register, details: [bare, back, { ...bare, gstin: bill.gstin }], summary: [] };
  const { dealers } = buildReturnSection('gstr2', bought, { view: 'b2b', q: '', sort: '' });
  // The bill of 1200 less the return of 200 makes 1000, and 1000 - 200 makes 800 taxable. The
  // return is no bill, so the count stays at 1.
  expect(dealers.others).toEqual({ bills: 1, invoiceValue: 1000, taxable: 800 });
});

test('notes show above zero, and the value of one counts once', () => {
  // The note's -1200 stands on two lines and counts once as 1200, while its taxable parts of 1000
  // and 100 are added.
  expect(section('cdnr').totals).toEqual({ value: 1200, taxable: 1100 });
});

test('the list of small sales has a line for each bill, by number', () => {
  const lines = section('b2cs-list').lines.map(({ cells }) => [cells.invoice_number, cells.taxable]);
  expect(lines).toEqual([
    ['P-9', 1000],
    ['P-10', 1000.5],
  ]);
});

test('exempted supplies are named as the portal does', () => {
  const name = (type: GstReturnType) => section('exempt', { type }).lines[0]?.cells.description;
  expect([name('gstr1'), name('gstr2')]).toEqual([
    'Intra-State supplies to registered persons',
    'Intra-State supplies from registered persons',
  ]);
});

test('the portal gets its fixed columns and every text as it is, but no day of receipt', () => {
  const received = { ...register, b2b_export: [{ ...bill, posting_date: '2025-07-09' }] };
  const { columns, lines } = buildReturnSection('gstr2', received, { view: 'b2b', q: '', sort: '' });
  // The line does have the day of receipt, so its absence from the CSV below comes from the choice
  // of columns.
  expect(lines[0]?.cells.posting_date).toBe('2025-07-09');
  expect(gstReturnCsv(columns, lines).split('\r\n')).toEqual([
    'gstin,party,invoice_number,date,invoice_value,place_of_supply_name,reverse_charge,invoice_type,ecommerce_gstin,rate,taxable,cess',
    '"37ABCDE1234F1Z5","The ""Best"" Agro","=P-10","2025-07-03","1200","37-Andhra Pradesh","N","Regular","","5","1000",""',
  ]);
  // The shared bill came on its own date, so the screen has no such column either.
  expect(section('b2b', { type: 'gstr2' }).columns.map(({ key }) => key)).not.toContain('posting_date');

  // A supplier's name runs nothing in a spreadsheet.
  const named = { ...register, b2b_export: [{ ...bill, party: '=HYPERLINK("x")' }] };
  const sheet = buildReturnSection('gstr2', named, { view: 'b2b', q: '', sort: '' });
  // The name gets an apostrophe in front, while the invoice number keeps its leading equals sign.
  expect(gstReturnCsv(sheet.columns, sheet.lines)).toContain(',"\'=HYPERLINK(""x"")","=P-10",');
});
