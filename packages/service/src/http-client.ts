/** A request that was refused or got no answer (status 0); `reason` is the code that the other side named. */
export class RequestFailure extends Error {
  constructor(
    message: string,
    readonly status: number,
    readonly reason?: string,
  ) {
    super(message);
    this.name = 'RequestFailure';
  }

  /** Without an answer, or with one of these, the same call may go through a moment later. */
  get passing(): boolean {
    return [0, 502, 503, 504].includes(this.status);
  }
}

export interface JsonRequest {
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
  const content = await readContent(answer);
  if (!answer.ok) throw failureOf(answer, content);
  return content;
}

export interface BytesRequest extends Omit<JsonRequest, 'body'> {
  body?: Uint8Array;
}

/** Sends and reads plain bytes; a failure is told in JSON all the same. */
export async function requestBytes(url: string, request: BytesRequest): Promise<Uint8Array> {
  const { headers, body, ...rest } = request;
  const answer = await send(url, {
    ...rest,
    headers: { ...(body && { 'content-type': 'application/octet-stream' }), ...headers },
    ...(body && { body: unshared(body) }),
  });
  if (!answer.ok) throw failureOf(answer, await readContent(answer));
  try {
    return new Uint8Array(await answer.arrayBuffer());
  } catch (error) {
    throw unanswered(error);
  }
}

/** The bytes as they lie; only those in memory shared between threads can't be sent without a copy. */
function unshared(bytes: Uint8Array): Uint8Array<ArrayBuffer> {
  const { buffer, byteOffset, byteLength } = bytes;
  return buffer instanceof ArrayBuffer
    ? new Uint8Array(buffer, byteOffset, byteLength)
    : new Uint8Array(bytes);
}

interface SentRequest extends Omit<JsonRequest, 'body'> {
  body?: string | Uint8Array<ArrayBuffer>;
}

async function send(
  url: string,
  { method = 'GET', headers = {}, body, timeoutMs }: SentRequest,
): Promise<Response> {
  try {
    return await fetch(url, {
      method,
      headers,
      redirect: 'error',
      signal: AbortSignal.timeout(timeoutMs),
      ...(body !== undefined && { body }),
    });
  } catch (error) {
    throw unanswered(error);
  }
}

async function readContent(answer: Response) {
  try {
    return JSON.parse(await answer.text());
  } catch {
    return null;
  }
}

function failureOf(answer: Response, content: unknown): RequestFailure {
  const record = (typeof content === 'object' && content !== null ? content : {}) as Record<string, unknown>;
  const message = [record.message, record.error].find(text => typeof text === 'string' && text !== '');
  return new RequestFailure(
    typeof message === 'string' ? message : `Request failed (${answer.status})`,
    answer.status,
    typeof record.code === 'string' ? record.code : undefined,
  );
}

function unanswered(error: unknown): RequestFailure {
  return new RequestFailure(error instanceof Error ? error.message : String(error), 0);
}
