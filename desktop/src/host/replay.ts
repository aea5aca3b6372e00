/*
 * Sends a job that came from another device to the engine over HTTP and packs the answer into a
 * RelayResult. The job is checked before anything is sent, and its time limit and most of its
 * headers are derived from the job itself. The engine's status is handed on as it is; only a
 * refused job, a failed exchange or too large an answer throws.
 */
import {
  headerOf,
  READ_FROM_HEADER,
  RELAY_ENCODING_HEADER,
  RELAY_JOB_HEADER,
  REPEAT_OF_HEADER,
  RUNTIME_SECRET_HEADER,
} from '@zarvo/native-contract/headers';
import { forwardable, type RelayJob, type RelayResult } from '@zarvo/native-contract/relay-job';
import type { RunningEngine } from '@zarvo/native-runtime/native-host';
import { relayHeaders, relayWait } from '@zarvo/native-runtime/relay-request';
import { exchange } from '@zarvo/service/http-client';

const MEGABYTE = 1024 * 1024;
/** The longest answer as it travels, which is compressed where the other device takes it. */
const MAX_ANSWER_BYTES = 8 * MEGABYTE;

/** Puts another device's request to the engine. The failures end a sentence of the relay. */
export async function replay(engine: RunningEngine | null, job: RelayJob): Promise<RelayResult> {
  // Without the job's id the engine would take it for one of this computer's own.
  if (!engine || !forwardable(job.path) || !relayHeaders(job)[RELAY_JOB_HEADER]) {
    throw new Error('Invalid forwarded request');
  }
  const waitMs = relayWait(job);
  const signal = AbortSignal.timeout(waitMs);
  const isRead = job.method === 'GET' || job.method === 'HEAD';
  // The secret comes after the job's headers, so it wins over an entry of the same name. Reads
  // carry no body; for other methods a missing one is sent as empty.
  const { status, headers, bytes } = await exchange(engine.baseUrl + job.path, {
    method: job.method,
    headers: {
      ...relayHeaders(job),
      [RUNTIME_SECRET_HEADER]: engine.secret,
      'Content-Type': job.content_type ?? 'application/json',
    },
    ...(!isRead && { body: Buffer.from(job.body ?? '', 'base64') }),
    signal,
  }).catch(error => {
    // Only a run-out time limit gets the sentence below; other failures, such as a redirect, keep
    // their own.
    if (!signal.aborted) throw error;
    throw new Error(
      `it took longer than ${waitMs / 1000} s; choose a shorter period, or open it on the main device`,
    );
  });
  // Counted before Base64, which adds a third: 8 MB here become about 10.7 MB in the result.
  if (bytes.length > MAX_ANSWER_BYTES) {
    throw new Error(
      `its answer (${Math.ceil(bytes.length / MEGABYTE)} MB) is too large to send to another device; choose a shorter period, or open it on the main device`,
    );
  }
  const { etag } = headers;
  const repeatOf = headerOf(headers, REPEAT_OF_HEADER);
  const readFrom = headerOf(headers, READ_FROM_HEADER);
  // A header may be missing or a list, so optional fields are set only from a single string and
  // otherwise left out.
  return {
    status,
    content_type: headers['content-type'] ?? 'application/json',
    body: bytes.toString('base64'),
    ...(typeof repeatOf === 'string' && { repeat_of: repeatOf }),
    ...(typeof etag === 'string' && { answer_tag: etag }),
    ...(typeof readFrom === 'string' && { read_from: readFrom }),
    ...(headerOf(headers, RELAY_ENCODING_HEADER) === 'gzip' && { content_encoding: 'gzip' }),
  };
}
