import { useRouter } from '@tanstack/react-router';
import { useEffect, useLayoutEffect, useRef } from 'react';
import { listsLoaded } from '../keyboard/list-states';
import { nextTurn } from './print/steps';

/**
 * Lets what leaves the screen, on paper, in a file or as a link, wait for what was chosen: while a changed choice
 * loads, the screen has the figures of the one before under the heading of the new one.
 */
export function useShownScreen() {
  const router = useRouter({ warn: false });
  const leaving = useRef(new AbortController());
  useEffect(() => {
    if (leaving.current.signal.aborted) leaving.current = new AbortController();
    return () => leaving.current.abort();
  }, []);

  /** Ends the waiting once the screen is left: the next screen would be printed in its place. */
  const untilLeft = (...others: AbortSignal[]) => AbortSignal.any([leaving.current.signal, ...others]);

  /** Waits until the address holds what was chosen, also what stands typed in a field. */
  const addressShown = async (signal = untilLeft()) => {
    takeTypedChoice();
    do await nextTurn();
    while (router?.state.status === 'pending');
    signal.throwIfAborted();
  };

  /** Waits until the lists show the answer to what was chosen. */
  const answerShown = async (signal = untilLeft()) => {
    await addressShown(signal);
    // A list tells that it is loading only once it was drawn.
    await nextTurn();
    await listsLoaded(signal);
    signal.throwIfAborted();
  };
  return { untilLeft, addressShown, answerShown };
}

/** Does the work as it was last drawn, once the screen shows what was chosen; not at all once the screen is left. */
export function useOnceShown(work: () => unknown): () => void {
  const { untilLeft, answerShown } = useShownScreen();
  const newest = useRef(work);
  useLayoutEffect(() => {
    newest.current = work;
  });
  const workOnceShown = async () => {
    const left = untilLeft();
    await answerShown(left).catch(() => undefined);
    if (!left.aborted) await newest.current();
  };
  return () => void workOnceShown();
}

/**
 * Takes up a choice that is still being typed. A date or an amount counts once its field is left, and whoever prints at
 * once means what he has typed.
 */
function takeTypedChoice(): void {
  const field = document.activeElement;
  if (!(field instanceof HTMLInputElement)) return;
  field.blur();
  field.focus({ preventScroll: true });
}
