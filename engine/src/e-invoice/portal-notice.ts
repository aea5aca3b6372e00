/*
 * Compares what is saved of a bill's portal documents with the transport asked for now, and joins
 * the sentences that apply into one notice. Where neither applies the result is undefined, so a
 * route can hand it on as it is.
 */
import { einvoiceActive, ewayBillActive } from '@zarvo/bill-model/irp';
import type { IrnDetails } from '@zarvo/native-contract/books/documents/saved-invoice';
import type { EwbDetails, PortalNotice } from '@zarvo/native-contract/books/e-invoice/e-invoice';
import { indianTime } from '@zarvo/values/indian-time';
import { vehicleNumber } from './portal-texts';

/** Tells where a bill has got what an earlier try had made, and not all that was asked for now. */
export function portalNotice(details: IrnDetails, now: Date, wanted?: EwbDetails): PortalNotice {
  const sentences = [
    einvoiceActive(details) &&
      !details.signed_qr_code &&
      "The portal has made its e-invoice already. Don't enter the sale again: only its code is missing, which the portal's own site has.",
    wanted && ewayBillActive(details) && otherTransport(details, now, wanted),
  ].filter(Boolean);
  return sentences.length ? { notice: sentences.join(' ') } : undefined;
}

function otherTransport(
  { eway_bill_details = {}, eway_bill_cancel_by = '' }: IrnDetails,
  now: Date,
  { VehNo, TransId }: EwbDetails,
): string {
  const { EwbVehicleNo, transporter_identifier } = eway_bill_details;
  // The typed number is brought into one form first: "ap 16-ab 1234" is compared as "AP16AB1234",
  // so blanks, hyphens and small letters make no difference.
  const isSame =
    EwbVehicleNo === vehicleNumber(VehNo ?? '') && transporter_identifier === (TransId ?? '').trim();
  if (isSame) return '';
  const named = [EwbVehicleNo, transporter_identifier].filter(Boolean).join(', ');
  // Both times are texts and are compared as such, which holds only while they share one format
  // that sorts by time.
  const wayOut = indianTime(now) <= eway_bill_cancel_by ? ' Cancel it (F6) if the goods go otherwise.' : '';
  return `The portal has made its e-way bill already${named && `, for ${named}`}.${wayOut}`;
}
