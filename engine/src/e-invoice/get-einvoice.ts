/*
 * Takes one saved document through to its e-invoice and, where transport is given, its e-way bill.
 * Earlier requests are finished first, then the bill is checked, completed and turned into a
 * document, which is either matched with an e-invoice the portal already has or sent to be made.
 * State passes between the steps through the database, so the bill and its answer are read again
 * after each step that may have changed them. Refusals before the e-invoice exists are thrown; one
 * about the e-way bill afterwards is returned as a reply.
 */
import {
  EINVOICE_CANCELLED,
  einvoiceActive,
  einvoiceCancelled,
  ewayBillActive,
  irpDuties,
  placeProblem,
} from '@zarvo/bill-model/irp';
import type { EwbDetails } from '@zarvo/native-contract/books/e-invoice/e-invoice';
import { Refusal, wrongField } from '@zarvo/service/refusal';
import { Reply, refusalAnswer } from '@zarvo/service/routes';
import { readCompany } from '../company/particulars';
import { rupees } from '../figures/amounts';
import type { ErrandContext } from '../writing/write-route';
import { refuseUnfitEinvoice } from './document-problems';
import { type EinvoiceDocument, einvoiceDocument } from './einvoice-document';
import { type FiledBill, readFiledBill } from './filed-bill';
import { getEwayBill, refuseUnfitTransport } from './get-eway-bill';
import { readIrnDetails } from './kept-answers';
import { keepEinvoice } from './kept-documents';
import { anotherEinvoice, makeFiled } from './make-filed';
import { hasGoodsOf, isOfDocument } from './portal-answers';
import { portalRefusal } from './portal-refusal';
import { orUnknown } from './portal-requests';
import { findEinvoice, finishAsked } from './settle-asked';

interface Wanted {
  /** With it, the e-way bill comes in the same step. */
  transport?: EwbDetails | undefined;
  /** That of a buyer who has no account, which the bill keeps. */
  pincode?: string | undefined;
}

/** Gets a document its e-invoice, and its e-way bill where that is wanted, too. */
export async function getEinvoice(
  context: ErrandContext,
  id: string,
  { transport, pincode }: Wanted,
): Promise<Reply | undefined> {
  const { database, saveNow } = context;
  // Has to come before the bill is read, so that the checks below see what it may have saved.
  await finishAsked(context, id);
  const saved = readFiledBill(database, id);
  refuseUnowed(saved);
  // Once an e-invoice is active, a pincode sent along is ignored and the bill stays as it is.
  if (pincode !== undefined && !einvoiceActive(saved.irn)) {
    const problem = placeProblem({ pincode });
    if (problem) throw wrongField('BuyerDtls.Pin', problem);
    saveNow(change => change.update('invoice_party_details', saved.buyer.id, { pincode }));
  }
  // An e-way bill that is still active isn't asked for a second time.
  const wanted = ewayBillActive(saved.irn) ? undefined : transport;
  if (einvoiceActive(saved.irn)) {
    if (wanted) await getEwayBill(context, id, wanted);
    return undefined;
  }
  // Checked before the portal is asked for the e-invoice, so that unfit transport details don't
  // surface only after it was made.
  if (wanted) refuseUnfitTransport(wanted);
  // Read again, as the pincode may just have been saved.
  const bill = readFiledBill(database, id);
  const document = einvoiceDocument(bill, readCompany(database), wanted);
  refuseUnfitEinvoice(document, bill.buyer.account_id !== null);

  const isThere = await takeKnown(context, id, document);
  // An e-invoice that was found isn't made again; an empty problem means there is nothing to
  // report.
  const problem = isThere ? '' : await makeFiled(context, id, { call: 'makeEinvoice', document });
  const made = readIrnDetails(database, id);
  if (einvoiceCancelled(made)) throw new Refusal(400, EINVOICE_CANCELLED);
  // The transport went along in the document, so the e-way bill may be there already. If not, it
  // is asked for on its own below.
  if (!wanted || ewayBillActive(made)) return undefined;
  try {
    // Thrown only to reach the catch below, which turns it into a reply.
    if (problem) throw portalRefusal(problem);
    await getEwayBill(context, id, wanted);
    return undefined;
  } catch (error) {
    // The e-invoice stays, whatever became of its e-way bill.
    if (error instanceof Refusal) return new Reply(refusalAnswer(error));
    throw error;
  }
}

function refuseUnowed({ invoice_type, net_amount, irn, buyer }: FiledBill): void {
  const owed = { invoice_type, net_amount: rupees(net_amount), irn_details: irn };
  // Whether there are goods is passed as false, since only the duty of an e-invoice is read from
  // the answer.
  if (!irpDuties(owed, buyer.gstin, false).eInvoice) {
    throw new Refusal(400, 'Only sales, returns and notes of a party with a GSTIN have an e-invoice.');
  }
  if (einvoiceCancelled(irn)) throw new Refusal(400, EINVOICE_CANCELLED);
}

/** Books that came back from a backup don't know of what was made after it. */
async function takeKnown(context: ErrandContext, id: string, document: EinvoiceDocument): Promise<boolean> {
  const found = await findEinvoice(context.online, document).catch(orUnknown);
  if (!found) return false;
  // Both have to agree before the answer is kept; otherwise this bill would take on the e-invoice
  // of a different one.
  if (!isOfDocument(found, document) || !hasGoodsOf(found, document)) throw anotherEinvoice(document, found);
  context.saveNow(change => keepEinvoice(change, id, found, document));
  return true;
}
