/*
 * Works out what the bill's page shows and offers from the saved bill and the portal's answers
 * kept in its `irn_details`. `dutiesOf` says which documents are owed, and `missingPlace` takes
 * such duties to find what must still be asked. `cancelTarget` picks the one document that can be
 * cancelled now, and `irpFacts` takes that choice to show its limit among the facts. Nothing here
 * changes the bill or asks the portal.
 */
import {
  einvoiceActive,
  einvoiceCancelled,
  ewayBillActive,
  ewayBillCancelled,
  formatIrpTime,
  IRP_CANCEL_REASONS,
  type IrpDuties,
  irpDuties,
  PINCODE_PATTERN,
} from '@zarvo/bill-model/irp';
import type {
  AskedOfPortal,
  IrnDetails,
  SavedInvoice,
} from '@zarvo/native-contract/books/documents/saved-invoice';
import { indianTime } from '@zarvo/values/indian-time';
import type { DocumentFact } from '../model';

/** The moment that a time of the portal names: it stands in India, wherever this computer is. */
export function parseIrpTime(text: string | undefined): Date | null {
  // Anything after the seconds is ignored. Text of another form leaves `time` undefined, which
  // makes an invalid date below and so null.
  const [time] = /^\d{4}-\d\d-\d\d[ T]\d\d:\d\d:\d\d/.exec(text ?? '') ?? [];
  // The fixed offset keeps the computer's own zone out of it: 2026-08-15 19:29:00 becomes 13:59:00
  // UTC.
  const date = new Date(`${time?.replace(' ', 'T')}+05:30`);
  return Number.isNaN(date.getTime()) ? null : date;
}

export function ewbDetailsOf(details: IrnDetails['eway_bill_details']) {
  // The same fact can stand under different keys; the first that holds something wins. Other types
  // than text and numbers are passed over, and so are blanks, but a number 0 counts, as it becomes
  // the text 0.
  const first = (...keys: string[]) => {
    const texts = keys
      .map(key => details?.[key])
      .filter(value => ['string', 'number'].includes(typeof value));
    return texts.map(value => String(value).trim()).find(Boolean) ?? '';
  };
  return {
    generated: first('EwbDt', 'ewayBillDate', 'generated_at'),
    validTill: first('EwbValidTill', 'validUpto', 'ewb_valid_till'),
    vehicle: first('EwbVehicleNo', 'vehicle_number'),
    distance: first('PinDistance', 'distance_km'),
    transporter: first('transporter_name'),
    transporterId: first('transporter_identifier'),
  };
}

export function dutiesOf(invoice: SavedInvoice): IrpDuties {
  // One line of goods with a quantity is enough; amounts without a quantity don't travel.
  const hasGoods = invoice.items.some(({ line_type, quantity }) => line_type === 'ITEM' && quantity > 0);
  return irpDuties(invoice, invoice.party_details.gstin, hasGoods);
}

/**
 * Matches `Pin`, `BuyerDtls.Pin` and `toPincode`, but not `ShipDtls.Pin`.
 */
const REFUSED_PINCODE = /^((BuyerDtls\.)?Pin|toPincode)$/;

/**
 * What the panel has to ask of a place, since the bill doesn't say it: for an e-way bill where the goods go, for an
 * e-invoice the pincode of a buyer who has no account. `refused` names the fields that the portal has just refused.
 */
export function missingPlace(
  invoice: SavedInvoice,
  duties: Pick<IrpDuties, 'eInvoice' | 'ewayBill'>,
  refused: readonly string[] = [],
): { pincode: boolean; place: boolean } {
  const { ship_to_party_id, ship_to_party_details, party_details } = invoice;
  // The recipient counts only for an e-way bill on its own; with an e-invoice it is the buyer who
  // is looked at.
  const isElsewhere = !duties.eInvoice && ship_to_party_id && ship_to_party_id !== party_details.id;
  const party = (isElsewhere && ship_to_party_details) || party_details;
  // A pincode of the right form can still be refused, and has to be asked again. Where there is an
  // account, it is corrected there instead.
  const isRefused = !party.account_id && refused.some(field => REFUSED_PINCODE.test(field));
  const pincode = isRefused || !PINCODE_PATTERN.test(party.pincode.trim());
  if (duties.eInvoice) {
    // Once there is an `irn`, the pincode is no longer asked for, even if an e-way bill is still
    // to come.
    return { pincode: pincode && !party.account_id && !invoice.irn_details?.irn, place: false };
  }
  return { pincode: duties.ewayBill && pincode, place: duties.ewayBill && !party.place.trim() };
}

export interface CancelTarget {
  what: 'irn' | 'ewb';
  thing: 'e-invoice' | 'e-way bill';
  number: string;
  /** Until when it can be cancelled; empty where no limit is known. */
  until: string;
}

/** What the portal would cancel now: while goods travel, not their e-invoice. */
export function cancelTarget(details: IrnDetails | null, now = new Date()): CancelTarget | null {
  if (!details) return null;
  const whileOpen = (target: CancelTarget) => {
    const limit = parseIrpTime(target.until);
    // The limit itself is still in time. A limit that is empty or can't be read counts as none.
    return !limit || now <= limit ? target : null;
  };
  const { irn = '', eway_bill_number = '', einvoice_cancel_by = '', eway_bill_cancel_by = '' } = details;
  // Decided before the e-invoice is looked at: if the limit of an active e-way bill has passed,
  // the result is null and not the e-invoice.
  if (ewayBillActive(details)) {
    const number = eway_bill_number.trim();
    return whileOpen({ what: 'ewb', thing: 'e-way bill', number, until: eway_bill_cancel_by });
  }
  if (!einvoiceActive(details)) return null;
  return whileOpen({ what: 'irn', thing: 'e-invoice', number: irn.trim(), until: einvoice_cancel_by });
}

/** What the portal answered, for the bill's details. */
export function irpFacts(details: IrnDetails, target: CancelTarget | null): DocumentFact[] {
  const ewb = ewbDetailsOf(details.eway_bill_details);
  // Kept as a tuple so that it can be spread into the three parameters of `cancelText`, in their
  // order.
  const einvoiceCancel = [
    details.einvoice_cancelled_at,
    details.einvoice_cancel_reason,
    details.einvoice_cancel_remark,
  ] as const;
  const ewayCancel = [
    details.eway_bill_cancelled_at,
    details.eway_bill_cancel_reason,
    details.eway_bill_cancel_remark,
  ] as const;
  const earlier = (details.cancelled_eway_bills ?? []).map(
    bill => `${bill.eway_bill_number} (${cancelText(bill.cancelled_at, bill.reason, bill.remark)})`,
  );
  const lacksCode = einvoiceActive(details) && !details.signed_qr_code;
  // What doesn't apply stays in the list with an empty value, so the order is the same for each
  // bill.
  return [
    { label: 'Asked', value: askedText(details.asked), tone: 'key' },
    { label: 'IRN', value: details.irn ?? '' },
    { label: 'QR code', value: lacksCode ? "Only on the portal's own site" : '' },
    { label: 'Ack no.', value: details.acknowledgement_number ?? '' },
    { label: 'Ack date', value: details.acknowledged_at ?? '' },
    { label: 'E-way bill', value: details.eway_bill_number ?? '', tone: 'key' },
    { label: 'E-way bill generated', value: formatIrpTime(ewb.generated) },
    { label: 'Valid till', value: formatIrpTime(ewb.validTill) },
    { label: 'E-way bill vehicle', value: ewb.vehicle },
    { label: 'Distance (km)', value: ewb.distance },
    { label: 'Transporter', value: ewb.transporter },
    { label: 'Transporter ID', value: ewb.transporterId },
    einvoiceCancelled(details)
      ? { label: 'E-invoice', value: joined('Cancelled', cancelText(...einvoiceCancel)), tone: 'key' }
      : { label: 'E-invoice', value: einvoiceActive(details) ? 'Active' : '' },
    {
      label: 'E-way bill cancelled',
      value: ewayBillCancelled(details) ? cancelText(...ewayCancel) : '',
      tone: 'key',
    },
    { label: 'Earlier e-way bills, cancelled', value: earlier.join('; ') },
    { label: `Cancel ${target?.thing} by`, value: target ? formatIrpTime(target.until) : '' },
  ];
}

/**
 * Typed by the kinds of call, so a new kind doesn't compile until it has its words here.
 */
const ASKED: Record<AskedOfPortal['call'], string> = {
  makeEinvoice: 'For the e-invoice',
  addEwayBill: 'For the e-way bill',
  makeEwayBill: 'For the e-way bill',
  cancelEinvoice: 'To cancel the e-invoice',
  cancelEwayBill: 'To cancel the e-way bill',
};

function askedText(asked: AskedOfPortal | undefined): string {
  if (!asked) return '';
  // `asked_at` is turned into Indian time first; the portal's own times already stand in it.
  return joined(ASKED[asked.call], formatIrpTime(indianTime(asked.asked_at)), 'The portal has not answered');
}

function cancelText(time = '', reason = '', remark = ''): string {
  const labels: Readonly<Record<string, string>> = IRP_CANCEL_REASONS;
  // A reason without a label is shown as it is: `other` becomes Others, while an unknown word
  // stays.
  return joined(formatIrpTime(time), labels[reason] ?? reason, remark);
}

function joined(...texts: string[]): string {
  // Empty parts are dropped before joining, so a missing remark leaves no separator behind.
  return texts.filter(Boolean).join(' · ');
}
