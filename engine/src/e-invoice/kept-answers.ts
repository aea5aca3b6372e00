/*
 * Keeps one JSON text per invoice in irn_details, read through readIrnDetails and changed through
 * keepIrnDetails. einvoiceDetails and ewayBillDetails turn an answer of the portal into fields of
 * that text and store nothing themselves; their result is meant for keepIrnDetails, which lays it
 * over what is known. A request whose outcome is open stands whole under asked, until the next
 * keepIrnDetails takes it off or puts another in its place.
 */
import type { IrpCancelReason } from '@zarvo/bill-model/irp';
import type { AskedOfPortal, IrnDetails } from '@zarvo/native-contract/books/documents/saved-invoice';
import { type BooksDatabase, value } from '@zarvo/service/database';
import { addDays } from '@zarvo/values/calendar-date';
import type { Change } from '../writing/change';
import type { EinvoiceDocument, PortalTransport } from './einvoice-document';
import type { EwayBillDocument } from './eway-bill-document';
import type { PortalEinvoice, PortalEwayBill } from './portal-answers';

// What the books keep of the portal's answers, in the form in which pages read it.

/** What has the portal make something, whole, so that it can be sent again as it was. */
export type MakingRequest =
  | { call: 'makeEinvoice'; document: EinvoiceDocument }
  | { call: 'addEwayBill'; document: PortalTransport & { Irn: string } }
  | { call: 'makeEwayBill'; document: EwayBillDocument };

export interface Cancellation {
  reason: IrpCancelReason;
  remark: string;
}

export interface CancelRequest {
  call: 'cancelEinvoice' | 'cancelEwayBill';
  document: Record<string, string | number>;
  cancellation: Cancellation;
}

export type PortalRequest = MakingRequest | CancelRequest;

type AnsweredDetails = Omit<IrnDetails, 'asked'>;

/**
 * The request has its own narrower call, so that of AskedOfPortal is left out; the moments of
 * asking, such as first_asked_at, come from there.
 */
type NotedRequest = PortalRequest & Omit<AskedOfPortal, 'call'>;

export interface StoredIrnDetails extends AnsweredDetails {
  asked?: NotedRequest | undefined;
}

export function readIrnDetails(database: BooksDatabase, invoice: string): StoredIrnDetails {
  const details = value<string>(database, 'SELECT details FROM irn_details WHERE invoice = ?', invoice);
  return details ? JSON.parse(details) : {};
}

/** Whatever the portal has answered also ends the note that it was asked. */
export function keepIrnDetails(change: Change, invoice: string, added: StoredIrnDetails): void {
  // The old note goes even when nothing is added, so keepIrnDetails(change, id, {}) just ends the
  // question. A note inside added stays.
  const { asked: _, ...known } = readIrnDetails(change.database, invoice);
  const details = JSON.stringify({ ...known, ...added });
  // With nothing left to keep the row goes. readIrnDetails gives {} for a missing row, so readers
  // see no difference.
  if (details === '{}') change.deleteWhere('irn_details', { invoice });
  else change.put('irn_details', invoice, { details });
}

export function einvoiceDetails(einvoice: PortalEinvoice): AnsweredDetails {
  return {
    irn: einvoice.irn,
    einvoice_status: einvoice.isCancelled ? 'CNL' : 'ACT',
    acknowledgement_number: einvoice.acknowledgementNumber,
    acknowledged_at: einvoice.acknowledgedAt,
    signed_qr_code: einvoice.signedCode,
    einvoice_cancel_by: dayLater(einvoice.acknowledgedAt),
  };
}

/** An e-way bill that was cancelled before moves to the earlier ones. */
export function ewayBillDetails(
  details: IrnDetails | null,
  bill: PortalEwayBill,
  transport: Partial<PortalTransport> = {},
): AnsweredDetails {
  const { eway_bill_number, cancelled_eway_bills = [], ...known } = details ?? {};
  const earlier = {
    eway_bill_number: eway_bill_number ?? '',
    cancelled_at: known.eway_bill_cancelled_at ?? '',
    reason: known.eway_bill_cancel_reason ?? '',
    remark: known.eway_bill_cancel_remark ?? '',
  };
  // The cancel fields are emptied, not left out: keepIrnDetails merges, so the earlier bill's
  // cancel time would otherwise stick to the new one. By now earlier holds a copy of them.
  return {
    eway_bill_number: bill.number,
    eway_bill_details: {
      EwbDt: bill.generatedAt,
      EwbValidTill: bill.validTill,
      EwbVehicleNo: transport.VehNo ?? '',
      PinDistance: bill.distance || transport.Distance || '',
      transporter_name: transport.TransName ?? '',
      transporter_identifier: transport.TransId ?? '',
    },
    eway_bill_cancel_by: dayLater(bill.generatedAt),
    eway_bill_cancelled_at: '',
    eway_bill_cancel_reason: '',
    eway_bill_cancel_remark: '',
    cancelled_eway_bills: eway_bill_number ? [...cancelled_eway_bills, earlier] : cancelled_eway_bills,
  };
}

/** The portal cancels for 24 hours. */
function dayLater(time: string): string {
  // "2025-09-12 10:30:00" becomes "2025-09-13 10:30:00": only the date part moves. An empty time
  // stays empty, as a deadline nobody knows.
  return time && `${addDays(time.slice(0, 10), 1)}${time.slice(10)}`;
}
