import { RUNTIME_SECRET_HEADER } from '@zarvo/native-contract/headers';
import type { RunningEngine } from '@zarvo/native-runtime/native-host';
import type { HttpAnswer, HttpRequest } from '@zarvo/service/http-message';
import type { Caller } from '@zarvo/service/http-server';
import { Refusal } from '@zarvo/service/refusal';
import { pathSegments } from '@zarvo/service/routes';
import { DOCUMENT_POLICY, PAGE_HEADERS } from './online-pages';

/** The engine's address of what a page below `/app/<backup>` asks; refuses what isn't for reading. */
export function bookAddress({ method, url }: HttpRequest, prefix: string): string {
  if (method !== 'GET' && method !== 'HEAD') throw new Refusal(405, 'These books can only be read.');
  // The address is resolved here as the engine will resolve it, so that no detour leads to what steers its process.
  const { pathname, search } = new URL(`http://books${url.slice(prefix.length)}`);
  const [, area, product, room] = pathSegments(pathname);
  const isBooks = area === 'api' && !(product === 'zarvo' && room === 'runtime');
  if (!isBooks && pathname !== '/apis/categories') {
    throw new Refusal(404, 'There is nothing at this address.');
  }
  return pathname + search;
}

/** The headers of an answer that a reader gets, too. */
const PASSED_ON = ['content-type', 'content-disposition'];

export async function readFromEngine(
  { baseUrl, secret }: RunningEngine,
  method: string,
  address: string,
  { hungUp, hold }: Caller,
): Promise<HttpAnswer> {
  const answer = await fetch(baseUrl + address, {
    method,
    headers: { [RUNTIME_SECRET_HEADER]: secret },
    redirect: 'manual',
    signal: hungUp,
  });
  hold(Number(answer.headers.get('content-length')));
  const passed = PASSED_ON.flatMap(name => {
    const value = answer.headers.get(name);
    return value === null ? [] : [[name, value]];
  });
  const isDocument = !answer.headers.get('content-type')?.startsWith('application/json');
  return {
    status: answer.status,
    headers: {
      ...Object.fromEntries(passed),
      ...(isDocument && { 'content-security-policy': DOCUMENT_POLICY }),
      ...PAGE_HEADERS,
    },
    body: new Uint8Array(await answer.arrayBuffer()),
  };
}
