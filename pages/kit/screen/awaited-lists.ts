import { useEffect, useState } from 'react';
import { useKeysAhead } from '../keyboard/keys-ahead';
import { useAskAgain } from './ask-again';

const ASK_AGAIN_AFTER_MS = 3_000;

/**
 * Keeps what is typed for a screen until the lists are there without which nobody can go on. Where they can't be read,
 * they are asked for again, since the main device may only have been out of reach for a moment. Answers why they can't be
 * read, also while they are asked for again: there is nothing to show in its place.
 */
export function useAwaitedLists(isReady: boolean, error: Error | null) {
  const [last, setLast] = useState(error);
  const shown = error ?? (isReady ? null : last);
  if (shown !== last) setLast(shown);
  const hasFailed = shown !== null;
  useKeysAhead(isReady && !hasFailed);
  const askAgain = useAskAgain();
  useEffect(() => {
    const timer = hasFailed && setInterval(askAgain, ASK_AGAIN_AFTER_MS);
    return () => clearInterval(timer || undefined);
  }, [hasFailed, askAgain]);
  return { loadError: shown, askAgain };
}
