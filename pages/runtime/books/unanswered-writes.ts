import type { ActiveSession } from '../session/active-session';
import { ApiError } from './api-error';
import { isKeptHere } from './no-answer';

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

/** What to tell of a change that nobody answered. The books may have taken it, also where the line is cut by now. */
export function unansweredWrite(error: ApiError, session: Pick<ActiveSession, 'mode'> | null): ApiError {
  if (error.save !== 'unknown' || (error.status !== 0 && !error.unexplained)) return error;
  const sentence = isKeptHere(session)
    ? "Zarvo doesn't answer. Close it, open it again and look whether this was saved."
    : `Zarvo could not confirm whether this was saved. Try again within ${KEPT_MS / 60_000} minutes, or look for it first.`;
  return new ApiError(error.status, sentence, { unexplained: error.unexplained, mayBeSaved: true });
}
