/*
 * Gets a bill its e-way bill in one of two ways. With an active e-invoice, the transport is added
 * to it by its Irn, or an e-way bill that the portal already has is kept. Without one, the missing
 * parts of the delivery address are saved on the bill and a full document is built, checked and
 * sent. Finishing earlier requests comes first in both, and a bill whose e-way bill is already
 * active is left alone.
 */
import {
  type DeliveryPlace,
  einvoiceActive,
  einvoiceCancelled,
  ewayBillActive,
  irpDuties,
  transportProblem,
} from '@zarvo/bill-model/irp';
import type { EwbDetails } from '@zarvo/native-contract/books/e-invoice/e-invoice';
import { Refusal, wrongField } from '@zarvo/service/refusal';
import { readCompany } from '../company/particulars';
import { rupees } from '../figures/amounts';
import type { ErrandContext } from '../writing/write-route';
import { refuseUnfitEwayBill } from './document-problems';
import { portalTransport } from './einvoice-document';
import { ewayBillDocument } from './eway-bill-document';
import { type FiledBill, readFiledBill } from './filed-bill';
import type { MakingRequest } from './kept-answers';
import { keepEwayBill } from './kept-documents';
import { findEwayBill, makeFiled } from './make-filed';
import { orUnknown } from './portal-requests';
import { finishAsked } from './settle-asked';

/** Gets the goods of a bill their e-way bill; `delivery` is what its party lacks, and the bill keeps it. */
export async function getEwayBill(
  context: ErrandContext,
  id: string,
  transport: EwbDetails,
  delivery: Partial<DeliveryPlace> = {},
): Promise<void> {
  const { database, online, saveNow } = context;
  await finishAsked(context, id);
  const saved = readFiledBill(database, id);
  refuseUnowed(saved);
  if (ewayBillActive(saved.irn)) return;
  // Comes before both ways, so nothing typed is saved and no new e-way bill is asked for with
  // unfit details.
  refuseUnfitTransport(transport, delivery);
  const { irn = '' } = saved.irn ?? {};
  if (einvoiceActive(saved.irn)) {
    const request: MakingRequest = {
      call: 'addEwayBill',
      document: { Irn: irn, ...portalTransport(transport) },
    };
    // Books that came back from a backup don't know of it, nor how its goods travel.
    const known = await findEwayBill(online, request).catch(orUnknown);
    if (known) saveNow(change => keepEwayBill(change, id, known, request, {}));
    else await makeFiled(context, id, request);
    return;
  }
  const { pincode, place } = delivery;
  // Empty values are left out, so that they don't overwrite what the bill already has.
  const added = { ...(pincode && { pincode }), ...(place && { place }) };
  // The goods go to the recipient if there is one, so the address belongs to that party and not to
  // the buyer.
  saveNow(change => change.update('invoice_party_details', (saved.recipient ?? saved.buyer).id, added));
  // Reading again isn't enough: readFiledBill prefers a pincode corrected in the account as long
  // as the portal has none. If 400001 was typed and the account says 400002 for the same place,
  // the read gives 400002, and the overlay puts 400001 back.
  const bill = withDelivery(readFiledBill(database, id), added);
  const document = ewayBillDocument(bill, readCompany(database), transport);
  refuseUnfitEwayBill(document);
  await makeFiled(context, id, { call: 'makeEwayBill', document });
}

/** What was typed for these goods counts more than what the account says. */
function withDelivery(bill: FiledBill, delivery: Partial<DeliveryPlace>): FiledBill {
  const { buyer, recipient } = bill;
  return recipient
    ? { ...bill, recipient: { ...recipient, ...delivery } }
    : { ...bill, buyer: { ...buyer, ...delivery } };
}

export function refuseUnfitTransport(transport: EwbDetails, delivery: Partial<DeliveryPlace> = {}): void {
  // Without delivery, as when an e-invoice is asked for, only the transport is handed over with an
  // empty address.
  const message = transportProblem(transport, delivery);
  if (message) throw wrongField('EwbDtls', message);
}

function refuseUnowed({ invoice_type, net_amount, irn, buyer, lines }: FiledBill): void {
  const owed = { invoice_type, net_amount: rupees(net_amount), irn_details: irn };
  // Charges have 0 units, so a bill of nothing but charges counts as having no goods.
  const hasGoods = lines.some(({ units }) => units > 0);
  if (!irpDuties(owed, buyer.gstin, hasGoods).ewayBill) {
    throw new Refusal(400, 'This document needs no e-way bill.');
  }
  if (einvoiceCancelled(irn)) {
    throw new Refusal(400, 'Its e-invoice is cancelled. Enter the sale as a new bill.');
  }
}
