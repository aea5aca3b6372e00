import type { NoteType } from '@zarvo/native-contract/books/notes/notes';
import type { JournalEntry } from '@zarvo/native-contract/books/vouchers/vouchers';
import { type AmountSide, emptyJournalEntry } from './voucher';

// Notes outside GST: a journal of two rows, the party and the note account, with one amount on both.

export const financialNoteNames: Readonly<Record<string, string>> = {
  CNI: 'credit note issued',
  CNR: 'credit note received',
  DNI: 'debit note issued',
  DNR: 'debit note received',
};

const PARTICULARS_LINES = 9;

export interface NoteRows {
  party: JournalEntry;
  account: JournalEntry;
  amount: number;
}

export function isReceivedNote(code: string): boolean {
  return code === 'CNR' || code === 'DNR';
}

export function isPartyCreditNote(code: string): boolean {
  return code === 'CNI' || code === 'DNR';
}

/** The note types that one entry offers together. */
export function noteTypePair(code: string): [issued: NoteType, received: NoteType] {
  return code.startsWith('C') ? ['CNI', 'CNR'] : ['DNI', 'DNR'];
}

function partySide(code: string): AmountSide {
  return isPartyCreditNote(code) ? 'credit' : 'debit';
}

function otherSide(side: AmountSide): AmountSide {
  return side === 'debit' ? 'credit' : 'debit';
}

export function splitNoteLines(code: string, rows: readonly JournalEntry[]): NoteRows {
  const side = partySide(code);
  const party =
    rows.find(row => row[side] > 0) ??
    rows.find(row => !row[otherSide(side)]) ??
    rows[0] ??
    emptyJournalEntry();
  const account = rows.find(row => row !== party) ?? emptyJournalEntry();
  return { party, account, amount: Math.max(party.debit, party.credit, account.debit, account.credit) };
}

export function buildNoteLines(
  code: string,
  { party, account, amount }: NoteRows,
): [party: JournalEntry, account: JournalEntry] {
  const side = partySide(code);
  const opposite = otherSide(side);
  return [
    { ...party, [side]: amount, [opposite]: 0 },
    { ...account, [side]: 0, [opposite]: amount },
  ];
}

/** Keeps party, account and amount when the note's type changes, and moves the amounts to the new sides. */
export function rebuildNoteLines(
  code: string,
  rows: readonly JournalEntry[],
  change: Partial<NoteRows>,
  previousCode = code,
): [party: JournalEntry, account: JournalEntry] {
  return buildNoteLines(code, { ...splitNoteLines(previousCode, rows), ...change });
}

export function particularsToLines(particulars: string): string[] {
  const lines = particulars.split(/\r\n|\r|\n/).slice(0, PARTICULARS_LINES);
  return [...lines, ...Array<string>(PARTICULARS_LINES - lines.length).fill('')];
}

export function linesToParticulars(lines: readonly string[]): string {
  return lines
    .slice(0, PARTICULARS_LINES)
    .map(line => line.trimEnd())
    .join('\n')
    .replace(/\n+$/, '');
}

/** A note without a narration says its first particular, else the number on the party's paper. */
export function defaultNoteNarration(
  code: string,
  typed: string,
  particulars: string,
  partyNumber = '',
): string {
  const said =
    typed.trim() ||
    particulars
      .split('\n')
      .find(line => line.trim())
      ?.trim();
  if (said) return said;
  const number = partyNumber.trim();
  return number && `${code.startsWith('C') ? 'Cr' : 'Dr'}.Note.No. ${number}`;
}
