import type { ActiveSession } from './active-session';

// The browser waits a quarter of an hour for an answer over a connection that has died, and has no more than six of
// them to one service: then not even the question whether the main device is there gets through.

/**
 * How long a page waits for an answer. The control service has answered long before, whatever the main device does; the
 * rest is for a long report.
 */
const MOST_MS = 180_000;

let underWay = new AbortController();

/** Ends a request to the main device that gets no answer any more. The engine on this computer needs no limit. */
export function answerLimit(session: Pick<ActiveSession, 'mode'> | null, withinMs = MOST_MS) {
  if (session?.mode !== 'connected_primary' || withinMs === Number.POSITIVE_INFINITY) return null;
  return AbortSignal.any([underWay.signal, AbortSignal.timeout(withinMs)]);
}

let awaited = 0;

export async function awaitAnswer<Answer>(answer: Promise<Answer>): Promise<Answer> {
  awaited += 1;
  try {
    return await answer;
  } finally {
    awaited -= 1;
  }
}

/**
 * Whether the page waits for the books or the service. While it does, it minds the line to them, even if it isn't
 * shown.
 */
export function isAnswerAwaited(): boolean {
  return awaited > 0;
}

/**
 * Gives up all requests that wait for an answer: the line to the control service has been dead, and what went out over
 * it is lost.
 */
export function giveUpAnswers(): void {
  underWay.abort();
  underWay = new AbortController();
}
