import type { Authority } from '@zarvo/native-contract/authority';
import type { RuntimeStatus } from '@zarvo/native-contract/runtime';
import { isRecord } from '@zarvo/values/record';
import type { ActiveSession } from './active-session';

/** What one answer of the poll says about the open year. */
interface SessionStatus {
  writeAllowed: boolean;
  replaced: boolean;
  offline: boolean;
}

/** So long may answers fail before the page stops trusting the last one. */
const TRUSTED_FOR_MS = 30_000;

export function isTrusted(sinceAnswerMs: number): boolean {
  return sinceAnswerMs <= TRUSTED_FOR_MS;
}

export async function parseRuntimeStatus(
  mode: ActiveSession['mode'],
  response: Response,
): Promise<SessionStatus | null> {
  if (!response.ok) return null;
  const answer: unknown = await response.json();
  if (!isRecord(answer)) return null;
  return mode === 'connected_primary' ? statusThroughMainDevice(answer) : statusOfMainDevice(answer);
}

/** Other devices edit through the main device, and only while that one holds its lease. */
function statusThroughMainDevice({ status, lease_valid }: Partial<Authority>): SessionStatus | null {
  if (status === undefined) return null;
  const editing = status === 'active' || status === 'pending';
  return { writeAllowed: editing && lease_valid === true, replaced: false, offline: false };
}

function statusOfMainDevice(status: Partial<RuntimeStatus>): SessionStatus | null {
  if (!status.ready) return null;
  return {
    writeAllowed: status.write_allowed === true,
    replaced: status.replaced === true,
    offline: status.offline === true,
  };
}

/** The session to keep: the same record when the status changes nothing. */
export function sessionAfterStatus(
  session: ActiveSession,
  status: SessionStatus | null,
  sinceAnswerMs: number,
): ActiveSession {
  const { writeAllowed = true, offline = false, replaced = false } = session;
  const next = status ?? { writeAllowed: writeAllowed && isTrusted(sinceAnswerMs), offline, replaced };
  const same = next.writeAllowed === writeAllowed && next.offline === offline && next.replaced === replaced;
  return same ? session : { ...session, ...next };
}
