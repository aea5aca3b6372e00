import { request as requestPlain } from 'node:http';
import { request as requestSecure } from 'node:https';

/** A request that was refused or got no answer (status 0); `reason` is the code that the other side named. */
export class RequestFailure extends Error {
  constructor(
    message: string,
    readonly status: number,
    readonly reason?: string,
    /** All that the other side said, where it was JSON. */
    readonly content: unknown = null,
  ) {
    super(message);
    this.name = 'RequestFailure';
  }

  /** Without an answer, or with one of these, the same call may go through a moment later. */
  get passing(): boolean {
    return [0, 502, 503, 504].includes(this.status);
  }
}

interface JsonRequest {
  method?: string;
  headers?: Record<string, string>;
  body?: unknown;
  timeoutMs: number;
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
  return readContent(answer);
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

/**
 * Gives the whole answer's bytes. `fetch` would first compile a reader of its own: a process as short as an
 * installer's takes twice as long with it.
 */
async function send(
  url: string,
  { method = 'GET', headers = {}, body, timeoutMs }: SentRequest,
): Promise<Buffer> {
  const { status, bytes } = await new Promise<{ status: number; bytes: Buffer }>((resolve, reject) => {
    const request = url.startsWith('https:') ? requestSecure : requestPlain;
    const outgoing = request(url, { method, headers, signal: AbortSignal.timeout(timeoutMs) }, answer => {
      const chunks: Buffer[] = [];
      answer.on('data', chunk => chunks.push(chunk));
      answer.on('end', () => resolve({ status: answer.statusCode ?? 0, bytes: Buffer.concat(chunks) }));
      answer.on('error', reject);
    });
    outgoing.on('error', reject);
    outgoing.end(body);
  }).catch(error => {
    throw new RequestFailure(error instanceof Error ? error.message : String(error), 0);
  });
  if (status >= 200 && status < 300) return bytes;
  // Whoever redirects isn't the service, but for example the sign-in page of a public network.
  if (status >= 300 && status < 400) throw new RequestFailure('The request was redirected.', 0);
  throw failureOf(status, readContent(bytes));
}

function readContent(bytes: Buffer) {
  try {
    return JSON.parse(bytes.toString());
  } catch {
    return null;
  }
}

function failureOf(status: number, content: unknown): RequestFailure {
  const record = (typeof content === 'object' && content !== null ? content : {}) as Record<string, unknown>;
  const message = [record.message, record.error].find(text => typeof text === 'string' && text !== '');
  return new RequestFailure(
    typeof message === 'string' ? message : `Request failed (${status})`,
    status,
    typeof record.code === 'string' ? record.code : undefined,
    content,
  );
}
