import { promisify } from 'node:util';
import { gzip } from 'node:zlib';
import type { HttpAnswer, HttpRequest } from '@zarvo/service/http-message';

const compress = promisify(gzip);
const WORTH_BYTES = 1024;

/**
 * Makes long answers small enough for the way to another device. Not as a content encoding: the client in between
 * would undo that.
 */
export async function encodeForRelay(request: HttpRequest, answer: HttpAnswer): Promise<HttpAnswer> {
  const isAccepted = request.method === 'GET' && request.headers['x-zarvo-relay-accept'] === 'gzip';
  if (!isAccepted || answer.body.byteLength < WORTH_BYTES) return answer;
  return {
    ...answer,
    headers: { ...answer.headers, 'x-zarvo-relay-encoding': 'gzip' },
    body: await compress(answer.body),
  };
}
