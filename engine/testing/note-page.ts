/*
 * Makes random notes and vouchers as a person would type them, drawing each choice from the
 * `Random` that is passed in and the parties and accounts from `masters`. `typeNote` starts a note
 * and `correctNote` edits a saved one; both get their lines from `typeLine`, which must know the
 * note's type and whether it bears IGST. `typeVoucher` stands apart and builds its rows itself.
 */
import { blankNoteLine, inclusiveNoteLine, noteFromSaved, patchNoteLine } from '@zarvo/bill-model/note';
import { emptyJournalEntry, emptyVoucher } from '@zarvo/bill-model/voucher';
import type { SavedInvoice } from '@zarvo/native-contract/books/documents/saved-invoice';
import {
  NOTE_DOCUMENT_TYPES,
  type NoteDocument,
  type NoteDocumentType,
  type NoteLine,
} from '@zarvo/native-contract/books/notes/notes';
import type { AccountingVoucherBody, JournalEntry } from '@zarvo/native-contract/books/vouchers/vouchers';
import type { Masters } from '../src/sample/masters';
import type { Random } from '../src/sample/random';
import { typedNote } from '../src/sample/save-invoice';

/**
 * Types whose party is drawn from the suppliers; any other type gets a customer.
 */
const SUPPLIER_NOTES: readonly string[] = ['CNR', 'DNR', 'OPN'];

/** Where the engine takes notes of this type. */
export function notePath(type: string): string {
  return { OPN: 'other-purchases', OSL: 'other-sales' }[type] ?? 'notes';
}

export function typeNote(random: Random, masters: Masters, date: string): NoteDocument {
  const invoice_type = random.pick(NOTE_DOCUMENT_TYPES);
  const party = random.pick(SUPPLIER_NOTES.includes(invoice_type) ? masters.suppliers : masters.customers);
  const number = `THEIRS/${random.between(1, 99)}`;
  // The note starts without amounts because its items are replaced below, once its `is_igst` is
  // known to type them by.
  const note = typedNote(masters, { type: invoice_type, date, party, number, amounts: [] });
  return {
    ...note,
    items: Array.from({ length: random.between(1, 3) }, () =>
      typeLine(random, masters, invoice_type, note.is_igst),
    ),
  };
}

/** Drops a line, types another and changes one. */
export function correctNote(random: Random, masters: Masters, saved: SavedInvoice): NoteDocument {
  const note = noteFromSaved(saved);
  const { invoice_type, is_igst } = note;
  // The first line stays whatever the draw, so a saved note with lines never ends up without one;
  // each later line stays when its draw of 0.7 succeeds.
  const kept = note.items.filter((_, index) => index === 0 || random.chance(0.7));
  const [first, ...others] = kept;
  const changed = first && patchNoteLine(first, { taxable_amount: random.between(1, 99_999) / 100 }, is_igst);
  const added = random.chance(0.5) ? [typeLine(random, masters, invoice_type, is_igst)] : [];
  return { ...note, items: [...(changed ? [changed] : []), ...others, ...added] };
}

function typeLine(random: Random, masters: Masters, type: NoteDocumentType, isIgst: boolean): NoteLine {
  // Drawn in hundredths, so it has at most two decimals: 12345 gives 123.45. The range reaches
  // below zero for CNI alone, down to -200, which is why an ADD line takes the absolute value.
  const amount = random.between(type === 'CNI' ? -20_000 : 1, 900_000) / 100;
  const line = {
    ...blankNoteLine(),
    name: 'Rate difference',
    tax_rate: random.pick([0, 5, 12, 18]),
    ...(random.chance(0.2) && { account: random.pick(masters.expenses) }),
  };
  // One draw decides the kind, so the bounds add up: 0.05 gives ADD, 0.15 gives LESS, 0.4 a line
  // typed with its tax included and 0.8 one typed before tax.
  const kind = random.fraction();
  if (kind < 0.1) return { ...line, line_type: 'ADD', tax_rate: 0, net_amount: Math.abs(amount) };
  if (kind < 0.2) return { ...line, line_type: 'LESS', tax_rate: 0, net_amount: random.between(1, 99) / 100 };
  return kind < 0.6
    ? inclusiveNoteLine(line, amount, isIgst)
    : patchNoteLine(line, { taxable_amount: amount, entered_amount: amount }, isIgst);
}

/** A receipt or payment of some rows, or a journal of two. */
export function typeVoucher(
  random: Random,
  masters: Masters,
  date: string,
  bookOf: (series: string) => string,
): AccountingVoucherBody {
  // The letters steer the rest: a leading C picks the cash account and anything else the bank,
  // while a final P puts the rows on the debit side.
  const transaction_type = random.pick(['CR', 'BR', 'CP', 'BP', 'JV'] as const);
  const accounts = [...masters.customers, ...masters.suppliers].map(({ account }) => account);
  const amount = random.between(1, 9_999_999) / 100;
  // The rows share one amount, so the debit and the credit of a journal balance.
  const row = (side: 'debit' | 'credit'): JournalEntry => ({
    ...emptyJournalEntry(),
    account: random.pick(accounts),
    narration: random.pick(['', 'On account']),
    [side]: amount,
  });
  const isPayment = transaction_type.endsWith('P');
  const count = random.between(1, 3);
  return {
    ...emptyVoucher(date),
    transaction_type,
    transaction_type_id: bookOf(masters.voucherSeries(transaction_type)),
    document_series: masters.voucherSeries(transaction_type),
    cash_bank_account: transaction_type.startsWith('C') ? masters.cash : masters.bank,
    payment_mode: 'Cash',
    narration: 'Money',
    journal_entries:
      transaction_type === 'JV'
        ? [row('debit'), row('credit')]
        : Array.from({ length: count }, () => row(isPayment ? 'debit' : 'credit')),
  };
}
