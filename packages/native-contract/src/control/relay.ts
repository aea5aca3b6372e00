import * as z from 'zod/mini';
import { isAnswerTag } from '../changed-answer';
import { type DatedTables, datedTables, readDatedTables } from '../dated-tables';
import { endpoint, LIST_BYTES, type Method } from '../endpoint';
import type { RelayJob, RelayResult } from '../relay-job';

// How other devices edit through a store's main device: they send their engine requests to the live path, the main
// device asks for them as jobs and posts its engine's answers.

const METHODS: readonly Method[] = ['GET', 'POST', 'PUT', 'PATCH', 'DELETE'];

/** What follows the year is the engine's own address. */
export const liveRequests = METHODS.map(method =>
  endpoint(method, '/api/control/stores/:store/live/:ledger/*path', {
    maxBodyBytes: method === 'GET' ? 0 : LIST_BYTES,
  }).answers<unknown>(),
);

/** What became of a request, by the id that its sender gave it. */
export type LiveRequestState =
  /** Not fetched yet, or fetched and not answered. */
  | { state: 'waiting' | 'working' }
  /** Never received, or lost: it may be sent again under the same id. */
  | { state: 'unknown' }
  | { state: 'done'; status: number; body: string; content_type: string; repeat_of?: string };

export const readLiveRequest = endpoint(
  'GET',
  '/api/control/stores/:store/live-requests/:ledger/:request',
).answers<LiveRequestState>();

/** Answers 204 when no job came for a while. */
export const takeRelayJob = endpoint('GET', '/api/control/stores/:store/relay/:ledger', {
  query: z.object({
    epoch: z.coerce.number().check(z.int()),
    /** The job that the main device received last. */
    got: z._default(z.string(), ''),
  }),
}).answers<RelayJob | null>();

/** Such as "text/html; charset=utf-8". It becomes a header, where hardly any other text may stand. */
const MEDIA_TYPE = /^[\w.+-]+\/[\w.+-]+( *; *[\w-]+=([\w.+-]+|"[ !#-[\]-~]*"))*$/;

const relayResult: z.ZodMiniType<RelayResult> = z
  .object({
    status: z.int().check(z.gte(200), z.lte(599)),
    content_type: z.string(),
    body: z.string(),
    repeat_of: z.exactOptional(z.string()),
    content_encoding: z.exactOptional(z.literal('gzip')),
    answer_tag: z.exactOptional(z.string().check(z.refine(isAnswerTag))),
    read_from: z.exactOptional(z.string().check(z.refine(text => readDatedTables(text) !== null))),
  })
  .check(
    z.refine(({ content_type: type, body }) => (type === '' ? body === '' : MEDIA_TYPE.test(type)), {
      path: ['content_type'],
      error: 'not a media type',
    }),
  );

export const answerRelayJob = endpoint('POST', '/api/control/stores/:store/relay/:ledger/:job', {
  query: z.object({ epoch: z.coerce.number().check(z.int()) }),
  body: relayResult,
  maxBodyBytes: LIST_BYTES,
}).answers();

/** The main device says what has changed in its books, once a second at most. */
export const tellChanges = endpoint('POST', '/api/control/stores/:store/changes/:ledger', {
  query: z.object({ epoch: z.coerce.number().check(z.int()) }),
  body: datedTables,
}).answers();

/** The main device ends: others are told so at once, while its lease runs on. */
export const tellClosing = endpoint('POST', '/api/control/stores/:store/closing', {
  query: z.object({ epoch: z.coerce.number().check(z.int()) }),
}).answers();

/** Each other computer asks for what has changed since the change that it heard of last; 204 when nothing came for a while. */
export const awaitChangesElsewhere = endpoint('GET', '/api/control/stores/:store/changes/:ledger', {
  query: z.object({ since: z.coerce.number() }),
}).answers<DatedTables | null>();
