/*
 * Tells a component whether a media query matches and renders it again on a change; server
 * rendering gets false.
 */
import { useSyncExternalStore } from 'react';

export function useMediaQuery(text: string): boolean {
  return useSyncExternalStore(
    changed => {
      const query = matchMedia(text);
      query.addEventListener('change', changed);
      return () => query.removeEventListener('change', changed);
    },
    () => matchMedia(text).matches,
    () => false,
  );
}
