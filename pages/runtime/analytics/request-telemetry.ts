import { track } from './events';

interface RequestReport {
  service: 'books' | 'control' | 'online';
  method: string;
  url: string;
  status: number;
  ms: number;
  message?: string;
  /** The text code in the answer. */
  code?: string | undefined;
  requestId?: string | undefined;
}

const SLOW_MS = 3_000;

/** Sends an event for a request that failed or took long; all others pass unseen. */
export function reportRequest({ service, method, url, status, ms, ...failure }: RequestReport): void {
  const answered = status >= 200 && status < 400;
  if (answered && ms < SLOW_MS) return;
  const request = {
    service,
    method,
    endpoint: endpointOf(url),
    url: withoutOrigin(url),
    status,
    duration_ms: Math.round(ms),
  };
  if (answered) {
    track('request_slow', request);
    return;
  }
  track('request_failed', {
    ...request,
    kind: requestFailureKind(status, failure.code),
    message: failure.message ?? '',
    error_code: failure.code ?? null,
    request_id: failure.requestId ?? null,
  });
}

/** The address as a kind of request: without its search, and with ":id" for every record's id. */
export function endpointOf(url: string): string {
  const [path = ''] = withoutOrigin(url).split(/[?#]/);
  return path
    .split('/')
    .map(segment => (isIdSegment(segment) ? ':id' : segment))
    .join('/');
}

export function isIdSegment(segment: string): boolean {
  return (
    /^(?=.*\d)[a-z0-9]{15}$/.test(segment) ||
    /^\d+$/.test(segment) ||
    /^[0-9a-f]{8}-[0-9a-f-]{27}$/i.test(segment)
  );
}

function withoutOrigin(url: string): string {
  return url.replace(/^[a-z][a-z0-9+.-]*:\/\/[^/?#]*/i, '');
}

function requestFailureKind(status: number, code: string | undefined): string {
  if (status === 0) return 'network';
  if (code === 'admin_lock_required') return 'admin_lock';
  if (status === 401 || status === 403) return 'auth';
  if (status === 404) return 'not_found';
  if (status === 405) return 'read_only';
  if (status === 409) return 'conflict';
  return status >= 500 ? 'server' : 'refused';
}
