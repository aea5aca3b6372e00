/*
 * Checks the arithmetic of note lines, the messages of validateNote and the way a saved note is
 * opened again. Small tables fix the rounding to the paisa, and a property test then tries random
 * totals to show that a typed total survives the split into amount and tax. For the messages, one
 * complete note is spoiled in a single respect per case. The last tests go from a saved invoice to
 * an editable note and hold the result against the contract's schema.
 */
import { createNote, type NoteDocument, type NoteLine } from '@zarvo/native-contract/books/notes/notes';
import fc from 'fast-check';
import { expect, test } from 'vitest';
import { addAmounts } from './amounts';
import { BLANK_PARTY } from './bill-draft';
import {
  blankNoteLine,
  inclusiveNoteLine,
  noteFromSaved,
  noteLineTotal,
  noteTotal,
  patchNoteLine,
  recalcNoteLine,
  recalcNoteLines,
} from './note';
import { validateNote } from './note-checks';
import { sampleSavedInvoice, sampleSavedLine } from './sample-bill';

/**
 * Fields are laid over a blank line and recalculated, so a test names only what it is about.
 */
const line = (fields: Partial<NoteLine>, isIgst = false) =>
  recalcNoteLine({ ...blankNoteLine(), ...fields }, isIgst);

// Each half of the tax is rounded by itself: 8.1 at 5% gives 0.2025 twice, so 0.2 and 0.2 and a
// total of 8.5. Rounding the whole 0.405 up to 0.41 would make it 8.51.
test.each([
  [100, 18, 9, 118],
  [10.05, 5, 0.25, 10.55],
  [8.1, 5, 0.2, 8.5],
  [-100, 18, -9, -118],
])('%d before GST at %d%%', (taxable_amount, tax_rate, half, net_amount) => {
  expect(line({ taxable_amount, tax_rate })).toMatchObject({
    cgst_amount: half,
    sgst_amount: half,
    net_amount,
  });
});

// The taxable amount takes up the rounding. 10.01 at 12% would be 8.94 before GST, but with two
// halves of 0.54 that makes 10.02, so 8.93 is expected.
test.each([
  [118.01, 18, [100.01, 9, 9]],
  [100.03, 5, [95.27, 2.38, 2.38]],
  [10.01, 12, [8.93, 0.54, 0.54]],
  [200, 18, [169.5, 15.25, 15.25]],
])('%d including %d%% GST', (total, tax_rate, split) => {
  const typed = inclusiveNoteLine(line({ tax_rate }), total, false);
  expect([typed.taxable_amount, typed.cgst_amount, typed.sgst_amount]).toEqual(split);
  expect(typed.net_amount).toBe(total);
});

test('a total including GST is never missed, whichever tax it holds', () => {
  fc.assert(
    fc.property(
      fc.integer({ min: -1e10, max: 1e10 }),
      fc.constantFrom(0, 3, 5, 12, 18, 28),
      fc.boolean(),
      (paise, tax_rate, isIgst) => {
        // Whole paise are drawn and divided by 100, so every total has at most two decimals;
        // negative ones are included.
        const typed = inclusiveNoteLine(line({ tax_rate }), paise / 100, isIgst);
        expect(typed.cgst_amount).toBe(typed.sgst_amount);
        expect(noteLineTotal(typed)).toBe(paise / 100);
        // The tax is switched between IGST and the two halves, and the typed total has to stay the
        // same even then.
        const [again] = recalcNoteLines([typed], !isIgst);
        expect(again?.net_amount).toBe(paise / 100);
        // With IGST, amount and tax make up the total. With the two halves IGST is 0, so the sum
        // falls short unless the halves are 0 as well.
        expect(addAmounts(typed.taxable_amount, typed.igst_amount) === typed.net_amount).toBe(
          isIgst || typed.cgst_amount === 0,
        );
      },
    ),
  );
});

test('a change turns a line with a typed total into one before GST', () => {
  const typed = inclusiveNoteLine(line({ tax_rate: 18 }), 118, false);
  // The patch names the taxable amount only; the entered amount has to follow it, and 200 at 18%
  // gives 236.
  expect(patchNoteLine(typed, { taxable_amount: 200 }, false)).toMatchObject({
    amount_tax_basis: 'exclusive',
    entered_amount: 200,
    net_amount: 236,
  });
});

test('plain amounts carry no GST, and a deduction is one whatever its sign', () => {
  expect(line({ line_type: 'ADD', taxable_amount: 100, tax_rate: 18 }).net_amount).toBe(100);
  // The deduction isn't recalculated, so its -50 reaches noteTotal as it is and must still be
  // taken off: 80 - 50 = 30.
  expect(
    noteTotal([line({ taxable_amount: 80 }), { ...blankNoteLine(), line_type: 'LESS', net_amount: -50 }]),
  ).toBe(30);
});

const note: NoteDocument = {
  ...noteFromSaved(sampleSavedInvoice({ invoice_type: 'CNI' })),
  party: { ...BLANK_PARTY, name: 'Sri Rama Traders' },
  items: [line({ taxable_amount: 100, tax_rate: 18 })],
};
/**
 * The entered amount is set too, because validateNote looks at it before the other figures.
 */
const less = line({ taxable_amount: -100, entered_amount: -100 });
const more = line({ taxable_amount: 150, entered_amount: 150 });

// Only the first problem is reported, so each case must pass all earlier checks. That is why the
// lower value of goods has its entered amount set to 0: otherwise that check would answer before
// the one for the other amounts.
test.each<[string, Partial<NoteDocument>, string | null]>([
  ['a complete note', {}, null],
  ['card without an account', { payment_mode: 'card' }, 'Select a bank or clearing settlement account'],
  ['no date', { invoice_date: '' }, 'Enter the note date'],
  ['a received note without its day', { invoice_type: 'CNR', posting_date: '' }, 'Enter the received date'],
  [
    'a purchase dated after it came',
    { invoice_type: 'OPN', invoice_date: '2025-04-10', posting_date: '2025-04-09' },
    'The supplier bill is dated after it was received (09/04/2025). Correct its date or the received date.',
  ],
  ['one account on both sides', { credit_account: 'party' }, 'Debit and credit accounts must differ'],
  ['no lines', { items: [] }, 'Add at least one note line'],
  ['a lower and a higher value', { items: [less, more] }, null],
  [
    'a lower value on a purchase',
    { invoice_type: 'OPN', items: [less, more] },
    'Line 1 has an invalid entered amount; signed adjustments require zero quantity',
  ],
  [
    'a lower value of goods',
    { items: [{ ...less, entered_amount: 0, quantity: 1 }, more] },
    'Line 1 has an invalid amount; signed adjustments require zero quantity',
  ],
  [
    'tax against the taxable amount',
    { items: [more, { ...less, cgst_amount: 9 }] },
    'Line 2: gross, discount and tax amounts must have the same sign as the taxable amount',
  ],
  [
    'a total of nothing',
    { items: [less, line({ taxable_amount: 100 })] },
    'The note total must be greater than zero',
  ],
  [
    'the state of the party',
    { party: { ...note.party, state_code: '28' } },
    'No state has the code 28: enter its two digits, such as 37.',
  ],
  ['half a GSTIN', { party: { ...note.party, gstin: '36ABC' } }, 'A GSTIN has 15 characters.'],
])('%s', (_about, changes, message) => {
  expect(validateNote({ ...note, ...changes })).toBe(message);
});

test('a saved note opens as it can be sent again; a bill is none', () => {
  // The schema of the request has the say here, so a field that noteFromSaved forgets or misshapes
  // makes the parse throw.
  expect(createNote.body?.parse(note)).toMatchObject({ invoice_type: 'CNI', items: [{ tax_rate: 18 }] });
  expect(noteFromSaved(sampleSavedInvoice({ invoice_type: 'CNR', posting_date: '' })).posting_date).toBe(
    '2025-06-01',
  );
  // The call is wrapped in a function so that expect can catch what it throws.
  expect(() => noteFromSaved(sampleSavedInvoice())).toThrow('This invoice is not a credit or debit note');
});

test('a saved note follows its own account again, and its plain amounts are there to change', () => {
  const saved = sampleSavedInvoice({
    ...{ invoice_type: 'CNI', credit_account: 'party', debit_account: 'rebates' },
    items: [
      sampleSavedLine({ account: 'rebates' }),
      sampleSavedLine({ account: 'freight', line_type: 'LESS', taxable_amount: 0, net_amount: 50 }),
    ],
  });
  // The first line has the same account as the debit side, so it is emptied and the line follows
  // the note again; freight differs and stays. The deduction was saved with 0 taxable and 50 net,
  // and the 50 is moved to where it can be edited.
  expect(noteFromSaved(saved).items).toMatchObject([
    { account: '', taxable_amount: 1000 },
    { account: 'freight', taxable_amount: 50 },
  ]);
});
