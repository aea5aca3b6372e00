/*
 * Pins down what each edit does to a line of a note, how the lines add up, and which columns and
 * cells follow from them. Most cases build on two lines at 18%, one where the total of 118 was
 * typed and one where the amount of 100 was, because a later edit must keep whichever figure the
 * user typed. The rest covers the tax that a blank line inherits, the totals, the path of Enter
 * and the visible tax columns.
 */
import type { NoteLine } from '@zarvo/native-contract/books/notes/notes';
import { expect, test } from 'vitest';
import { blankNoteLine, recalcNoteLine } from './note';
import { noteEnterCells, noteGridColumns } from './note-columns';
import {
  inheritLineTax,
  isBlankNoteLine,
  noteTotals,
  setNoteLineDiscount,
  setNoteLineKind,
  setNoteLineRate,
  setNoteLineTax,
  setNoteLineTaxable,
  setNoteLineTotal,
} from './note-lines';

/**
 * The name makes this line count as filled, which matters where blank lines are treated apart.
 */
const rated = (tax_rate: number): NoteLine => ({ ...blankNoteLine(), name: 'Cash rebate', tax_rate });
const withTotal = setNoteLineTotal(rated(18), 118, false);
const withAmount = setNoteLineTaxable(rated(18), 100, false);

// With a typed total, a change to 5% splits the same 118 anew: 112.38 + 2.81 + 2.81. With a typed
// amount of 100 the total moves instead, to 105. A discount of 10 leaves 90 taxable, so each half
// of the tax is 8.1 and the total 106.2.
test.each<[string, NoteLine, Partial<NoteLine>]>([
  [
    'a total holds its GST',
    withTotal,
    { amount_tax_basis: 'inclusive', taxable_amount: 100, cgst_amount: 9, sgst_amount: 9, net_amount: 118 },
  ],
  [
    'an amount before GST takes the total’s place',
    setNoteLineTaxable(withTotal, 200, false),
    { amount_tax_basis: 'exclusive', entered_amount: 200, net_amount: 236 },
  ],
  [
    'another rate leaves a typed total alone',
    setNoteLineRate(withTotal, 5, false),
    { taxable_amount: 112.38, cgst_amount: 2.81, sgst_amount: 2.81, net_amount: 118 },
  ],
  ['another rate leaves a typed amount alone', setNoteLineRate(withAmount, 5, true), { net_amount: 105 }],
  ['a rate has its limit', setNoteLineRate(withAmount, 180, true), { tax_rate: 100 }],
  [
    'a discount leaves the gross alone',
    setNoteLineDiscount(withAmount, 10, false),
    { gross_amount: 100, taxable_amount: 90, cgst_amount: 8.1, net_amount: 106.2 },
  ],
  [
    'a tax stands as it is typed',
    setNoteLineTax(withAmount, 'cgst', 9.01),
    { taxable_amount: 100, cgst_amount: 9.01, sgst_amount: 9, net_amount: 118.01 },
  ],
  [
    'a deduction has neither GST nor sign',
    setNoteLineKind(setNoteLineTaxable(rated(18), -100, false), 'LESS', false),
    { tax_rate: 0, cgst_amount: 0, taxable_amount: 100, entered_amount: 100, net_amount: 100 },
  ],
  [
    'a taxed charge keeps a typed total',
    setNoteLineKind(withTotal, 'ADDG', true),
    { igst_amount: 18, cgst_amount: 0, net_amount: 118 },
  ],
])('%s', (_, line, figures) => {
  expect(line).toMatchObject(figures);
});

test('a blank line takes HSN and rate of a taxed line above it, once', () => {
  const above = { ...rated(18), hsn: '9983' };
  expect(inheritLineTax(blankNoteLine(), above)).toMatchObject({ hsn: '9983', tax_rate: 18 });
  // HSN and rate alone don't fill a line, so an untouched one can still be told from one in use.
  expect(isBlankNoteLine(inheritLineTax(blankNoteLine(), above))).toBe(true);
  // An HSN that is already there stays, and only the rate is taken over.
  expect(inheritLineTax({ ...blankNoteLine(), hsn: '1' }, above)).toMatchObject({ hsn: '1', tax_rate: 18 });
  // The named line isn't blank, so its rate of 0 is left as the user's own.
  expect(inheritLineTax(rated(0), above)).toMatchObject({ hsn: '', tax_rate: 0 });
  expect(inheritLineTax(blankNoteLine(), { ...above, line_type: 'ADD' }).hsn).toBe('');
});

test('the totals keep additions and deductions apart', () => {
  const plain = (line_type: 'ADD' | 'LESS', amount: number) =>
    setNoteLineTaxable({ ...rated(0), line_type }, amount, false);
  // The net is 118 + 5.5 - 0.5 = 123, and the blank line isn't counted among the three.
  expect(noteTotals([withTotal, plain('ADD', 5.5), plain('LESS', 0.5), blankNoteLine()])).toEqual({
    ...{ lines: 3, taxable: 100, cgst: 9, sgst: 9, igst: 0 },
    ...{ others: 5.5, less: 0.5, net: 123 },
  });
});

test('Enter leaves out what follows from what was typed', () => {
  const columns = noteGridColumns('CNI', false, new Set(['disc']), []);
  const visited = (line: NoteLine) => noteEnterCells(line, columns).join(' ');
  // CGST and SGST are among the columns here but are no stops.
  expect(visited(rated(18))).toBe('name kind hsn refNo refDate gst disc taxable total');
  expect(visited(withAmount)).toBe('name kind hsn refNo refDate gst disc taxable');
  // A plain addition has no rate or discount to type, and its total is still a stop while the
  // amount is 0.
  expect(visited(recalcNoteLine({ ...rated(0), line_type: 'ADD' }, false))).toBe(
    'name kind hsn refNo refDate taxable total',
  );
});

test('a tax that a line holds has its column, whatever the party’s state', () => {
  const keys = (isIgst: boolean, filled: string[]) =>
    noteGridColumns('OPN', isIgst, new Set(), filled).map(({ key }) => key);
  expect(keys(true, [])).toEqual(['name', 'kind', 'hsn', 'gst', 'taxable', 'igst', 'total']);
  // A filled CGST shows up beside IGST, while SGST stays away as no line holds it. A filled refNo
  // brings the date column with it.
  expect(keys(true, ['cgst', 'refNo'])).toEqual([
    'name',
    'kind',
    'hsn',
    'refNo',
    'refDate',
    'gst',
    'taxable',
    'cgst',
    'igst',
    'total',
  ]);
});
