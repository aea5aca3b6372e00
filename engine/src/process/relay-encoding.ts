import { promisify } from 'node:util';
import { gzip } from 'node:zlib';
import { headerOf, RELAY_ACCEPT_HEADER, RELAY_ENCODING_HEADER } from '@zarvo/native-contract/headers';
import type { HttpAnswer, HttpRequest } from '@zarvo/service/http-message';

const compress = promisify(gzip);
const WORTH_BYTES = 1024;

/**
 * Makes long answers small enough for the way to another device. Not as a content encoding: the client in between
 * would undo that.
 */
export async function encodeForRelay(request: HttpRequest, answer: HttpAnswer): Promise<HttpAnswer> {
  const isAccepted = request.method === 'GET' && headerOf(request.headers, RELAY_ACCEPT_HEADER) === 'gzip';
  if (!isAccepted || answer.body.byteLength < WORTH_BYTES) return answer;
  return {
    ...answer,
    headers: { ...answer.headers, [RELAY_ENCODING_HEADER.toLowerCase()]: 'gzip' },
    body: await compress(answer.body),
  };
}
