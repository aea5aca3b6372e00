import type { NoteDocument, NoteLine } from '@zarvo/native-contract/books/notes/notes';
import { gstinFormatProblem } from '@zarvo/values/gstin';
import { stateCodeProblem } from './bill-checks';
import { DUE_BEFORE_RECEIVED, datedAfterReceivedMessage } from './bill-dates';
import { isReceivedNoteType, isSignedAdjustmentLine, noteTotal } from './note';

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
const NEVER_NEGATIVE = ['quantity', 'cases', 'tax_rate'];
const FOLLOW_TAXABLE = [
  'gross_amount',
  'discount_amount',
  'cgst_amount',
  'sgst_amount',
  'igst_amount',
] as const;

/** The first reason why the note can't be saved, or null; page and engine ask the same. */
export function validateNote(note: NoteDocument): string | null {
  const { invoice_type: type, invoice_date: dated, due_date: due, posting_date: received = '' } = note;
  const isReceived = isReceivedNoteType(type);
  if ((note.payment_mode === 'card' || note.payment_mode === 'wallet') && !note.settlement_account)
    return 'Select a bank or clearing settlement account';
  if (!note.document_series) return 'Select a reference series for this note type';
  if (!dated) return 'Enter the note date';
  if (isReceived && !received) return 'Enter the received date';
  if (received && dated > received)
    return datedAfterReceivedMessage(type === 'OPN' ? 'supplier bill' : 'note', received);
  if (isReceived && due && due < received) return DUE_BEFORE_RECEIVED;
  if (!note.party.name.trim()) return 'Select or enter the party';
  const partyProblem = gstinFormatProblem(note.party.gstin) || stateCodeProblem(note.party.state_code);
  if (partyProblem) return partyProblem;
  if (!note.debit_account || !note.credit_account) return 'Select both debit and credit accounts';
  if (note.debit_account === note.credit_account) return 'Debit and credit accounts must differ';
  if (!note.items.length) return 'Add at least one note line';
  for (const [index, line] of note.items.entries()) {
    const problem = lineProblem(`Line ${index + 1}`, line, isSignedAdjustmentLine(type, line));
    if (problem) return problem;
  }
  return noteTotal(note.items) > 0 ? null : 'The note total must be greater than zero';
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
  const strays = FOLLOW_TAXABLE.some(figure => line[figure] !== 0 && Math.sign(line[figure]) !== sign);
  return isSigned && strays
    ? `${label}: gross, discount and tax amounts must have the same sign as the taxable amount`
    : null;
}

function isFigure(value: number, mayBeNegative: boolean): boolean {
  return Number.isFinite(value) && (mayBeNegative || value >= 0);
}
