import { useRouter } from '@tanstack/react-router';
import { useLayoutEffect, useRef } from 'react';
import { DOUBT_ANSWER_MS } from '~/kit/form/doubts';
import { keysAhead } from '~/kit/keyboard/keys-ahead';
import { useSteady } from '~/kit/keyboard/unchanged';
import { tellWhenSlow } from '~/kit/toast/tell-when-slow';

/**
 * The save of an entry, which waits until the lists are there that the entry is checked against: a quick hand presses its
 * key before them. What is typed behind that key waits, too. Nobody waits longer than for what the books doubt, and whoever
 * leaves meanwhile is told that the entry lies in Drafts, unsaved.
 */
export function useSaveOnceRead<Given extends unknown[]>(
  noun: string,
  isReading: boolean,
  save: (...given: Given) => Promise<void>,
  { isLeaving, tellLeft }: { isLeaving: () => boolean; tellLeft: () => void },
): (...given: Given) => Promise<void> {
  const router = useRouter();
  const goOn = useRef<(isHere: boolean) => void>(undefined);
  useLayoutEffect(() => {
    if (!isReading) goOn.current?.(true);
  }, [isReading]);
  useLayoutEffect(() => () => goOn.current?.(false), []);

  return useSteady(async (...given) => {
    if (goOn.current) return;
    if (!isReading) return save(...given);
    const { pathname } = router.latestLocation;
    const behind = keysAhead.holdForSave();
    const isRead = new Promise<boolean>(resolve => {
      goOn.current = resolve;
      setTimeout(() => resolve(true), DOUBT_ANSWER_MS);
    });
    const isHere = await tellWhenSlow(`Looking up what the ${noun} is checked against…`, isRead);
    goOn.current = undefined;
    // The save takes the keys over while they are on their way into their fields.
    behind.release();
    void keysAhead.play();
    const isLeft = !isHere || isLeaving() || router.latestLocation.pathname !== pathname;
    if (isLeft) tellLeft();
    else await save(...given);
  });
}
