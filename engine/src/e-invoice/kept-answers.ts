import type { IrnDetails } from '@zarvo/native-contract/books/documents/saved-invoice';
import { type BooksDatabase, value } from '@zarvo/service/database';
import { addDays } from '@zarvo/values/calendar-date';
import type { Change } from '../writing/change';
import type { PortalTransport } from './einvoice-document';
import type { PortalEinvoice, PortalEwayBill } from './portal-answers';

// What the books keep of the portal's answers, in the form in which pages read it.

export function readIrnDetails(database: BooksDatabase, invoice: string): IrnDetails {
  const details = value<string>(database, 'SELECT details FROM irn_details WHERE invoice = ?', invoice);
  return details ? JSON.parse(details) : {};
}

export function keepIrnDetails(change: Change, invoice: string, added: IrnDetails): void {
  const details = { ...readIrnDetails(change.database, invoice), ...added };
  change.put('irn_details', invoice, { details: JSON.stringify(details) });
}

export function einvoiceDetails(einvoice: PortalEinvoice): IrnDetails {
  return {
    irn: einvoice.irn,
    einvoice_status: 'ACT',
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
): IrnDetails {
  const { eway_bill_number, cancelled_eway_bills = [], ...known } = details ?? {};
  const earlier = {
    eway_bill_number: eway_bill_number ?? '',
    cancelled_at: known.eway_bill_cancelled_at ?? '',
    reason: known.eway_bill_cancel_reason ?? '',
    remark: known.eway_bill_cancel_remark ?? '',
  };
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
  return time && `${addDays(time.slice(0, 10), 1)}${time.slice(10)}`;
}
