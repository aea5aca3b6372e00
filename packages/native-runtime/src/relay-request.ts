import { isAnswerTag } from '@zarvo/native-contract/changed-answer';
import {
  ACTOR_HEADER,
  RELAY_ACCEPT_HEADER,
  RELAY_JOB_HEADER,
  REQUEST_ID_HEADER,
} from '@zarvo/native-contract/headers';
import { isIdentifier, isRequestId } from '@zarvo/native-contract/identifier';
import type { RelayJob } from '@zarvo/native-contract/relay-job';

// How a host puts another device's request to its engine.

const RELAY_WAIT_MS = 20_000;
const MAX_RELAY_WAIT_MS = 300_000;

/** How long the engine may take. */
export function relayWait({ wait_ms: ms }: RelayJob): number {
  const isGiven = typeof ms === 'number' && Number.isFinite(ms) && ms > 0;
  return isGiven ? Math.min(ms, MAX_RELAY_WAIT_MS) : RELAY_WAIT_MS;
}

/** They tell the engine whose request it is; no other header of the sender reaches it. */
export function relayHeaders(job: RelayJob): Record<string, string> {
  const { id, method, actor, accept_encoding, request_id = '', known_answer = '' } = job;
  return {
    ...(method === 'GET' && accept_encoding === 'gzip' && { [RELAY_ACCEPT_HEADER]: 'gzip' }),
    ...(method === 'GET' && isAnswerTag(known_answer) && { 'If-None-Match': known_answer }),
    ...(isIdentifier(id) && { [RELAY_JOB_HEADER]: id }),
    ...(isRequestId(request_id) && { [REQUEST_ID_HEADER]: request_id }),
    ...(typeof actor === 'object' &&
      actor !== null && { [ACTOR_HEADER]: Buffer.from(JSON.stringify(actor)).toString('base64') }),
  };
}
