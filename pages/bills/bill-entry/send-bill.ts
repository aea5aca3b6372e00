/*
 * Turns a bill draft into the request that fits it and hands back the promise of the saved bill.
 * The header is built once for all kinds, then the first match decides: a saved id means an
 * update, a multi key a sale over several books, and after that the direction picks the outward or
 * inward call.
 */
import { isInwardType } from '@zarvo/bill-model/bill-line';
import {
  billHeaderPayload,
  editItemsPayload,
  inwardItemsPayload,
  outwardItemsPayload,
} from '@zarvo/bill-model/bill-payload';
import {
  createInwardInvoice,
  createMultiInvoice,
  createOutwardInvoice,
  updateInvoice,
} from '@zarvo/native-contract/books/bills/bills';
import type { BillType } from '@zarvo/native-contract/books/document-fields';
import { receivedDateDefault } from '~/runtime/bill-dates';
import { callBooks } from '~/runtime/books/call-books';
import type { SaveManner } from '~/runtime/drafts/draft-keeper';
import type { SavedBill } from '../short-stock-sentence';
import type { BillDraftValue } from './bill-draft-value';
import { taxedParty } from './line-list';

export interface BillTarget {
  docType: BillType;
  /** The id of the saved bill that is changed; empty for a new one. */
  savedId: string;
  /**
   * Empty for a bill in one book. It has no effect beside a savedId, which is tested first.
   */
  multiKey: string;
}

/** Sends the bill to the books in the way of its kind. */
export function sendBill(
  bill: BillDraftValue,
  { docType, savedId, multiKey }: BillTarget,
  manner: SaveManner,
): Promise<SavedBill> {
  const { invoice, lines, shipTo } = bill;
  const header = billHeaderPayload({ ...invoice, party: taxedParty(bill, docType) }, shipTo, docType);
  const inward = isInwardType(docType);
  const received = receivedDateDefault(inward, invoice.posting_date);
  if (savedId) {
    // The order of the spreads matters: the prepared header overrides the raw draft fields, and
    // the received date and items override both.
    const body = { ...invoice, ...header, posting_date: received, items: editItemsPayload(lines) };
    return callBooks(updateInvoice, { parameters: { id: savedId }, body, ...manner });
  }
  if (multiKey) {
    const body = { ...header, items: outwardItemsPayload(lines) };
    return callBooks(createMultiInvoice, { parameters: { key: multiKey }, body, ...manner });
  }
  const { transaction_type, document_series } = invoice;
  if (!inward) {
    const body = { ...header, transaction_type, document_series, items: outwardItemsPayload(lines) };
    return callBooks(createOutwardInvoice, { body, ...manner });
  }
  // Only a new inward bill sends its own trimmed invoice number here. The received date fills both
  // posting and delivery date, as empty text if there is none.
  const body = {
    ...header,
    document_series,
    invoice_number: invoice.invoice_number.trim(),
    posting_date: received ?? '',
    delivery_date: received ?? '',
    items: inwardItemsPayload(lines),
  };
  return callBooks(createInwardInvoice, { body, ...manner });
}
