import { DOCUMENT_KINDS } from '@zarvo/native-contract/books/document-books/document-books';
import type { LineType } from '@zarvo/native-contract/books/document-fields';
import { NOTE_TYPES, type NoteType } from '@zarvo/native-contract/books/notes/notes';

// What each type of document is called, how it behaves and where it opens; any other code counts as a bill.

type Table = Readonly<Record<string, string>>;

export const DOC_NAMES: Table = {
  SIN: 'Sale',
  PIN: 'Purchase',
  SR: 'Sales return',
  PR: 'Purchase return',
  CNI: 'Credit note issued',
  CNR: 'Credit note received',
  DNI: 'Debit note issued',
  DNR: 'Debit note received',
  OPN: 'Other purchase',
  OSL: 'Other sale',
};

/** As in the middle of a sentence: "Lakshmi saved a sale bill". */
export const documentTypeWords: Table = {
  SIN: 'sale bill',
  PIN: 'purchase bill',
  SR: 'sales return',
  PR: 'purchase return',
  CNI: 'credit note',
  CNR: 'credit note',
  DNI: 'debit note',
  DNR: 'debit note',
  OPN: 'other purchase',
  OSL: 'other sale',
};

/** What the books that number them are for. */
export const documentKindNames: Table = {
  SIN: 'Sales',
  PIN: 'Purchases',
  SR: 'Sales returns',
  PR: 'Purchase returns',
  CNI: 'Credit notes issued',
  CNR: 'Credit notes received',
  DNI: 'Debit notes issued',
  DNR: 'Debit notes received',
  OPN: 'Other purchases',
  OSL: 'Other sales',
};

/** The kinds that a new bill book can have. */
export const documentKinds = DOCUMENT_KINDS.filter(kind => kind !== 'OSL');

export const PAYMENT_LABELS: Table = {
  cash: 'Cash',
  credit: 'Credit',
  card: 'Card',
  wallet: 'Wallet',
};

export const CHARGE_TYPE_LABELS: Readonly<Record<Exclude<LineType, 'ITEM'>, string>> = {
  ADD: 'Add',
  LESS: 'Less',
  ADDG: 'Add + GST',
};

const SUPPLIER_TYPES = ['PIN', 'PR', 'CNR', 'DNR', 'OPN'];
const PARTY_NUMBER_LABELS: Table = {
  PIN: 'Supp. bill no.',
  SR: 'Return no.',
  CNR: 'Their note no.',
  DNR: 'Their note no.',
  OPN: 'Supp. bill no.',
  OSL: 'Sale no.',
};
/** The party's paper is the document; there is none of ours to print. */
const UNPRINTED_TYPES = ['PIN', 'CNR', 'DNR', 'OPN'];
const LISTED_TOGETHER = ['SIN,PR', 'PIN,SR', 'CNI,CNR', 'DNI,DNR'];

export type DocKind = 'bill' | 'note' | 'other';

/** An address of the pages, with the search it needs. */
export interface PageTarget {
  to: string;
  search?: Record<string, string>;
}

export function isNoteType(type: string): type is NoteType {
  return NOTE_TYPES.some(note => note === type);
}

export function docKind(type: string): DocKind {
  if (isNoteType(type)) return 'note';
  return type === 'OPN' || type === 'OSL' ? 'other' : 'bill';
}

/** A supplier without a GSTIN charges no tax: what his bill tells of it was only worked out of the price. */
export function isCharged(type: string, hasGstin: boolean): boolean {
  return hasGstin || (type !== 'PIN' && type !== 'PR');
}

export function partyWord(type: string): 'Customer' | 'Supplier' {
  return SUPPLIER_TYPES.includes(type) ? 'Supplier' : 'Customer';
}

/** The document's number is the party's own. */
export function carriesPartyNumber(type: string): boolean {
  return Object.hasOwn(PARTY_NUMBER_LABELS, type);
}

export function partyNumberLabel(type: string): string {
  return PARTY_NUMBER_LABELS[type] ?? 'Supp. bill no.';
}

export function printsAsBill(type: string): boolean {
  return !UNPRINTED_TYPES.includes(type);
}

/** The types that the register lists when it is opened from a document of this one. */
export function invoiceListTypes(type: string): string {
  return LISTED_TOGETHER.find(types => types.split(',').includes(type)) ?? type;
}

const NEW_OUTWARD: PageTarget = { to: '/transactions/invoice-outward/new' };
const NEW_INWARD: PageTarget = { to: '/transactions/invoice-inward/new' };
const NEW_CREDIT_NOTE: PageTarget = { to: '/transactions/notes/new', search: { type: 'CNI' } };
const NEW_DEBIT_NOTE: PageTarget = { to: '/transactions/notes/new', search: { type: 'DNI' } };
const NEW_TARGETS: Readonly<Record<string, PageTarget>> = {
  SIN: NEW_OUTWARD,
  PR: NEW_OUTWARD,
  PIN: NEW_INWARD,
  SR: NEW_INWARD,
  CNI: NEW_CREDIT_NOTE,
  CNR: NEW_CREDIT_NOTE,
  DNI: NEW_DEBIT_NOTE,
  DNR: NEW_DEBIT_NOTE,
  OPN: { to: '/transactions/other-purchases/new' },
};

/** Where New leads from a document; null where the program offers none. */
export function newInvoiceTarget(type: string): PageTarget | null {
  return NEW_TARGETS[type] ?? null;
}

export function paymentLabel(mode: string): string {
  return PAYMENT_LABELS[mode.toLowerCase()] ?? mode;
}

export function tradeChannelLabel(channel: string): string {
  if (channel === 'wholesale') return 'Wholesale';
  return channel === 'retail' ? 'Retail' : channel;
}
