import { einvoiceActive, einvoiceCancelled, ewayBillActive, irpDuties } from '@zarvo/bill-model/irp';
import type { EwbDetails } from '@zarvo/native-contract/books/e-invoice/e-invoice';
import { Refusal, wrongField } from '@zarvo/service/refusal';
import { Reply, refusalAnswer } from '@zarvo/service/routes';
import { readCompany } from '../company/particulars';
import { rupees } from '../figures/amounts';
import type { Online } from '../outside/online';
import type { Change } from '../writing/change';
import type { ErrandContext } from '../writing/write-route';
import { refuseUnfitEinvoice } from './document-problems';
import { type EinvoiceDocument, einvoiceDocument } from './einvoice-document';
import { type FiledBill, readFiledBill } from './filed-bill';
import { getEwayBill, makeEwayBillOf, refuseUnfitTransport } from './get-eway-bill';
import { einvoiceDetails, ewayBillDetails, keepIrnDetails } from './kept-answers';
import {
  isOfDocument,
  type PortalEinvoice,
  type PortalEwayBill,
  readDuplicate,
  readEinvoice,
} from './portal-answers';
import { portalNote, portalRefusal } from './portal-refusal';

type Keep = (change: Change) => Reply | undefined;

/** Gets a document its e-invoice, with transport details also its e-way bill; returns how to keep them. */
export async function getEinvoice(context: ErrandContext, id: string, details?: EwbDetails): Promise<Keep> {
  const { database, online } = context;
  const bill = readFiledBill(database, id);
  refuseUnowed(bill);
  const transport = ewayBillActive(bill.irn) ? undefined : details;
  if (einvoiceActive(bill.irn)) {
    return transport ? getEwayBill(context, id, transport) : () => undefined;
  }
  if (transport) refuseUnfitTransport(transport);
  const document = einvoiceDocument(bill, readCompany(database), transport);
  refuseUnfitEinvoice(document);

  const { einvoice, ewayProblem } = await obtain(online, document);
  let ewayBill: PortalEwayBill | Refusal | null = einvoice.ewayBill;
  if (transport && !ewayBill) {
    ewayBill = ewayProblem
      ? portalRefusal(ewayProblem)
      : await makeEwayBillOf(online, einvoice.irn, transport).catch(refusalOnly);
  }
  return change => {
    keepIrnDetails(change, id, einvoiceDetails(einvoice));
    keepCodes(change, bill);
    // The e-invoice stays, whatever became of its e-way bill.
    if (ewayBill instanceof Refusal) return new Reply(refusalAnswer(ewayBill));
    if (ewayBill) keepIrnDetails(change, id, ewayBillDetails(bill.irn, ewayBill, document.EwbDtls));
    return undefined;
  };
}

/** The return has to tell what the portal has of the bill, whatever becomes of its products' codes. */
function keepCodes(change: Change, { lines }: FiledBill): void {
  for (const { id, hsn, billed_hsn } of lines) {
    if (hsn !== billed_hsn) change.update('invoice_items', id, { hsn });
  }
}

function refuseUnowed(bill: FiledBill): void {
  const { invoice_type, net_amount, irn, buyer } = bill;
  const owed = { invoice_type, net_amount: rupees(net_amount), irn_details: irn };
  if (!irpDuties(owed, buyer.gstin, false).eInvoice) {
    throw new Refusal(400, 'Only sales, returns and notes of a party with a GSTIN have an e-invoice.');
  }
  if (einvoiceCancelled(irn)) {
    throw new Refusal(
      400,
      "Its e-invoice is cancelled, and its number can't be used again. Enter the sale as a new bill.",
    );
  }
}

interface Obtained {
  einvoice: PortalEinvoice;
  /** Why it came without its e-way bill. */
  ewayProblem: string;
}

/** The answer to an earlier try may have been lost, so that the portal is asked first what it has. */
async function obtain(online: Online, document: EinvoiceDocument): Promise<Obtained> {
  const { Typ, No, Dt } = document.DocDtls;
  const query = { doctype: Typ, docnum: No, docdate: Dt };
  const known = await online.askPortal('findEinvoice', { query });
  const found = known.success ? readEinvoice(known.result) : null;
  if (found) return { einvoice: sameDocument(found, document), ewayProblem: '' };

  const answer = await online.askPortal('makeEinvoice', { document: { ...document } });
  if (answer.success) {
    const einvoice = readEinvoice(answer.result, answer.info);
    if (einvoice) return { einvoice, ewayProblem: portalNote(answer.info, 'EWBERR') };
    throw new Refusal(502, "The e-invoice portal's answer cannot be read. Try again in a moment.");
  }
  const irn = readDuplicate(answer.result);
  const details = irn ? await online.askPortal('readEinvoice', { query: { irn } }) : null;
  const duplicate = details?.success ? readEinvoice(details.result) : null;
  if (!duplicate) throw portalRefusal(answer.message);
  return { einvoice: sameDocument(duplicate, document), ewayProblem: '' };
}

function sameDocument(einvoice: PortalEinvoice, document: EinvoiceDocument): PortalEinvoice {
  const isSame = isOfDocument(einvoice, document);
  if (isSame && !einvoice.isCancelled) return einvoice;
  const { No } = document.DocDtls;
  const message = isSame
    ? `The portal has cancelled its e-invoice and never takes ${No} again. Enter the sale as a new bill.`
    : `The portal has an e-invoice ${No} with another party, date or total.`;
  throw wrongField('DocDtls.No', message);
}

function refusalOnly(error: unknown): Refusal {
  if (error instanceof Refusal) return error;
  throw error;
}
