import { type RegisteredRouter, useRouter } from '@tanstack/react-router';
import { useEffectEvent, useLayoutEffect } from 'react';

/**
 * Acts once another page of the history stands there. By then the router has scrolled its lists: to where the user left
 * them, but those of a new page to where a list at the same place stood on the page before.
 */
export function useAfterNavigation(act: () => void): void {
  const router = useRouter({ warn: false });
  const arrive = useEffectEvent(act);
  useLayoutEffect(
    () =>
      // A list that stands alone, as in a test, has no router.
      router?.subscribe('onRendered', ({ fromLocation, toLocation }) => {
        if (fromLocation?.state.__TSR_index !== toLocation.state.__TSR_index) arrive();
      }),
    [router],
  );
}

/** Whether the page that is being drawn is another one of the history than that of before. */
export function isArriving({ state, latestLocation }: RegisteredRouter): boolean {
  return state.resolvedLocation?.state.__TSR_index !== latestLocation.state.__TSR_index;
}
