import type { Change } from '../writing/change';
import type { EinvoiceDocument, PortalTransport } from './einvoice-document';
import { type FiledParty, readFiledBill } from './filed-bill';
import {
  einvoiceDetails,
  ewayBillDetails,
  keepIrnDetails,
  type MakingRequest,
  readIrnDetails,
} from './kept-answers';
import type { PortalEinvoice, PortalEwayBill } from './portal-answers';

// What the portal has made of a document is also what the bill says from then on.

/** Its paper and the returns tell what the e-invoice has, whatever is corrected in the party or a product later. */
export function keepEinvoice(
  change: Change,
  id: string,
  einvoice: PortalEinvoice,
  { ItemList, BuyerDtls, ShipDtls, EwbDtls }: EinvoiceDocument,
): void {
  const { lines, buyer, recipient, irn } = readFiledBill(change.database, id);
  for (const [index, { id: line, billed_hsn }] of lines.entries()) {
    const hsn = ItemList[index]?.HsnCd ?? billed_hsn;
    if (hsn !== billed_hsn) change.update('invoice_items', line, { hsn });
  }
  keepPincode(change, buyer, BuyerDtls.Pin);
  if (recipient && ShipDtls) keepPincode(change, recipient, ShipDtls.Pin);
  const { ewayBill } = einvoice;
  keepIrnDetails(change, id, {
    ...einvoiceDetails(einvoice),
    ...(ewayBill && ewayBillDetails(irn, ewayBill, EwbDtls)),
  });
}

export function keepEwayBill(
  change: Change,
  id: string,
  ewayBill: PortalEwayBill,
  { call, document }: MakingRequest,
  transport: Partial<PortalTransport>,
): void {
  if (call === 'makeEwayBill') {
    const { buyer, recipient } = readFiledBill(change.database, id);
    keepPincode(change, recipient ?? buyer, document.toPincode);
  }
  keepIrnDetails(change, id, ewayBillDetails(readIrnDetails(change.database, id), ewayBill, transport));
}

function keepPincode(change: Change, { id, billed_pincode }: FiledParty, sent: number): void {
  const pincode = String(sent);
  if (pincode !== billed_pincode) change.update('invoice_party_details', id, { pincode });
}

/** How the goods travel by what a request has told the portal. */
export function sentTransport({ call, document }: MakingRequest): Partial<PortalTransport> {
  if (call === 'makeEinvoice') return document.EwbDtls ?? {};
  if (call === 'addEwayBill') return document;
  return {
    ...(document.vehicleNo && { VehNo: document.vehicleNo }),
    Distance: document.transDistance,
    ...(document.transporterName && { TransName: document.transporterName }),
    ...(document.transporterId && { TransId: document.transporterId }),
  };
}
