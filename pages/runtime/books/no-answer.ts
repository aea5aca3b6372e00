import type { ActiveSession } from '../session/active-session';

/** The sentence for when nobody answered at all. The engine of a year that is kept here runs on this very computer. */
export function noAnswerSentence(session: Pick<ActiveSession, 'mode'> | null): string {
  return isKeptHere(session)
    ? "Zarvo doesn't answer. Close it and open it again."
    : 'No internet. Try again.';
}

export function isKeptHere(session: Pick<ActiveSession, 'mode'> | null): boolean {
  return session !== null && session.mode !== 'connected_primary';
}
