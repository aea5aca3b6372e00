/*
 * Cancels an e-invoice or e-way bill at the portal, and finds out later what became of a
 * cancellation whose answer was lost. Both ways end in `keepCancelled`, which writes the outcome
 * to the bill. They share the note `asked` in the bill's details: `sendNoted` sets it before
 * sending, and it stays while the outcome is unknown.
 */
import { indianTime } from '@zarvo/values/indian-time';
import { keepVersion } from '../documents/kept-versions';
import type { ErrandContext } from '../writing/write-route';
import { ewayBillKind } from './eway-bill-document';
import { readFiledBill } from './filed-bill';
import { type CancelRequest, keepIrnDetails, readIrnDetails } from './kept-answers';
import { isOfActive, readCancelTime } from './portal-answers';
import { isCancelledAlready } from './portal-refusal';
import { inquire, refuseNoted, sendNoted } from './portal-requests';

/** Has the portal cancel something, and keeps that it has. */
export async function sendCancellation(
  context: ErrandContext,
  id: string,
  request: CancelRequest,
): Promise<void> {
  const answer = await sendNoted(context, id, request);
  // That it was cancelled already counts as done, since an earlier try may have got through.
  // `refuseNoted` throws, so nothing is kept as cancelled after a real refusal.
  if (!answer.success && !isCancelledAlready(answer)) refuseNoted(context, id, answer.message);
  keepCancelled(context, id, request, readCancelTime(answer.result));
}

/** Asks whether the portal has cancelled what it was told to, and keeps that it has. */
export async function learnCancellation(
  context: ErrandContext,
  id: string,
  request: CancelRequest,
): Promise<boolean> {
  const { database, now } = context;
  const { einvoice_cancel_by = '', eway_bill_cancel_by = '' } = readIrnDetails(database, id);
  const isEinvoice = request.call === 'cancelEinvoice';
  const status = await (isEinvoice ? einvoiceStatus : ewayBillStatus)(context, id);
  const isOpen = indianTime(now) <= (isEinvoice ? einvoice_cancel_by : eway_bill_cancel_by);
  // Within the time for cancelling, an e-way bill that isn't listed can't have run out yet, so it
  // must be cancelled. Later both are possible, and the list alone proves nothing.
  if (status === 'cancelled' || (status === 'unlisted' && isOpen)) {
    keepCancelled(context, id, request, '');
    return true;
  }
  // False leaves the note in place, and the caller decides by its age what to do.
  if (status === 'active' || isOpen) return false;
  // So late the portal cancels nothing more: told to do it once more, it says whether it has.
  await sendCancellation(context, id, request).catch((error: unknown) => {
    // A refusal has removed the note, which settles the matter: nothing was cancelled. If the note
    // still stands, the outcome is as unknown as before, and the error goes on.
    if (readIrnDetails(database, id).asked) throw error;
  });
  return true;
}

/** An unlisted e-way bill is cancelled or has run out; of an untold e-invoice the portal says nothing any more. */
type Status = 'active' | 'cancelled' | 'unlisted' | 'untold';

async function einvoiceStatus({ database, online }: ErrandContext, id: string): Promise<Status> {
  const { irn = '' } = readIrnDetails(database, id);
  const { success, result } = await inquire(online, 'readEinvoice', { irn });
  if (!success) return 'untold';
  return isOfActive(result) ? 'active' : 'cancelled';
}

async function ewayBillStatus({ database, online }: ErrandContext, id: string): Promise<Status> {
  const { irn } = readIrnDetails(database, id);
  // The search by `irn` goes first. Without one, or where it finds nothing, the bill's own kind
  // and number are tried, and there a hit counts as active.
  const ofIrn = irn ? await inquire(online, 'findEwayBill', { irn }) : null;
  if (ofIrn?.success) return isOfActive(ofIrn.result) ? 'active' : 'cancelled';
  const bill = readFiledBill(database, id);
  const query = { docType: ewayBillKind(bill).docType, docNo: bill.number.toUpperCase() };
  return (await inquire(online, 'findBareEwayBill', query)).success ? 'active' : 'unlisted';
}

function keepCancelled(
  { saveNow }: ErrandContext,
  id: string,
  { call, cancellation: { reason, remark } }: CancelRequest,
  time: string,
): void {
  saveNow((change, now) => {
    // The portal's own time is preferred; `learnCancellation` has none and passes an empty text,
    // so the time of saving stands in.
    const cancelled_at = time || indianTime(now);
    if (call === 'cancelEwayBill') {
      keepIrnDetails(change, id, {
        eway_bill_cancelled_at: cancelled_at,
        eway_bill_cancel_reason: reason,
        eway_bill_cancel_remark: remark,
      });
      return;
    }
    keepIrnDetails(change, id, {
      einvoice_status: 'CNL',
      einvoice_cancelled_at: cancelled_at,
      einvoice_cancel_reason: reason,
      einvoice_cancel_remark: remark,
    });
    // Reached for e-invoices alone, as the branch for e-way bills has returned before.
    keepVersion(change, id, 'C', now);
  });
}
