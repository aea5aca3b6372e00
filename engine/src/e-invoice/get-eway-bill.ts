import {
  type DeliveryPlace,
  einvoiceActive,
  einvoiceCancelled,
  ewayBillActive,
  irpDuties,
  transportProblem,
} from '@zarvo/bill-model/irp';
import type { EwbDetails } from '@zarvo/native-contract/books/e-invoice/e-invoice';
import type { PortalAnswer } from '@zarvo/native-contract/control/gst-portal';
import { Refusal, wrongField } from '@zarvo/service/refusal';
import { readCompany } from '../company/particulars';
import { rupees } from '../figures/amounts';
import type { Online } from '../outside/online';
import type { Change } from '../writing/change';
import type { ErrandContext } from '../writing/write-route';
import { refuseUnfitEwayBill } from './document-problems';
import { portalTransport } from './einvoice-document';
import { ewayBillDocument } from './eway-bill-document';
import { type FiledBill, readFiledBill } from './filed-bill';
import { ewayBillDetails, keepIrnDetails } from './kept-answers';
import { type PortalEwayBill, readEinvoice, readEwayBill } from './portal-answers';
import { portalRefusal } from './portal-refusal';

/** Gets the goods of a bill their e-way bill; `delivery` is what its party lacks, and the bill keeps it. */
export async function getEwayBill(
  { database, online }: ErrandContext,
  id: string,
  transport: EwbDetails,
  delivery: Partial<DeliveryPlace> = {},
): Promise<(change: Change) => undefined> {
  const saved = readFiledBill(database, id);
  refuseUnowed(saved);
  if (ewayBillActive(saved.irn)) return () => undefined;
  refuseUnfitTransport(transport, delivery);
  const bill = withDelivery(saved, delivery);

  let ewayBill: PortalEwayBill;
  if (einvoiceActive(bill.irn)) {
    const { irn = '' } = bill.irn ?? {};
    ewayBill = (await knownEwayBill(online, bill)) ?? (await makeEwayBillOf(online, irn, transport));
  } else {
    const document = ewayBillDocument(bill, readCompany(database), transport);
    refuseUnfitEwayBill(document);
    ewayBill = madeBill(await online.askPortal('makeEwayBill', { document }));
  }
  return change => {
    const { pincode, place } = delivery;
    const party = (bill.recipient ?? bill.buyer).id;
    change.update('invoice_party_details', party, { ...(pincode && { pincode }), ...(place && { place }) });
    keepIrnDetails(change, id, ewayBillDetails(bill.irn, ewayBill, portalTransport(transport)));
    return undefined;
  };
}

/** For a bill that has its e-invoice. */
export async function makeEwayBillOf(
  online: Online,
  irn: string,
  transport: EwbDetails,
): Promise<PortalEwayBill> {
  const document = { Irn: irn, ...portalTransport(transport) };
  return madeBill(await online.askPortal('addEwayBill', { document }));
}

export function refuseUnfitTransport(transport: EwbDetails, delivery: Partial<DeliveryPlace> = {}): void {
  const message = transportProblem(transport, delivery);
  if (message) throw wrongField('EwbDtls', message);
}

/** The one that an earlier try got, if its answer was lost. */
async function knownEwayBill(online: Online, { irn }: FiledBill): Promise<PortalEwayBill | null> {
  const answer = await online.askPortal('readEinvoice', { query: { irn: irn?.irn ?? '' } });
  const found = answer.success ? readEinvoice(answer.result) : null;
  const earlier = [
    irn?.eway_bill_number,
    ...(irn?.cancelled_eway_bills ?? []).map(bill => bill.eway_bill_number),
  ];
  return found?.ewayBill && !earlier.includes(found.ewayBill.number) ? found.ewayBill : null;
}

function madeBill({ success, message, result, info }: PortalAnswer): PortalEwayBill {
  if (!success) throw portalRefusal(message);
  const ewayBill = readEwayBill(result, info);
  if (ewayBill) return ewayBill;
  throw new Refusal(502, "The e-way bill portal's answer cannot be read. Try again in a moment.");
}

function refuseUnowed({ invoice_type, net_amount, irn, buyer, lines }: FiledBill): void {
  const owed = { invoice_type, net_amount: rupees(net_amount), irn_details: irn };
  const hasGoods = lines.some(({ units }) => units > 0);
  if (!irpDuties(owed, buyer.gstin, hasGoods).ewayBill) {
    throw new Refusal(400, 'This document needs no e-way bill.');
  }
  if (einvoiceCancelled(irn)) {
    throw new Refusal(400, 'Its e-invoice is cancelled. Enter the sale as a new bill.');
  }
}

function withDelivery(bill: FiledBill, delivery: Partial<DeliveryPlace>): FiledBill {
  const completed = <Party extends FiledBill['buyer']>(party: Party): Party => ({ ...party, ...delivery });
  return bill.recipient
    ? { ...bill, recipient: completed(bill.recipient) }
    : { ...bill, buyer: completed(bill.buyer) };
}
