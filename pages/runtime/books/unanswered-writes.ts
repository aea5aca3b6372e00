import type { ApiError } from './api-error';

// Whoever gets no answer saves once more. The books may have taken the first one, and know it by its id.

/**
 * How long a write without an answer is remembered. Later, another change may only look the same, such as a second bag
 * that broke.
 */
const KEPT_MS = 2 * 60_000;
const MOST_KEPT = 50;
/**
 * The longest write that is remembered. Longer ones, such as photos and whole lists, change nothing when they are taken
 * twice.
 */
const LONGEST = 64 * 1024;

const unanswered = new Map<string, { requestId: string; at: number }>();

/** The id under which the very same write went out without an answer. */
export function unansweredRequestId(write: string): string | undefined {
  const sent = unanswered.get(write);
  return sent && performance.now() - sent.at < KEPT_MS ? sent.requestId : undefined;
}

export function noteAnswer(write: string, requestId: string, error?: ApiError): void {
  // This attempt came to nothing, but an earlier one may have reached the books.
  if (error?.save === 'not-saved') return;
  unanswered.delete(write);
  if (error?.save !== 'unknown' || write.length > LONGEST) return;
  unanswered.set(write, { requestId, at: performance.now() });
  const [oldest] = unanswered.keys();
  if (unanswered.size > MOST_KEPT && oldest !== undefined) unanswered.delete(oldest);
}
