import { type IncomingHttpHeaders, Agent as PlainAgent, request as requestPlain } from 'node:http';
import { request as requestSecure, Agent as SecureAgent } from 'node:https';
import { messageOf } from '@zarvo/values/message-of';
import { readJson } from '@zarvo/values/read-json';
import { isRecord } from '@zarvo/values/record';
import { RequestFailure } from './request-failure';
import { trustSystem } from './system-trust';

/** Longer than a main device's pauses between two questions; Node's own would open a new connection for each. */
const KEPT_OPEN = { keepAlive: true, scheduling: 'lifo', timeout: 20_000 } as const;
const PLAIN = { request: requestPlain, agent: new PlainAgent(KEPT_OPEN) };
const SECURE = { request: requestSecure, agent: new SecureAgent(KEPT_OPEN) };

interface JsonRequest {
  method?: string;
  headers?: Record<string, string>;
  body?: unknown;
  timeoutMs: number;
  /** How long nothing may come or go, where a large answer may take its time. */
  quietMs?: number;
  /** Ends it earlier. */
  signal?: AbortSignal;
}

/** Sends and reads JSON; 204 gives null. Redirects are never followed, since they would carry the headers along. */
export async function requestJson<Answer>(url: string, request: JsonRequest): Promise<Answer> {
  const { body, headers, ...rest } = request;
  const hasBody = body !== undefined;
  const answer = await send(url, {
    ...rest,
    headers: { ...(hasBody && { 'content-type': 'application/json' }), ...headers },
    ...(hasBody && { body: JSON.stringify(body) }),
  });
  return readJson(answer.toString()) as Answer;
}

interface BytesRequest extends Omit<JsonRequest, 'body'> {
  body?: Uint8Array;
}

/** Sends and reads plain bytes; a failure is told in JSON all the same. */
export async function requestBytes(url: string, request: BytesRequest): Promise<Uint8Array> {
  const { headers, body, ...rest } = request;
  return send(url, {
    ...rest,
    headers: { ...(body && { 'content-type': 'application/octet-stream' }), ...headers },
    ...(body && { body }),
  });
}

interface SentRequest extends Omit<JsonRequest, 'body'> {
  body?: string | Uint8Array;
}

async function send(url: string, { timeoutMs, signal, ...request }: SentRequest): Promise<Buffer> {
  const late = AbortSignal.timeout(timeoutMs);
  const { status, bytes } = await exchange(url, {
    ...request,
    signal: signal ? AbortSignal.any([signal, late]) : late,
  });
  if (status < 300) return bytes;
  throw failureOf(status, readJson(bytes.toString()));
}

interface PlainRequest {
  method?: string;
  headers?: Record<string, string>;
  body?: string | Uint8Array;
  quietMs?: number;
  signal: AbortSignal;
}

interface PlainAnswer {
  status: number;
  headers: IncomingHttpHeaders;
  bytes: Buffer;
}

/**
 * Gives the whole answer, refusals too; only without one it fails. `fetch` would first compile a reader of its own: a
 * process as short as an installer's takes twice as long with it.
 */
export async function exchange(
  url: string,
  { method = 'GET', headers = {}, body, quietMs, signal }: PlainRequest,
): Promise<PlainAnswer> {
  let isSent = false;
  const answer = await new Promise<PlainAnswer>((resolve, reject) => {
    const isSecure = url.startsWith('https:');
    if (isSecure) trustSystem();
    const { request, agent } = isSecure ? SECURE : PLAIN;
    const outgoing = request(url, { method, headers, signal, agent }, incoming => {
      const chunks: Buffer[] = [];
      incoming.on('data', chunk => chunks.push(chunk));
      incoming.on('end', () =>
        resolve({
          status: incoming.statusCode ?? 0,
          headers: incoming.headers,
          bytes: Buffer.concat(chunks),
        }),
      );
      incoming.on('error', reject);
    });
    outgoing.on('error', reject);
    outgoing.on('socket', socket => {
      // The open connection of an earlier request connects no more.
      isSent = !socket.connecting;
      if (isSent) return;
      socket.once(isSecure ? 'secureConnect' : 'connect', () => {
        isSent = true;
      });
    });
    if (quietMs) outgoing.setTimeout(quietMs, () => outgoing.destroy(new Error('The line has gone quiet.')));
    outgoing.end(body);
  }).catch(error => {
    throw new RequestFailure(messageOf(error), 0, undefined, null, isSent);
  });
  // Whoever redirects isn't the service, but for example the sign-in page of a public network.
  const isRedirected = answer.status >= 300 && answer.status < 400 && answer.status !== 304;
  if (isRedirected) throw new RequestFailure('The request was redirected.', 0);
  return answer;
}

function failureOf(status: number, content: unknown): RequestFailure {
  const record = isRecord(content) ? content : {};
  const message = [record.message, record.error].find(text => typeof text === 'string' && text !== '');
  return new RequestFailure(
    typeof message === 'string' ? message : `Request failed (${status})`,
    status,
    typeof record.code === 'string' ? record.code : undefined,
    content,
  );
}
