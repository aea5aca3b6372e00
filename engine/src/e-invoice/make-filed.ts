import { formatIrpTime } from '@zarvo/bill-model/irp';
import { PORTAL_PATIENCE_MS, type PortalAnswer } from '@zarvo/native-contract/control/gst-portal';
import { Refusal, wrongField } from '@zarvo/service/refusal';
import { indianTime } from '@zarvo/values/indian-time';
import type { Online } from '../outside/online';
import type { ErrandContext } from '../writing/write-route';
import type { EinvoiceDocument } from './einvoice-document';
import { keepIrnDetails, type MakingRequest, readIrnDetails } from './kept-answers';
import { keepEinvoice, keepEwayBill, sentTransport } from './kept-documents';
import {
  hasGoodsOf,
  isOfActive,
  isOfDocument,
  type PortalEinvoice,
  type PortalEwayBill,
  readDuplicate,
  readEinvoice,
  readEwayBill,
} from './portal-answers';
import { hasCode, portalNote } from './portal-refusal';
import { inquire, orUnknown, refuseNoted, sendNoted } from './portal-requests';

type EwayBillRequest = Exclude<MakingRequest, { call: 'makeEinvoice' }>;

const DAY_MS = 86_400_000;
const UNTOLD =
  "The portal has made it already, and doesn't tell its IRN. Don't enter the sale again: the portal's own site has it.";

/** Has the portal make something, and keeps it; returns why an e-invoice came without its e-way bill. */
export async function makeFiled(context: ErrandContext, id: string, request: MakingRequest): Promise<string> {
  const { asked } = readIrnDetails(context.database, id);
  const askedBefore = asked?.call === request.call ? asked.first_asked_at : '';
  const answer = await sendNoted(context, id, request);
  if (request.call === 'makeEinvoice') {
    return takeEinvoice(context, id, request.document, answer, askedBefore);
  }
  await takeEwayBill(context, id, request, answer, askedBefore !== '');
  return '';
}

async function takeEinvoice(
  context: ErrandContext,
  id: string,
  document: EinvoiceDocument,
  { success, message, result, info }: PortalAnswer,
  askedBefore: string,
): Promise<string> {
  const { online, saveNow } = context;
  const made = success ? readEinvoice(result, info) : null;
  if (made) {
    saveNow(change => keepEinvoice(change, id, made, document));
    return portalNote(info, 'EWBERR');
  }
  if (success) throw unreadable('e-invoice');

  const duplicate = readDuplicate(result) ?? readDuplicate(info);
  if (!duplicate && askedBefore && hasCode(message, '2150')) throw wrongField('DocDtls.No', UNTOLD);
  if (!duplicate) return refuseNoted(context, id, message);
  const details = await inquire(online, 'readEinvoice', { irn: duplicate.irn }, PORTAL_PATIENCE_MS);
  const known = details.success ? readEinvoice(details.result) : null;
  // After two days the portal tells no more than the IRN; but the bill is still as the earlier try has sent it.
  const isOurs = known
    ? isOfDocument(known, document) && (askedBefore !== '' || hasGoodsOf(known, document))
    : isSince(duplicate, askedBefore);
  if (!isOurs) {
    saveNow(change => keepIrnDetails(change, id, {}));
    throw anotherEinvoice(document, duplicate);
  }
  const ewayBill = known ? known.ewayBill : await findSentEwayBill(online, document, duplicate);
  saveNow(change => keepEinvoice(change, id, { ...(known ?? duplicate), ewayBill }, document));
  return '';
}

/** The one that came with an e-invoice of which the portal tells no more than the IRN. */
async function findSentEwayBill(
  online: Online,
  { EwbDtls }: EinvoiceDocument,
  { irn }: PortalEinvoice,
): Promise<PortalEwayBill | null> {
  if (!EwbDtls) return null;
  const request = { call: 'addEwayBill', document: { Irn: irn, ...EwbDtls } } as const;
  return findEwayBill(online, request, PORTAL_PATIENCE_MS);
}

/** Whether an e-invoice may be that of a request from this moment, by a clock that may be a day wrong. */
function isSince({ acknowledgedAt }: PortalEinvoice, askedAt: string): boolean {
  return askedAt !== '' && acknowledgedAt >= indianTime(Date.parse(askedAt) - DAY_MS);
}

async function takeEwayBill(
  context: ErrandContext,
  id: string,
  request: EwayBillRequest,
  { success, message, result, info }: PortalAnswer,
  isRepeat: boolean,
): Promise<void> {
  const { online, saveNow } = context;
  const made = success ? readEwayBill(result, info) : null;
  if (success && !made) throw unreadable('e-way bill');
  const isThere = !success && hasCode(message, '604');
  if (!made && !isThere) refuseNoted(context, id, message);

  // The portal tells to which e-invoice an e-way bill belongs; to which bill without one, only this request can tell.
  const isOurs = made !== null || isRepeat || request.call === 'addEwayBill';
  const find = () => findEwayBill(online, request, PORTAL_PATIENCE_MS);
  const ewayBill = made ?? (await (isOurs ? find() : find().catch(orUnknown)));
  if (ewayBill && isOurs) {
    const transport = made || isRepeat ? sentTransport(request) : {};
    saveNow(change => keepEwayBill(change, id, ewayBill, request, transport));
    return;
  }
  saveNow(change => keepIrnDetails(change, id, {}));
  const name = ewayBill ? `the e-way bill ${ewayBill.number}` : 'an e-way bill';
  const sentence = `The portal has ${name} for this number already. Don't enter the sale again: the portal's own site prints and cancels it.`;
  throw wrongField('docNo', sentence);
}

/** The active e-way bill that the portal has for what such a request names. */
export async function findEwayBill(
  online: Online,
  { call, document }: EwayBillRequest,
  patienceMs?: number,
): Promise<PortalEwayBill | null> {
  const { success, result } =
    call === 'addEwayBill'
      ? await inquire(online, 'findEwayBill', { irn: document.Irn }, patienceMs)
      : await inquire(
          online,
          'findBareEwayBill',
          { docType: document.docType, docNo: document.docNo },
          patienceMs,
        );
  return success && isOfActive(result) ? readEwayBill(result) : null;
}

/** Names an e-invoice that may be of another program's sale: nobody takes or cancels it from here. */
export function anotherEinvoice(
  { DocDtls: { No } }: EinvoiceDocument,
  { irn, acknowledgedAt }: PortalEinvoice,
): Refusal {
  const made = acknowledgedAt && ` of ${formatIrpTime(acknowledgedAt)}`;
  const sentence = `The portal has an e-invoice ${No}${made} that isn't this bill's: IRN ${irn}. Only the portal's own site cancels it. This sale needs a new number: enter it as a new bill, and delete this one.`;
  return wrongField('DocDtls.No', sentence);
}

export function unreadable(what: string): Refusal {
  return new Refusal(502, `The ${what} portal's answer cannot be read. Try again in a moment.`);
}
