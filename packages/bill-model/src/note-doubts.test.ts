/*
 * Checks the questions that a user is asked once before a note is saved: a debit note on the wrong
 * side, a missing supplier's number, a GST rate out of the list, a tax that doesn't fit the state,
 * and a rate whose sum falls below zero. Each test starts from a saved sample, overwrites just the
 * fields in question and compares the texts or the line keys that come back. An empty expected
 * text in a table means that no doubt at all may appear.
 */
import { expect, test } from 'vitest';
import { BLANK_PARTY } from './bill-draft';
import { blankNoteLine, noteFromSaved } from './note';
import { findMixedDoubts, findNoteDoubts, findRateDoubts, findStateDoubts } from './note-doubts';
import { sampleSavedInvoice } from './sample-bill';

const NO_NUMBER = 'Type the number that the supplier';

// An account that is both customer and supplier raises no question, since either side can be right
// for it.
test.each([
  ['DNI', 'Supplier', 'a credit note received, or a purchase return'],
  ['DNR', 'Customer', 'a credit note issued, or a sales return'],
  ['DNR', 'Farmer', 'a credit note issued, or a sales return'],
  ['DNI', 'Customer', ''],
  ['DNI', 'Customer - Supplier', ''],
  ['DNR', 'Supplier', ''],
  ['DNR', 'Customer - Supplier', ''],
  ['CNI', 'Supplier', ''],
  ['CNR', 'Customer', ''],
] as const)('a %s for a %s is %s', (invoice_type, accountType, meant) => {
  const party = { ...BLANK_PARTY, name: 'Ravi Agencies, Guntur', legal_name: 'K Ravi', place: 'Guntur' };
  // The number is filled in so that the doubt about a missing one can't join the list for the
  // received types.
  const note = { ...noteFromSaved(sampleSavedInvoice({ invoice_type })), invoice_number: 'D/1', party };
  const doubts = findNoteDoubts(note, accountType).map(({ text }) => text);
  // The pattern starts with the bare name, so it also proves that ", Guntur" was cut off and that
  // the legal name isn't used.
  expect(doubts).toEqual(meant ? [expect.stringMatching(`^Ravi Agencies is a .*${meant}`)] : []);
});

// A number of one space counts as missing. Without a GSTIN, or on a note that the shop issues,
// nothing is asked.
test.each([
  ['OPN', '37ABCDE1234F1Z5', '', true],
  ['CNR', '37ABCDE1234F1Z5', ' ', true],
  ['CNR', '37ABCDE1234F1Z5', 'CN/88', false],
  ['OPN', '', '', false],
  ['CNI', '37ABCDE1234F1Z5', '', false],
] as const)(
  'a %s of "%s" with the number "%s" is asked for it: %s',
  (invoice_type, gstin, number, isAsked) => {
    const note = noteFromSaved(sampleSavedInvoice({ invoice_type }));
    const typed = { ...note, party: { ...BLANK_PARTY, gstin }, invoice_number: number };
    expect(findNoteDoubts(typed, '').some(({ text }) => text.startsWith(NO_NUMBER))).toBe(isAsked);
  },
);

test('a rate that the books never post is asked about, on lines with GST', () => {
  const line = (name: string, tax_rate: number) => ({
    key: name,
    item: { ...blankNoteLine(), name, tax_rate },
  });
  // The third line has no name or amount and so is blank: its 9% isn't in the list either, yet it
  // is passed over.
  const lines = [line('Freight', 18), line('Rebate', 7), line('', 9)];
  const text = 'Line 2: GST has no rate of 7%. Correct it, or save again to keep it.';
  expect(findRateDoubts(lines, [0, 5, 18])).toEqual([{ line: 'Rebate', text }]);
});

// The shop is in state 37 throughout. The same mismatch ends in a stern text on CNI and a mild one
// on CNR, and a party without a state gives nothing to compare.
test.each([
  ['CNI', '37', '', true, 'own state, which makes it CGST and SGST. GSTR-1 cannot be filed'],
  ['OSL', '36', '', false, 'another state, which makes it IGST'],
  ['CNI', '36', '', true, ''],
  ['DNI', '', '', false, ''],
  ['CNR', '37', '37AAAPL1111A1ZP', true, 'Save again if the paper has it otherwise'],
  // Of such a supplier nobody knows where he bills from.
  ['CNR', '37', '', true, ''],
] as const)(
  'a %s for the state "%s" and the GSTIN "%s" with IGST %s is %s',
  (invoice_type, state_code, gstin, is_igst, asked) => {
    const note = noteFromSaved(sampleSavedInvoice({ invoice_type }));
    const typed = { ...note, is_igst, party: { ...BLANK_PARTY, name: 'Ravi', state_code, gstin } };
    const texts = findStateDoubts(typed, '37').map(({ text }) => text);
    expect(texts).toEqual(asked ? [expect.stringContaining(asked)] : []);
  },
);

test('a note to a registered party is asked about where one of its rates comes to less than nothing', () => {
  const line = (key: string, tax_rate: number, taxable_amount: number) => ({
    key,
    item: { ...blankNoteLine(), tax_rate, taxable_amount },
  });
  const asked = (gstin: string, ...lines: ReturnType<typeof line>[]) => {
    const note = noteFromSaved(sampleSavedInvoice({ invoice_type: 'CNI' }));
    return findMixedDoubts({ ...note, party: { ...BLANK_PARTY, gstin } }, lines).map(doubt => doubt.line);
  };
  const gstin = '37AAAPL1111A1ZP';
  const [cheaper, dearer] = [line('cheaper', 18, 200), line('dearer', 5, -100)];
  // The sums are 200 at 18% and -100 at 5%, so only the second rate is asked about, by the key of
  // its lowered line.
  expect(asked(gstin, cheaper, dearer)).toEqual(['dearer']);
  expect(asked('', cheaper, dearer)).toEqual([]);
  // At 18% the sum is 200 - 100 = 100, which is fine, and a line at 0% isn't looked at.
  expect(asked(gstin, cheaper, line('less', 18, -100), line('exempt', 0, -50))).toEqual([]);
});
