/*
 * Sends JSON requests to the control service and turns a failed fetch or a non-OK answer into a
 * `ControlServiceError`. `callControl` builds the address from an endpoint's description and hands
 * over to `controlRequest`, which fetches, reports the outcome with its duration and returns the
 * parsed body. `readFailure` reduces the differing shapes of an error body to one message, code
 * and field map.
 */
import type { Endpoint } from '@zarvo/native-contract/endpoint';
import { fillPath, withQuery } from '@zarvo/native-contract/request-address';
import { reportRequest } from '../analytics/request-telemetry';
import type { AnyCall, CallArgument, EndpointCall } from '../endpoint-call';

export class ControlServiceError extends Error {
  override readonly name = 'ControlServiceError';

  constructor(
    /** The answer's status; 0 when the service could not be reached or its address isn't known. */
    readonly status: number,
    message: string,
    /** What is wrong with single fields, under their names in the request. */
    readonly fields: Readonly<Record<string, string>> = {},
    /** Names the reason for programs, where the service gives one. */
    readonly code = '',
  ) {
    super(message);
  }
}

interface ControlRequest {
  method?: string;
  token?: string;
  headers?: Record<string, string>;
  body?: unknown;
  signal?: AbortSignal;
}

const READ_TIMEOUT_MS = 20_000;

/** `origin` is the control service's own; every call names it, since a page may learn it late. */
async function controlRequest<Answer>(
  origin: string,
  path: string,
  request: ControlRequest = {},
): Promise<Answer> {
  // Without this check the path alone would go to `fetch` and be resolved against the page's own
  // origin.
  if (!origin) throw new ControlServiceError(0, 'The Zarvo account service address is not known yet.');
  const { method = 'GET', token, headers, body, signal } = request;
  const url = origin.replace(/\/$/, '') + path;
  const sentAt = performance.now();
  // The time runs until the report is made, so for a failed answer it includes reading the error
  // body, and for a good one it doesn't.
  const report = (outcome: { status: number; message?: string; code?: string | undefined }) =>
    reportRequest({ service: 'control', method, url: path, ms: performance.now() - sentAt, ...outcome });

  let response: Response;
  try {
    // The caller's headers are spread last and so win over the two set here. Without a caller's
    // signal only a GET has a time limit, since a write that is given up may still have been
    // carried out.
    response = await fetch(url, {
      method,
      headers: {
        'Content-Type': 'application/json',
        ...(token && { Authorization: `Bearer ${token}` }),
        ...headers,
      },
      body: body === undefined ? null : JSON.stringify(body),
      signal: signal ?? (method === 'GET' ? AbortSignal.timeout(READ_TIMEOUT_MS) : null),
    });
  } catch {
    // An abort by the caller or by the time limit lands here too, with status 0.
    const message = 'Unable to reach the Zarvo account service.';
    report({ status: 0, message });
    throw new ControlServiceError(0, message);
  }

  if (!response.ok) {
    const { fields, ...failure } = await readFailure(response);
    report({ status: response.status, ...failure });
    throw new ControlServiceError(response.status, failure.message, fields, failure.code);
  }
  report({ status: response.status });
  // A 204 has no body, and parsing it would reject.
  return response.status === 204 ? (undefined as Answer) : await response.json();
}

interface FailureBody {
  message?: string;
  code?: unknown;
  error?: { message?: string; code?: unknown };
  data?: Record<string, { message?: string }>;
}

interface Failure {
  message: string;
  code: string | undefined;
  fields: Record<string, string>;
}

async function readFailure(response: Response): Promise<Failure> {
  // An empty body or one that isn't JSON becomes null, which leads to a message such as "Request
  // failed (502)."
  const body: FailureBody | null = await response.json().catch(() => null);
  // `{ email: { message: 'Taken' } }` becomes `[['email', 'Taken']]`; "Taken" is also the overall
  // message when the body has none of its own.
  const fields = Object.entries(body?.data ?? {}).map(([name, { message = '' }]) => [name, message]);
  const code = body?.error?.code ?? body?.code;
  return {
    message:
      body?.error?.message || body?.message || fields[0]?.[1] || `Request failed (${response.status}).`,
    code: typeof code === 'string' ? code : undefined,
    fields: Object.fromEntries(fields),
  };
}

type Manner = Pick<ControlRequest, 'token' | 'headers' | 'signal'>;

/** Calls an endpoint of the control service: `callControl(origin, readWallet, { token, parameters: { store } })`. */
export function callControl<Path extends string, Answer, Query, Body>(
  origin: string,
  endpoint: Endpoint<Path, unknown, unknown, Answer, Query, Body>,
  ...call: CallArgument<EndpointCall<Path, Query, Body> & Manner>
): Promise<Answer>;
export function callControl(
  origin: string,
  { method, path }: Endpoint,
  { parameters, query, ...request }: AnyCall & Manner = {},
): Promise<unknown> {
  return controlRequest(origin, withQuery(fillPath(path, parameters), query), { method, ...request });
}
