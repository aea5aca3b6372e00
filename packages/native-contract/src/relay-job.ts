/** A request of another device, handed to the main device by the control service. */
export interface RelayJob {
  id: string;
  epoch: number;
  ledger_id: string;
  method: string;
  /** Path and query of the engine's request. */
  path: string;
  /** Base64; absent for none. */
  body?: string;
  content_type?: string;
  accept_encoding?: string;
  /** The tag of the answer that the sender has already. */
  known_answer?: string;
  request_id?: string;
  actor?: RelayActor;
  wait_ms?: number;
}

/** Filled by the control service, never by the sender. */
export interface RelayActor {
  name?: string;
  email?: string;
  device?: string;
  device_id?: string;
  ip?: string;
  /** The sender's unlock of the admin PIN; it is never logged. */
  admin_unlock?: string;
}

/** The engine's answer on its way back. */
export interface RelayResult {
  status: number;
  content_type: string;
  /** Base64. */
  body: string;
  repeat_of?: string;
  content_encoding?: 'gzip';
  answer_tag?: string;
  /** `DatedTables` as the engine wrote them. */
  read_from?: string;
}

const ENGINE = 'http://engine';
const STEERS_ENGINE = /\/api\/zarvo\/(runtime|native|snapshot)/;

/**
 * Whether a request of another device may be replayed on the engine. Its path counts as the engine will see it, with
 * dots resolved and characters decoded; in the query the engine sees texts only.
 */
export function forwardable(path: string): boolean {
  if (isSuspicious(path) || !path.startsWith('/') || !URL.canParse(path, ENGINE)) return false;
  const { origin, pathname } = new URL(path, ENGINE);
  const seen = decoded(pathname);
  if (origin !== ENGINE || seen === null || isSuspicious(seen)) return false;
  return seen.startsWith('/api/') || seen === '/apis/categories';
}

function isSuspicious(path: string): boolean {
  return /\.\.|[\\\r\n]/.test(path) || STEERS_ENGINE.test(path);
}

function decoded(path: string): string | null {
  try {
    return decodeURIComponent(path);
  } catch {
    return null;
  }
}
