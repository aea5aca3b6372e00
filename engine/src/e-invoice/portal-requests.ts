import type { PortalAnswer, PortalCall } from '@zarvo/native-contract/control/gst-portal';
import { Refusal } from '@zarvo/service/refusal';
import { neverReachedPortal, type Online } from '../outside/online';
import type { ErrandContext } from '../writing/write-route';
import { keepIrnDetails, type PortalRequest, readIrnDetails } from './kept-answers';
import { portalRefusal, tellsNothing } from './portal-refusal';

/** Nobody waits longer for what can be asked again. */
const BRIEF_PATIENCE_MS = 9000;
const SHORTEST_PATIENCE_MS = 2000;

/** Asks what the portal has; once more where the line was cut and there is time left. */
export async function inquire(
  online: Online,
  call: PortalCall,
  query: Record<string, string>,
  patienceMs = BRIEF_PATIENCE_MS,
): Promise<PortalAnswer> {
  const start = performance.now();
  const ask = (patience_ms: number) => online.askPortal(call, { query, patience_ms });
  const answer = await ask(patienceMs).catch((error: unknown) => {
    const left = Math.floor(patienceMs - (performance.now() - start));
    if (left < SHORTEST_PATIENCE_MS || !(error instanceof Refusal) || neverReachedPortal(error)) throw error;
    return ask(left);
  });
  if (tellsNothing(answer)) throw portalRefusal(answer.message);
  return answer;
}

/**
 * For a question before a request: whoever has got no answer sends the request all the same, since the portal then says
 * what it has.
 */
export function orUnknown(error: unknown): null {
  if (!(error instanceof Refusal) || neverReachedPortal(error)) throw error;
  return null;
}

/**
 * Has the portal make or cancel something. The answer may get lost, and this engine may end before it comes, so the
 * books note the request first. The note stands until the caller keeps the answer.
 */
export async function sendNoted(
  { database, online, saveNow }: ErrandContext,
  id: string,
  request: PortalRequest,
): Promise<PortalAnswer> {
  const { asked: before } = readIrnDetails(database, id);
  saveNow((change, now) => {
    const asked_at = now.toISOString();
    const first_asked_at = before?.first_asked_at ?? asked_at;
    keepIrnDetails(change, id, { asked: { ...request, first_asked_at, asked_at } });
  });
  // What never reached the portal leaves all as it was: an earlier request may still have done its work.
  const takeBack = () => saveNow(change => keepIrnDetails(change, id, before ? { asked: before } : {}));
  const answer = await online
    .askPortal(request.call, { document: { ...request.document } })
    .catch((error: unknown) => {
      if (neverReachedPortal(error)) takeBack();
      throw error;
    });
  if (!tellsNothing(answer)) return answer;
  takeBack();
  throw portalRefusal(answer.message);
}

/** The portal has refused the request that was noted, so that it has made nothing of it. */
export function refuseNoted({ saveNow }: ErrandContext, id: string, message: string): never {
  saveNow(change => keepIrnDetails(change, id, {}));
  throw portalRefusal(message);
}
