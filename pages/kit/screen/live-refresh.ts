/*
 * Refreshes answers when a change is announced, when the window gets the focus, and every 30
 * seconds while the page is visible. A read-only snapshot sets up none of this, and unmounting
 * undoes all three.
 */
import { useEffect } from 'react';
import { onDataChanged } from '~/runtime/books/data-changes';
import { refreshAnswers } from '~/runtime/books/query-cache';
import { whilePageVisible } from '~/runtime/page-visible';
import { isSnapshotReadonly } from '~/runtime/session/runtime-config';

const REFRESH_EVERY_MS = 30_000;

/** Keeps a report current while other tabs and other devices change the books. */
export function useLiveRefresh(): void {
  useEffect(() => {
    if (isSnapshotReadonly()) return;
    // A change may be announced while the page is hidden; nothing is asked for then.
    const refresh = () => {
      if (document.visibilityState === 'visible') refreshAnswers();
    };
    const stopListening = onDataChanged(refresh);
    window.addEventListener('focus', refresh);
    const stopRefreshing = whilePageVisible(() => {
      const timer = setInterval(refresh, REFRESH_EVERY_MS);
      return () => clearInterval(timer);
    });
    return () => {
      stopListening();
      window.removeEventListener('focus', refresh);
      stopRefreshing();
    };
  }, []);
}
