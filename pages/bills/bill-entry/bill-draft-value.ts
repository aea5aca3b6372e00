import { type BillDraft, BLANK_PARTY, blankInvoiceForm } from '@zarvo/bill-model/bill-draft';
import { type BillLine, type BillTax, blankBillLine, nextLineId } from '@zarvo/bill-model/bill-line';
import type { BillReadRecord } from '@zarvo/bill-model/bill-read/read-entries';
import { billTaxFor } from '@zarvo/bill-model/bill-tax';
import { billFromSaved, linesFromSaved } from '@zarvo/bill-model/saved-bill';
import type { ReadLine } from '@zarvo/native-contract/books/bill-reads/bill-reads';
import type { BillParty } from '@zarvo/native-contract/books/document-fields';
import type { SavedInvoice } from '@zarvo/native-contract/books/documents/saved-invoice';
import { isRecord } from '@zarvo/values/record';
import type { EntrySummary } from '~/entry/draft-keeping';
import { workingDate } from '~/runtime/working-date';

/** A bill under entry, as it is also kept in Drafts. */
export interface BillDraftValue {
  readonly invoice: BillDraft;
  /** A blank line always comes last. */
  readonly lines: readonly BillLine[];
  /** The goods go to somebody else than the party. */
  readonly shipTo: boolean;
  readonly tax: BillTax;
  /** Only on a bill from photos: what was read from them. */
  readonly read?: BillReadRecord;
  /** The printed lines that had no item yet, by their ids: once they have one, they are what was read. */
  readonly printed?: Readonly<Record<string, ReadLine>>;
}

/** Whether a draft has the form that a bill can go on from. */
export function isBillDraftValue(value: unknown): value is BillDraftValue {
  if (!isRecord(value)) return false;
  const { invoice, lines, shipTo, tax } = value;
  return (
    isRecord(invoice) &&
    isRecord(invoice.party) &&
    typeof invoice.invoice_date === 'string' &&
    Array.isArray(lines) &&
    lines.every(isLine) &&
    typeof shipTo === 'boolean' &&
    isRecord(tax) &&
    typeof tax.hasGstin === 'boolean' &&
    typeof tax.isIgst === 'boolean'
  );
}

function isLine(line: unknown): boolean {
  return (
    isRecord(line) &&
    typeof line.id === 'string' &&
    typeof line.line_type === 'string' &&
    Array.isArray(line.ref_invoices)
  );
}

export function blankParty(stateCode = ''): BillParty {
  return { ...BLANK_PARTY, state_code: stateCode };
}

export function newBill(onCredit: boolean): BillDraftValue {
  return {
    invoice: {
      ...blankInvoiceForm(workingDate()),
      payment_mode: onCredit ? 'credit' : 'cash',
      party: blankParty(),
    },
    lines: [blankBillLine('1')],
    shipTo: false,
    tax: { hasGstin: false, isIgst: false },
  };
}

export function savedBill(saved: SavedInvoice): BillDraftValue {
  const invoice = billFromSaved(saved);
  const lines = linesFromSaved(saved);
  return {
    invoice,
    lines: [...lines, blankBillLine(nextLineId(lines))],
    shipTo: saved.ship_to_party_id !== '',
    // As long as the company's state isn't known, the saved bill tells which tax it has.
    tax: billTaxFor(invoice.party, '', saved.is_igst),
  };
}

/** What the Drafts page says of the bill. */
export function billSummary(
  { invoice }: BillDraftValue,
  facts: Pick<EntrySummary, 'kind' | 'document_id' | 'lines' | 'amount'> & { hasOwnNumber: boolean },
): EntrySummary {
  const { hasOwnNumber, ...summary } = facts;
  return { ...summary, party: invoice.party.name, number: hasOwnNumber ? invoice.invoice_number : '' };
}
