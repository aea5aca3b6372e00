import type { Authority } from '@zarvo/native-contract/authority';
import type { RuntimeStatus } from '@zarvo/native-contract/runtime';
import { isRecord } from '@zarvo/values/record';
import type { ActiveSession } from './active-session';

/** What one answer of the poll says about the open year. */
interface SessionStatus {
  writeAllowed: boolean;
  replaced: boolean;
  offline: boolean;
  pausedBy: 'move' | null;
}

/** Why there is no status: the request didn't get through, or whoever answered it had none to give. */
type NoStatus = 'line' | 'service';

/** How long answers may fail before the page stops trusting the last one. */
const TRUSTED_FOR_MS = 30_000;

export function isTrusted(sinceAnswerMs: number): boolean {
  return sinceAnswerMs <= TRUSTED_FOR_MS;
}

export async function parseRuntimeStatus(
  mode: ActiveSession['mode'],
  response: Response,
): Promise<SessionStatus | NoStatus> {
  const answer: unknown = response.ok ? await response.json() : null;
  if (!isRecord(answer)) return 'service';
  const status = mode === 'connected_primary' ? statusThroughMainDevice(answer) : statusOfMainDevice(answer);
  return status ?? 'service';
}

/** Other devices edit through the main device, and only while that one holds its lease. */
function statusThroughMainDevice(authority: Partial<Authority>): SessionStatus | null {
  const { status, lease_valid, has_closed = false } = authority;
  if (status === undefined) return null;
  const editing = status === 'active' || status === 'pending';
  const pausedBy = status === 'frozen' ? 'move' : null;
  return {
    writeAllowed: editing && lease_valid === true && !has_closed,
    replaced: false,
    offline: false,
    pausedBy,
  };
}

function statusOfMainDevice(status: Partial<RuntimeStatus>): SessionStatus | null {
  if (!status.ready) return null;
  return {
    writeAllowed: status.write_allowed === true,
    replaced: status.replaced === true,
    offline: status.offline === true,
    pausedBy: null,
  };
}

const FIELDS = ['writeAllowed', 'offline', 'replaced', 'pausedBy'] as const;

/** The session to keep: the same record when the status changes nothing. */
export function sessionAfterStatus(
  session: ActiveSession,
  status: SessionStatus | NoStatus,
  sinceAnswerMs: number,
): ActiveSession {
  const { writeAllowed = true, offline = false, replaced = false, pausedBy = null } = session;
  const before = { writeAllowed, offline, replaced, pausedBy };
  const next: typeof before = typeof status === 'object' ? { ...status } : { ...before };
  if (typeof status === 'string' && !isTrusted(sinceAnswerMs)) {
    next.writeAllowed = false;
    if (session.mode === 'connected_primary') next.pausedBy = status;
  }
  const isSame = FIELDS.every(field => next[field] === before[field]);
  return isSame ? session : { ...session, ...next };
}
