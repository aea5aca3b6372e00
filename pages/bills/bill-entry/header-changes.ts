import { changedDates, changedDue } from '@zarvo/bill-model/bill-dates';
import type { BillDraft } from '@zarvo/bill-model/bill-draft';
import { isInwardType } from '@zarvo/bill-model/bill-line';
import type { BillParty, BillType, PaymentMode } from '@zarvo/native-contract/books/document-fields';
import { laterDate } from '@zarvo/values/calendar-date';
import { cleanGstin } from '@zarvo/values/gstin';
import { transportOrDefault } from '~/masters/account-addresses';
import { workingDate } from '~/runtime/working-date';
import { type PartyOption, partyFromAccount } from '../bill-party';
import { type BillDraftValue, blankParty } from './bill-draft-value';

// What a change of one field does to the rest of a bill's header.

/** The first day on which the bill can fall due. */
export function earliestDueDate(
  { invoice_date, posting_date }: Pick<BillDraft, 'invoice_date' | 'posting_date'>,
  docType: BillType,
): string {
  return laterDate(invoice_date, isInwardType(docType) ? posting_date : null);
}

export function withDates<Dated extends Pick<BillDraft, 'invoice_date' | 'posting_date' | 'due_date'>>(
  bill: Dated,
  dates: Partial<Pick<BillDraft, 'invoice_date' | 'posting_date'>>,
  docType: BillType,
): Dated {
  const dated = { ...bill, ...changedDates(dates, bill, workingDate()) };
  const runFrom = { before: earliestDueDate(bill, docType), now: earliestDueDate(dated, docType) };
  return { ...dated, due_date: changedDue(bill.due_date, runFrom) };
}

/** Changes the party. On a cash bill, one whose particulars are changed by hand is no longer the saved account. */
export function mergeBillParty(invoice: BillDraft, patch: Partial<BillParty>): BillDraft {
  const isTyped =
    invoice.payment_mode === 'cash' && invoice.party.account_id !== '' && patch.account_id === undefined;
  const party = { ...invoice.party, ...patch };
  return { ...invoice, party: isTyped ? { ...party, id: '', account_id: '', address_id: '' } : party };
}

/** By what the books find the earlier bills of a party. */
export function partyKey({ account_id, gstin, name }: BillParty): string {
  return [account_id, cleanGstin(gstin), name.trim()].join('|');
}

/** The transport that came with the party before this one is no choice of the user. */
export function withSavedParty(
  invoice: BillDraft,
  { account, address }: PartyOption,
  transportBefore: string,
): BillDraft {
  const transport = invoice.transport === transportBefore ? '' : invoice.transport;
  return {
    ...invoice,
    party: partyFromAccount(account, address),
    transport: transportOrDefault(transport, address),
  };
}

export function withTypedName(invoice: BillDraft, name: string, companyState: string): BillDraft {
  const { party } = invoice;
  if (name === party.name) return invoice;
  return { ...invoice, party: { ...(party.account_id ? blankParty(companyState) : party), name } };
}

/**
 * Changes how the bill is paid. Credit needs a saved account, since nobody else can owe. The first letter of "Cash" may lead
 * past it: the customer of the cash bill comes back then.
 */
export function withPaymentMode(
  invoice: BillDraft,
  payment_mode: PaymentMode,
  companyState: string,
  cashParty = invoice.party,
): BillDraft {
  if (payment_mode === invoice.payment_mode) return invoice;
  const typed = payment_mode === 'credit' ? blankParty(companyState) : cashParty;
  const party = invoice.party.account_id ? invoice.party : typed;
  return { ...invoice, payment_mode, settlement_account: '', party };
}

/** How a new bill is paid. A sale is mostly paid at the counter; all else goes through a saved account. */
export function firstPaymentMode(docType: BillType): PaymentMode {
  return docType === 'SIN' ? 'cash' : 'credit';
}

/** The bill when it goes back to the kind that it was: with the lines, the payment and the party that it had then. */
export function withLeftKind(
  bill: BillDraftValue,
  { invoice: { payment_mode, settlement_account, party }, lines, tax }: BillDraftValue,
): BillDraftValue {
  return { ...bill, invoice: { ...bill.invoice, payment_mode, settlement_account, party }, lines, tax };
}

/** The particulars of whoever gets the goods. They are written on the bill, and never tied to an account. */
export function recipientFrom({ account, address }: PartyOption): BillParty {
  return { ...partyFromAccount(account, address), account_id: '', address_id: '' };
}
