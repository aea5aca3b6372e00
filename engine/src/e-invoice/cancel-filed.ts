/*
 * Cancels a document's e-invoice or e-way bill at the portal. Both ways first settle an earlier
 * request that is still open, then check what is active, and hand a document in the portal's own
 * fields to sendCancellation.
 */
import { einvoiceActive, ewayBillActive } from '@zarvo/bill-model/irp';
import { Refusal } from '@zarvo/service/refusal';
import type { ErrandContext } from '../writing/write-route';
import { type Cancellation, readIrnDetails } from './kept-answers';
import { sendCancellation } from './send-cancellation';
import { settleAsked } from './settle-asked';

/** The two portals number the same reasons differently. */
const EINVOICE_REASONS = { duplicate: '1', data_entry_mistake: '2', order_cancelled: '3', other: '4' };
/**
 * These codes are numbers where those above are texts, and two change places: order_cancelled is
 * '3' for an e-invoice but 2 for an e-way bill.
 */
const EWAY_REASONS = { duplicate: 1, order_cancelled: 2, data_entry_mistake: 3, other: 4 };

/** The document itself stays in the books until somebody deletes it. */
export async function cancelAtPortal(
  context: ErrandContext,
  id: string,
  cancellation: Cancellation,
): Promise<void> {
  const known = await knownDetails(context, id);
  // An e-invoice can't go while its e-way bill is active, so this comes before anything is sent.
  if (ewayBillActive(known)) throw new Refusal(400, 'Cancel its e-way bill first.');
  if (!einvoiceActive(known)) throw new Refusal(400, 'This document has no e-invoice to cancel.');
  const { reason, remark } = cancellation;
  const document = { Irn: known.irn ?? '', CnlRsn: EINVOICE_REASONS[reason], CnlRem: remark };
  await sendCancellation(context, id, { call: 'cancelEinvoice', document, cancellation });
}

export async function cancelEwayBillAtPortal(
  context: ErrandContext,
  id: string,
  cancellation: Cancellation,
): Promise<void> {
  const known = await knownDetails(context, id);
  if (!ewayBillActive(known)) throw new Refusal(400, 'This document has no e-way bill to cancel.');
  const { reason, remark } = cancellation;
  const document = {
    ewbNo: Number(known.eway_bill_number),
    cancelRsnCode: EWAY_REASONS[reason],
    cancelRmrk: remark,
  };
  await sendCancellation(context, id, { call: 'cancelEwayBill', document, cancellation });
}

/** What the portal has of it. Whatever was to be cancelled before can be cancelled again at once. */
async function knownDetails(context: ErrandContext, id: string) {
  const { asked } = readIrnDetails(context.database, id);
  // The open request may have made the very thing that is to be cancelled, so its outcome must be
  // known first. An open cancellation is left alone.
  if (asked && !('cancellation' in asked)) await settleAsked(context, id);
  // Settling can change what is kept, hence the second reading.
  return readIrnDetails(context.database, id);
}
