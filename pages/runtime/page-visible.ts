import { useSyncExternalStore } from 'react';

function isPageVisible(): boolean {
  return document.visibilityState === 'visible';
}

function watchPageVisible(listener: () => void): () => void {
  document.addEventListener('visibilitychange', listener);
  return () => document.removeEventListener('visibilitychange', listener);
}

/** Whether anybody can see the page: not behind another tab, nor on a phone that is put away. */
export function usePageVisible(): boolean {
  return useSyncExternalStore(watchPageVisible, isPageVisible, () => false);
}

export function untilPageVisible(): Promise<void> {
  return new Promise(resolve => {
    const look = () => {
      if (!isPageVisible()) return;
      stop();
      resolve();
    };
    const stop = watchPageVisible(look);
    look();
  });
}
