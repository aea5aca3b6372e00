import type { BillProblem } from '@zarvo/bill-model/bill-checks';
import { type BillDraft, BLANK_PARTY, blankInvoiceForm } from '@zarvo/bill-model/bill-draft';
import type { BillLine, BillTax } from '@zarvo/bill-model/bill-line';
import { CASH_PARTY_NAME } from '@zarvo/bill-model/bill-payload';
import { billTaxFor } from '@zarvo/bill-model/bill-tax';
import { type BillGodowns, withDefaultGodown } from '@zarvo/bill-model/line-godowns';
import type { BillParty } from '@zarvo/native-contract/books/document-fields';
import type { StockItem } from '@zarvo/native-contract/books/items/items';
import type { QuickBillField, QuickBillSetup } from '@zarvo/native-contract/books/quick-bill/quick-bill';
import { QUICK_BILL_FIELDS, type QuickBillBook, quickBillBook } from '../quick-bill-books';
import { findUnitsOnRates, type QuickBillEntry, quickBillEntries, quickBillLines } from './lines';

/** What was typed of the bill; all else is as set up. */
export interface TypedQuickBill {
  units: ReadonlyMap<string, number>;
  rates: ReadonlyMap<string, number>;
  party?: BillParty | undefined;
  /** The customer of the cash bill that this one was before it was put on credit. */
  cashParty?: BillParty | undefined;
  payment: 'cash' | 'credit';
  date?: string | undefined;
  book?: string | undefined;
}

export const BLANK_QUICK_BILL: TypedQuickBill = { units: new Map(), rates: new Map(), payment: 'cash' };

interface Known {
  setup: QuickBillSetup;
  masters: ReadonlyMap<string, StockItem>;
  godowns: BillGodowns | undefined;
  books: readonly QuickBillBook[];
  companyState: string;
  today: string;
}

export interface QuickBill {
  entries: readonly QuickBillEntry[];
  lines: readonly BillLine[];
  /** Doubts about units that were typed onto a rate. */
  unitsOnRates: readonly BillProblem[];
  tax: BillTax;
  party: BillParty;
  payment: 'cash' | 'credit';
  date: string;
  book: QuickBillBook | undefined;
}

export function blankParty(companyState: string): BillParty {
  return { ...BLANK_PARTY, ...(companyState && { state_code: companyState }) };
}

export function quickBill(typed: TypedQuickBill, known: Known): QuickBill {
  const { setup, masters, godowns, books, companyState, today } = known;
  const party = typed.party ?? blankParty(companyState);
  const tax = billTaxFor(party, companyState);
  const entries = quickBillEntries(setup.items, masters).map(entry => ({
    product: entry.product,
    units: typed.units.get(entry.product) ?? entry.units,
    rate: typed.rates.get(entry.product) ?? entry.rate,
  }));
  const bookId = typed.book ?? quickBillBook(setup, books);
  return {
    entries,
    lines: quickBillLines(entries, masters, tax, today).map(line => withDefaultGodown(line, godowns, 'SIN')),
    unitsOnRates: findUnitsOnRates(entries, masters),
    tax,
    party,
    payment: typed.payment,
    date: typed.date ?? today,
    book: books.find(({ id }) => id === bookId),
  };
}

/**
 * The bill with another payment. Credit is for saved accounts. The first letter of "Cash" may lead past it, and the
 * typed name comes back then.
 */
export function withPayment(typed: TypedQuickBill, payment: TypedQuickBill['payment']): TypedQuickBill {
  const { party, cashParty } = typed;
  if (payment === typed.payment || party?.account_id) return { ...typed, payment };
  return payment === 'credit'
    ? { ...typed, payment, party: undefined, cashParty: party }
    : { ...typed, payment, party: cashParty ?? party };
}

/**
 * Whether the save key has anything to save or to complain about. If it did nothing where only the customer was typed,
 * he would get the next one's goods.
 */
export function isQuickBillTyped({ party, payment }: TypedQuickBill, bill: QuickBill): boolean {
  return bill.lines.length + bill.unitsOnRates.length > 0 || party !== undefined || payment === 'credit';
}

/** The header of the bill, as bill entry would send it. */
export function quickBillDraft({ party, payment, date, book }: QuickBill, selfDetails: string): BillDraft {
  const name = party.name.trim() || (payment === 'cash' ? CASH_PARTY_NAME : '');
  return {
    ...blankInvoiceForm(date),
    invoice_type: 'SIN',
    payment_mode: payment,
    transaction_type: book?.type.id ?? '',
    document_series: book?.id ?? '',
    self_details_id: selfDetails,
    party: { ...party, name, phone: mobileDigits(party.phone) },
  };
}

/** A mobile number as people write it, without its blanks and what is dialled before it. */
function mobileDigits(typed: string): string {
  return typed.replaceAll(' ', '').replace(/^(\+91|0)/, '');
}

/**
 * The fields that are shown. Some are asked for although the set-up hides them: a bill needs its book, and credit
 * somebody to give it to.
 */
export function visibleFields(
  shown: readonly QuickBillField[],
  { more, book, payment }: Pick<QuickBill, 'book' | 'payment'> & { more: boolean },
): ReadonlySet<QuickBillField> {
  const isNeeded = (key: QuickBillField) =>
    key === 'book' ? !book : payment === 'credit' && (key === 'party' || key === 'payment');
  const keys = QUICK_BILL_FIELDS.map(({ key }) => key);
  return new Set(keys.filter(key => more || shown.includes(key) || isNeeded(key)));
}
