import type { RegisterEntry } from '@zarvo/native-contract/books/reports/stock/stock-registers';
import { formatDate } from '@zarvo/values/format';
import { nameWithoutPlace } from '@zarvo/values/ledger-name';
import type { RegisterMove } from './register-moves';

export const TEXTS = [
  'party_name',
  'reference',
  'document_date',
  'batch_number',
  'manufactured',
  'expiry',
  'sale_reference',
  'remarks',
] as const satisfies readonly (keyof RegisterEntry)[];

export type RegisterTexts = Partial<Record<(typeof TEXTS)[number], string>>;

// An inspector reads why stock went: nothing leaves a register without a bill or a word for it.

/** A line of a bill; damage and transfers, which have none, are named in its place. */
export function bookTexts(moves: readonly RegisterMove[]): RegisterTexts {
  return {
    party_name: joined(moves, move => move.party),
    ...references(moves, move => otherwise(move) || move.number),
    ...batches(moves),
    sale_reference: '',
    remarks: '',
  };
}

/** A whole day: its suppliers, not the customers who brought something back. */
export function formTexts(moves: readonly RegisterMove[]): RegisterTexts {
  return bookTexts(moves.filter(move => move.kind !== 'sales' && move.kind !== 'sales_returns'));
}

const INSECTICIDE_REMARKS = { sales_returns: 'Sales return', purchase_returns: 'Purchase return' } as const;

/** What came names its supplier, what went its buyer. */
export function insecticideTexts(moves: readonly RegisterMove[], summary: boolean): RegisterTexts {
  const [first] = moves;
  const kind = first?.kind;
  const isReceipt = kind === 'purchases' || kind === 'sales_returns';
  const buyer = ({ number, party, place }: RegisterMove) =>
    kind === 'sales' && summary
      ? number
      : [number, nameWithoutPlace(party, place), place].filter(Boolean).join(', ');
  return {
    ...bookTexts(isReceipt ? moves : []),
    ...batches(moves),
    sale_reference: isReceipt || kind === 'leakage' ? '' : joined(moves, buyer),
    remarks:
      kind === 'sales_returns' || kind === 'purchase_returns'
        ? INSECTICIDE_REMARKS[kind]
        : joined(moves, otherwise),
  };
}

function otherwise({ kind, quantity, isTransfer }: RegisterMove): string {
  if (kind === 'leakage') return quantity < 0 ? 'Damage' : 'Stock added';
  return isTransfer ? 'Transfer' : '';
}

/** Bills of one date share it; others have theirs beside their numbers. */
function references(moves: readonly RegisterMove[], name: (move: RegisterMove) => string) {
  const dates = new Set(moves.filter(move => move.number).map(move => move.document_date));
  const [date = ''] = dates;
  if (dates.size < 2) return { reference: joined(moves, name), document_date: date };
  const dated = (move: RegisterMove) =>
    move.number ? `${name(move)} - ${formatDate(move.document_date)}` : name(move);
  return { reference: joined(moves, dated), document_date: '' };
}

function batches(moves: readonly RegisterMove[]) {
  const [first, ...others] = moves;
  const isOne = others.every(move => move.batch === first?.batch);
  return {
    batch_number: joined(moves, move => move.batch_number),
    manufactured: (isOne && first?.manufactured) || '',
    expiry: (isOne && first?.expiry) || '',
  };
}

function joined(moves: readonly RegisterMove[], text: (move: RegisterMove) => string): string {
  // Most rows are one movement, and a year has a hundred thousand of them.
  const [first] = moves;
  if (!first || moves.length === 1) return first ? text(first) : '';
  return [...new Set(moves.map(text))].filter(Boolean).join(', ');
}
