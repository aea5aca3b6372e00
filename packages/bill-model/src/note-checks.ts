/*
 * Decides whether a note can be saved, and names the one spot where the user should put it right.
 * The head is looked at before the lines, and the lines before the total, so a later check can
 * count on the earlier ones having passed. Within a line, the entered amount comes first, then the
 * single figures, then their signs against each other. Nothing here changes the note or keeps
 * state between calls.
 */
import { isPaidIntoAccount } from '@zarvo/native-contract/books/document-fields';
import type { NoteDocument, NoteLine } from '@zarvo/native-contract/books/notes/notes';
import { gstinFormatProblem } from '@zarvo/values/gstin';
import { stateCodeProblem } from './bill-checks';
import { DUE_BEFORE_RECEIVED, datedAfterReceivedMessage } from './bill-dates';
import { isReceivedNoteType, isSignedAdjustmentLine, noteOwnSide, notePartySide, noteTotal } from './note';

const FIGURES = [
  'quantity',
  'cases',
  'price',
  'gross_amount',
  'discount_amount',
  'taxable_amount',
  'tax_rate',
  'cgst_amount',
  'sgst_amount',
  'igst_amount',
  'net_amount',
] as const;
/**
 * These stay at zero or above even on a signed line, where the other figures may drop below it.
 */
const NEVER_NEGATIVE = ['quantity', 'cases', 'tax_rate'];
const FOLLOW_TAXABLE = [
  'gross_amount',
  'discount_amount',
  'cgst_amount',
  'sgst_amount',
  'igst_amount',
] as const;

export interface NoteProblem {
  text: string;
  /** Where it is put right: a field of the note's head, or a cell of the line. */
  at: string;
  /** The place of the line in the list, from 0. */
  line?: number;
}

/** The first reason why the note can't be saved, or null; page and engine ask the same. */
export function validateNote(note: NoteDocument): string | null {
  return findNoteProblem(note)?.text ?? null;
}

/** The same with its place. */
export function findNoteProblem(note: NoteDocument): NoteProblem | null {
  // Every row of the head is worked out, but only the first with a text is kept, so the order of
  // the rows is the order in which a user meets the problems.
  const [found] = headProblems(note).flatMap(([at, text]) => (text ? { at, text } : []));
  if (found) return found;
  if (!note.items.length) return { at: 'name', text: 'Add at least one note line', line: 0 };
  for (const [line, item] of note.items.entries()) {
    const isSigned = isSignedAdjustmentLine(note.invoice_type, item);
    const text = lineProblem(`Line ${line + 1}`, item, isSigned);
    if (text) return { at: 'taxable', text, line };
  }
  // Lines can cancel out: -100 and 100 give 0, which is refused although each line passes by
  // itself.
  return noteTotal(note.items) > 0
    ? null
    : { at: 'taxable', text: 'The note total must be greater than zero', line: 0 };
}

function headProblems(note: NoteDocument): [at: string, problem: string | false][] {
  const { invoice_type: type, invoice_date: dated, due_date: due, posting_date: received = '' } = note;
  const { party, payment_mode, debit_account, credit_account } = note;
  const isReceived = isReceivedNoteType(type);
  const isSettled = isPaidIntoAccount(payment_mode);
  // With both accounts empty this is the debit account, so that one is asked for first.
  const lacking = debit_account ? 'credit_account' : 'debit_account';
  // An account on the party's side is put right by choosing the party, except in cash, where the
  // account's own field is shown.
  const followsParty = lacking === notePartySide(type) && payment_mode !== 'cash';
  const paper = type === 'OPN' ? 'supplier bill' : 'note';
  // Dates are compared as text, which works because they are written year first, as in 2025-04-10.
  // An empty note date is not greater than any received date, so it gets its own message alone.
  return [
    ['settlement', isSettled && !note.settlement_account && 'Select a bank or clearing settlement account'],
    ['book', !note.document_series && 'Select a reference series for this note type'],
    ['date', !dated && 'Enter the note date'],
    ['received', isReceived && !received && 'Enter the received date'],
    ['received', received !== '' && dated > received && datedAfterReceivedMessage(paper, received)],
    ['due', isReceived && due !== '' && due < received && DUE_BEFORE_RECEIVED],
    ['party', !party.name.trim() && 'Select or enter the party'],
    ['gstin', gstinFormatProblem(party.gstin)],
    ['state', stateCodeProblem(party.state_code)],
    [
      followsParty ? 'party' : lacking,
      (!debit_account || !credit_account) && 'Select both debit and credit accounts',
    ],
    [noteOwnSide(type), debit_account === credit_account && 'Debit and credit accounts must differ'],
  ];
}

function lineProblem(label: string, line: NoteLine, isSigned: boolean): string | null {
  if (!isFigure(line.entered_amount, isSigned))
    return `${label} has an invalid entered amount; signed adjustments require zero quantity`;

  const mayBeNegative = (figure: string) =>
    figure === 'price' ||
    (figure === 'net_amount' && line.line_type === 'LESS') ||
    (isSigned && !NEVER_NEGATIVE.includes(figure));
  if (!FIGURES.every(figure => isFigure(line[figure], mayBeNegative(figure))))
    return `${label} has an invalid amount; signed adjustments require zero quantity`;

  const sign = Math.sign(line.taxable_amount);
  // Zero figures fit either sign. With -100 taxable, a CGST of 9 is a stray and one of -9 is not.
  const strays = FOLLOW_TAXABLE.some(figure => line[figure] !== 0 && Math.sign(line[figure]) !== sign);
  return isSigned && strays
    ? `${label}: gross, discount and tax amounts must have the same sign as the taxable amount`
    : null;
}

function isFigure(value: number, mayBeNegative: boolean): boolean {
  // NaN and infinity fail here even where a negative figure may stand.
  return Number.isFinite(value) && (mayBeNegative || value >= 0);
}
