import { fromBase64 } from '@zarvo/values/base64';
import { ApiError, apiErrorFrom } from '../books/api-error';
import { newRequestId } from '../books/write-headers';
import { type LiveRequestState, type MainDeviceProbe, mainDeviceProbe } from './main-device-probe';
import { isUncertainRelayError } from './relay-errors';
import { relayHeaders } from './relayed-save';

const GIVE_UP_AFTER_MS = 180_000;
const CHECK_EVERY_MS = 3_000;
const MOST_RESENDS = 4;

type Send<Answer> = (headers: Record<string, string>) => Promise<Answer>;

/**
 * Sends a single request that is no entry, such as one to the e-invoice portal. Through the main device it
 * keeps one id, and waits for an answer that got lost on the way. An answer without a body gives nothing.
 */
export async function sendRelayed<Answer>(
  send: Send<Answer>,
  probe: MainDeviceProbe = mainDeviceProbe,
  clock: () => number = Date.now,
): Promise<Answer | undefined> {
  if (!probe.remote()) return send({});
  const requestId = newRequestId();
  const headers = relayHeaders(requestId, await probe.device());
  const first = await attempt(send, headers);
  if ('answer' in first) return first.answer;

  let resends = 0;
  const deadline = clock() + GIVE_UP_AFTER_MS;
  while (clock() < deadline) {
    await probe.wait(CHECK_EVERY_MS);
    const state = await probe.check(requestId);
    if (state === 'old') throw first.uncertain;
    if (state?.state === 'done') {
      const answer = await relayedAnswer(state);
      probe.changed();
      return answer as Answer | undefined;
    }
    if (state?.state !== 'unknown' || resends === MOST_RESENDS) continue;
    resends += 1;
    const again = await attempt(send, headers);
    if ('answer' in again) return again.answer;
  }
  throw new ApiError(503, 'The main device has not answered yet. Look at the bill before doing this again.');
}

/** Sends the request once and tells whether to wait for its answer. A failure that settles the matter is thrown. */
async function attempt<Answer>(
  send: Send<Answer>,
  headers: Record<string, string>,
): Promise<{ answer: Answer } | { uncertain: unknown }> {
  try {
    return { answer: await send(headers) };
  } catch (error) {
    if (!isUncertainRelayError(error)) throw error;
    return { uncertain: error };
  }
}

async function relayedAnswer({ status = 0, body = '', content_type }: LiveRequestState): Promise<unknown> {
  const bytes = fromBase64(body);
  if (status >= 200 && status <= 299) {
    return bytes.length ? JSON.parse(new TextDecoder().decode(bytes)) : undefined;
  }
  const known = status >= 300 && status <= 599 ? status : 502;
  const headers = { 'Content-Type': content_type || 'application/json' };
  throw await apiErrorFrom(new Response(bytes, { status: known, headers }));
}
