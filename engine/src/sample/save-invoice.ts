import { BLANK_PARTY, blankInvoiceForm } from '@zarvo/bill-model/bill-draft';
import { isInwardType } from '@zarvo/bill-model/bill-line';
import { billHeaderPayload, inwardItemsPayload } from '@zarvo/bill-model/bill-payload';
import { billTaxFor } from '@zarvo/bill-model/bill-tax';
import { blankNoteLine, isReceivedNoteType, notePartySide, patchNoteLine } from '@zarvo/bill-model/note';
import type { BillParty, BillType } from '@zarvo/native-contract/books/document-fields';
import type { NoteDocument, NoteDocumentType } from '@zarvo/native-contract/books/notes/notes';
import type { BillToSave } from '../bills/check-bill';
import { createBill, updateBill } from '../bills/save-bill';
import { findBook } from '../documents/document-book';
import { removeDocument } from '../documents/remove-document';
import { createNote, updateNote } from '../notes/save-note';
import type { Change } from '../writing/change';
import type { Masters, Party } from './masters';
import { type ChargeLine, type GoodsLine, typedLine } from './typed-lines';

interface DraftHeader {
  /** The day on which the books take it. */
  date: string;
  party: Party;
  /** What the party's own paper says, on documents that come in; "1" when it is left out. */
  number?: string;
}

export interface BillToType extends DraftHeader {
  type: BillType;
  payment: 'cash' | 'credit' | 'card';
  /** Whether the bill is made out to the party's account; unless it says so, only credit is. */
  hasAccount?: boolean;
  /** On the party's own paper; the day it came when it is left out. */
  dated?: string;
  lines: (GoodsLine | ChargeLine)[];
}

export interface NoteToType extends DraftHeader {
  type: NoteDocumentType;
  /** In rupees before GST; each posts to its own account, or to the book's. */
  amounts: {
    name: string;
    hsn?: string;
    amount: number;
    tax_rate: number;
    account?: string;
    /** The bill that it is about. */
    original_invoice_number?: string;
    original_invoice_date?: string;
  }[];
}

export type InvoiceDraft = BillToType | NoteToType;

/** When the shop's people type, for what the books keep of changes. */
const NOW = new Date(2025, 8, 12, 10, 30);

/** Types a new document into the product, or what an edit makes of a saved one. */
export function saveInvoice(change: Change, masters: Masters, draft: InvoiceDraft, saved?: string): string {
  if ('amounts' in draft) {
    const note = typedNote(masters, draft);
    if (!saved) return createNote(change, note);
    updateNote(change, saved, note, NOW);
    return saved;
  }
  const bill = typedBill(masters, draft);
  if (!saved)
    return createBill(change, findBook(change.database, bookOf(masters, draft), [draft.type]), bill);
  updateBill(change, saved, bill, NOW);
  return saved;
}

export function deleteInvoice(change: Change, id: string): void {
  removeDocument(change, id, NOW);
}

function typedBill(masters: Masters, draft: BillToType): BillToSave {
  const { type, date, payment, hasAccount = payment === 'credit', dated = date } = draft;
  const isInward = isInwardType(type);
  const party = billParty(draft.party, hasAccount);
  const tax = billTaxFor(party, masters.stateCode);
  const lines = draft.lines.map((line, index) => typedLine(line, index, type, tax));
  const form = {
    ...blankInvoiceForm(date),
    invoice_date: isInward ? dated : date,
    self_details_id: masters.selfDetails,
    payment_mode: payment,
    settlement_account: payment === 'card' ? masters.bank : '',
    party,
  };
  return {
    ...billHeaderPayload(form, false, type),
    invoice_number: isInward ? (draft.number ?? '1') : '',
    posting_date: isInward ? date : '',
    delivery_date: isInward ? date : '',
    items: inwardItemsPayload(lines),
  };
}

function bookOf(masters: Masters, { type, lines }: BillToType): string {
  const goods = lines.find(line => 'item' in line);
  return masters.book(type, goods && 'item' in goods ? goods.item.category : '').series;
}

/** The party as it is billed; one that only pays at the counter is known by name. */
export function billParty({ account, address, town, ...person }: Party, hasAccount = true): BillParty {
  return {
    ...BLANK_PARTY,
    ...(hasAccount && { account_id: account, address_id: address }),
    name: person.business || person.name,
    legal_name: person.name,
    place: town.place,
    mandal: town.mandal,
    district: town.district,
    state_name: town.state,
    state_code: town.state_code,
    pincode: town.pincode,
    gstin: person.gstin,
    phone: person.phone,
  };
}

export function typedNote(
  masters: Masters,
  { type, date, party, number = '1', amounts }: NoteToType,
): NoteDocument {
  const book = masters.book(type, '');
  const isPartyDebited = notePartySide(type) === 'debit_account';
  const is_igst = party.town.state_code !== masters.stateCode;
  return {
    invoice_type: type,
    invoice_number: number,
    document_series: book.series,
    invoice_date: date,
    ...(isReceivedNoteType(type) && { posting_date: date }),
    due_date: date,
    delivery_date: '',
    payment_mode: 'credit',
    settlement_account: '',
    debit_account: isPartyDebited ? party.account : book.account,
    credit_account: isPartyDebited ? book.account : party.account,
    party: billParty(party),
    self_details_id: masters.selfDetails,
    is_igst,
    items: amounts.map(({ amount, ...line }) =>
      patchNoteLine(
        { ...blankNoteLine(), ...line },
        { taxable_amount: amount, entered_amount: amount },
        is_igst,
      ),
    ),
  };
}
