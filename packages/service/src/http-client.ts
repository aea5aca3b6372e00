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
export async function requestJson(url: string, request: JsonRequest): Promise<unknown> {
  const answer = await send(url, request);
  if (answer.status === 204) return null;
  const content = await readContent(answer);
  if (answer.ok) return content;
  const record = (typeof content === 'object' && content !== null ? content : {}) as Record<string, unknown>;
  const message = [record.message, record.error].find(text => typeof text === 'string' && text !== '');
  throw new RequestFailure(
    typeof message === 'string' ? message : `Request failed (${answer.status})`,
    answer.status,
    typeof record.code === 'string' ? record.code : undefined,
  );
}

async function send(url: string, request: JsonRequest): Promise<Response> {
  const hasBody = request.body !== undefined;
  try {
    return await fetch(url, {
      method: request.method ?? 'GET',
      headers: { ...(hasBody && { 'content-type': 'application/json' }), ...request.headers },
      redirect: 'error',
      signal: AbortSignal.timeout(request.timeoutMs),
      ...(hasBody && { body: JSON.stringify(request.body) }),
    });
  } catch (error) {
    throw new RequestFailure(error instanceof Error ? error.message : String(error), 0);
  }
}

async function readContent(answer: Response): Promise<unknown> {
  try {
    return await answer.json();
  } catch {
    return null;
  }
}
