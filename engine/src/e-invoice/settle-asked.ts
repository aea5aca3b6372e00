import type { AskedOfPortal } from '@zarvo/native-contract/books/documents/saved-invoice';
import { NO_PORTAL_LOGIN } from '@zarvo/native-contract/control/gst-portal';
import { Refusal } from '@zarvo/service/refusal';
import type { Online } from '../outside/online';
import type { ErrandContext } from '../writing/write-route';
import type { EinvoiceDocument } from './einvoice-document';
import { keepIrnDetails, readIrnDetails } from './kept-answers';
import { keepEinvoice, keepEwayBill, sentTransport } from './kept-documents';
import { findEwayBill, makeFiled, unreadable } from './make-filed';
import { isOfDocument, type PortalEinvoice, readEinvoice } from './portal-answers';
import { hasCode, portalRefusal } from './portal-refusal';
import { inquire, orUnknown } from './portal-requests';
import { learnCancellation } from './send-cancellation';

// What became of a request whose answer never came.

/** So long a slow portal may still be at it. */
const SLOW_MS = 2 * 60_000;
/** So long the portal tells what it has made. */
const TOLD_MS = 48 * 3_600_000;

/**
 * Finishes what an earlier try has begun: where the portal doesn't tell, the same is sent once more, of which it makes
 * only one.
 */
export async function finishAsked(context: ErrandContext, id: string): Promise<void> {
  const { asked } = readIrnDetails(context.database, id);
  if (!asked) return;
  if ('cancellation' in asked) return settleAsked(context, id);
  const isOver = await learnOutcome(context, id).catch(orUnknown);
  if (!isOver) await makeFiled(context, id, asked);
}

/**
 * Learns what the portal has before the bill is changed; refuses where nobody can tell. `forgets` gives up the question
 * where the company can't ask it any more.
 */
export async function settleAsked(context: ErrandContext, id: string, forgets = false): Promise<void> {
  const { database, saveNow, now } = context;
  const { asked } = readIrnDetails(database, id);
  if (!asked) return;
  const isOver = await learnOutcome(context, id).catch((error: unknown) => {
    if (!(error instanceof Refusal)) throw error;
    if (!hasNoLogin(error)) {
      const sentence = `The portal ${DEEDS[asked.call]}, so the bill has to stay as it is. ${error.message}`;
      throw new Refusal(409, sentence, error.code, error.data);
    }
    if (!forgets) {
      const sentence = `The portal ${DEEDS[asked.call]}, and Zarvo can't ask it any more.`;
      throw new Refusal(409, sentence, NO_PORTAL_LOGIN);
    }
    saveNow(change => keepIrnDetails(change, id, {}));
    return true;
  });
  if (isOver) return;
  if (!isForgotten(asked, now)) {
    throw new Refusal(
      409,
      `The portal ${DEEDS[asked.call]}, and may still be at it. Try again in two minutes.`,
    );
  }
  throw new Refusal(
    409,
    `The portal ${DEEDS[asked.call]}, and no longer tells after two days. Ask for it once more (F3): it is made only once, and can then be cancelled.`,
  );
}

const DEEDS: Record<AskedOfPortal['call'], string> = {
  makeEinvoice: "may have made this bill's e-invoice",
  addEwayBill: "may have made this bill's e-way bill",
  makeEwayBill: "may have made this bill's e-way bill",
  cancelEinvoice: "may have cancelled this bill's e-invoice",
  cancelEwayBill: "may have cancelled this bill's e-way bill",
};

/** The service refuses this company, or has no login of it. */
function hasNoLogin({ status, code }: Refusal): boolean {
  return status === 401 || status === 403 || code === NO_PORTAL_LOGIN;
}

/** Asks the portal, and keeps what it has; answers whether the matter is settled. */
async function learnOutcome(context: ErrandContext, id: string): Promise<boolean> {
  const { database, online, now, saveNow } = context;
  const { asked } = readIrnDetails(database, id);
  if (!asked) return true;
  if ('cancellation' in asked) {
    if (await learnCancellation(context, id, asked)) return true;
  } else if (asked.call === 'makeEinvoice') {
    const found = await findEinvoice(online, asked.document);
    if (found) {
      // Another sale may have had its number before: then there is none of this one.
      const isOurs = isOfDocument(found, asked.document);
      saveNow(change =>
        isOurs ? keepEinvoice(change, id, found, asked.document) : keepIrnDetails(change, id, {}),
      );
      return true;
    }
  } else {
    const found = await findEwayBill(online, asked);
    if (found) {
      saveNow(change => keepEwayBill(change, id, found, asked, sentTransport(asked)));
      return true;
    }
  }
  const isNew = now.getTime() - Date.parse(asked.asked_at) < SLOW_MS;
  if (isNew || isForgotten(asked, now)) return false;
  saveNow(change => keepIrnDetails(change, id, {}));
  return true;
}

/** What the portal has under a document's number; null where it says that it has nothing. */
export async function findEinvoice(
  online: Online,
  { DocDtls: { Typ, No, Dt } }: EinvoiceDocument,
): Promise<PortalEinvoice | null> {
  const query = { doctype: Typ, docnum: No, docdate: Dt };
  const { success, message, result } = await inquire(online, 'findEinvoice', query);
  if (hasCode(message, '2154')) return null;
  if (!success) throw portalRefusal(message);
  const found = readEinvoice(result);
  if (found) return found;
  throw unreadable('e-invoice');
}

/**
 * Whether the portal may have forgotten what it has made, also where a clock that was set back leaves it open. What it
 * has cancelled is told by what is still there.
 */
function isForgotten({ call, first_asked_at }: AskedOfPortal, now: Date): boolean {
  const age = now.getTime() - Date.parse(first_asked_at);
  return !call.startsWith('cancel') && (age < 0 || age > TOLD_MS);
}
