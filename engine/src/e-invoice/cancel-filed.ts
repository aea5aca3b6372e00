import { einvoiceActive, ewayBillActive, type IrpCancelReason } from '@zarvo/bill-model/irp';
import type { PortalAnswer } from '@zarvo/native-contract/control/gst-portal';
import { Refusal } from '@zarvo/service/refusal';
import { indianTime } from '@zarvo/values/indian-time';
import { keepVersion } from '../documents/kept-versions';
import type { Change } from '../writing/change';
import type { ErrandContext } from '../writing/write-route';
import { keepIrnDetails, readIrnDetails } from './kept-answers';
import { readCancelTime } from './portal-answers';
import { isCancelledAlready, portalRefusal } from './portal-refusal';

interface Cancellation {
  reason: IrpCancelReason;
  remark: string;
}

/** The two portals number the same reasons differently. */
const EINVOICE_REASONS = { duplicate: '1', data_entry_mistake: '2', order_cancelled: '3', other: '4' };
const EWAY_REASONS = { duplicate: 1, order_cancelled: 2, data_entry_mistake: 3, other: 4 };

/** The document itself stays in the books until somebody deletes it. */
export async function cancelAtPortal(
  { database, online, now }: ErrandContext,
  id: string,
  { reason, remark }: Cancellation,
): Promise<(change: Change) => undefined> {
  const known = readIrnDetails(database, id);
  if (ewayBillActive(known)) throw new Refusal(400, 'Cancel its e-way bill first.');
  if (!einvoiceActive(known)) throw new Refusal(400, 'This document has no e-invoice to cancel.');
  const document = { Irn: known.irn, CnlRsn: EINVOICE_REASONS[reason], CnlRem: remark };
  const time = cancelledAt(await online.askPortal('cancelEinvoice', { document }), now);
  return change => {
    keepIrnDetails(change, id, {
      einvoice_status: 'CNL',
      einvoice_cancelled_at: time,
      einvoice_cancel_reason: reason,
      einvoice_cancel_remark: remark,
    });
    keepVersion(change, id, 'C', now);
    return undefined;
  };
}

export async function cancelEwayBillAtPortal(
  { database, online, now }: ErrandContext,
  id: string,
  { reason, remark }: Cancellation,
): Promise<(change: Change) => undefined> {
  const known = readIrnDetails(database, id);
  if (!ewayBillActive(known)) throw new Refusal(400, 'This document has no e-way bill to cancel.');
  const document = {
    ewbNo: Number(known.eway_bill_number),
    cancelRsnCode: EWAY_REASONS[reason],
    cancelRmrk: remark,
  };
  const time = cancelledAt(await online.askPortal('cancelEwayBill', { document }), now);
  return change => {
    keepIrnDetails(change, id, {
      eway_bill_cancelled_at: time,
      eway_bill_cancel_reason: reason,
      eway_bill_cancel_remark: remark,
    });
    return undefined;
  };
}

function cancelledAt(answer: PortalAnswer, now: Date): string {
  if (!answer.success && !isCancelledAlready(answer)) throw portalRefusal(answer.message);
  return readCancelTime(answer.result) || indianTime(now);
}
