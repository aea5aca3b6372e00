import { useRouter } from '@tanstack/react-router';
import { useEffect, useLayoutEffect, useRef } from 'react';
import { listsLoaded } from '../keyboard/list-states';
import { nextTurn } from './print/steps';

/**
 * While a changed choice loads, the screen has the figures of the one before, under the heading of the new one: what
 * leaves the screen, on paper, in a file or as a link, waits for what was chosen.
 */
export function useShownScreen() {
  const router = useRouter({ warn: false });
  const leaving = useRef(new AbortController());
  useEffect(() => {
    if (leaving.current.signal.aborted) leaving.current = new AbortController();
    return () => leaving.current.abort();
  }, []);

  /** Aborted once the screen is left: on another screen's page there would be that one on the paper. */
  const untilLeft = (...others: AbortSignal[]) => AbortSignal.any([leaving.current.signal, ...others]);

  /** The address then holds what was chosen, also what stands typed in a field. */
  const addressShown = async (signal = untilLeft()) => {
    takeTypedChoice();
    do await nextTurn();
    while (router?.state.status === 'pending');
    signal.throwIfAborted();
  };

  /** The lists then show the answer to it. */
  const answerShown = async (signal = untilLeft()) => {
    await addressShown(signal);
    // A list tells that it loads once it was drawn.
    await nextTurn();
    await listsLoaded(signal);
    signal.throwIfAborted();
  };
  return { untilLeft, addressShown, answerShown };
}

/** Does the work as the newest drawing has it, once the screen shows what was chosen; not at all once that is left. */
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

/** A date or an amount counts once its field is left, and whoever prints at once means what he has typed. */
function takeTypedChoice(): void {
  const field = document.activeElement;
  if (!(field instanceof HTMLInputElement)) return;
  field.blur();
  field.focus({ preventScroll: true });
}
