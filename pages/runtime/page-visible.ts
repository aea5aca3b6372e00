import { useSyncExternalStore } from 'react';

export function isPageVisible(): boolean {
  return document.visibilityState === 'visible';
}

/** Calls back when the page is shown or hidden, before whoever asks the books anew hears of it. */
function watchPageVisible(listener: () => void): () => void {
  document.addEventListener('visibilitychange', listener, { capture: true });
  return () => document.removeEventListener('visibilitychange', listener, { capture: true });
}

/** Keeps something going only while somebody can see the page: it begins anew each time the page is shown. */
export function whilePageVisible(begin: () => () => void): () => void {
  let end: (() => void) | null = null;
  const follow = () => {
    if (isPageVisible() === (end !== null)) return;
    if (end) end();
    end = end ? null : begin();
  };
  const stop = watchPageVisible(follow);
  follow();
  return () => {
    stop();
    end?.();
  };
}

/** Stops the drawing of a hidden page: ten open tabs would keep a processor busy with what nobody sees. */
export function restWhileHidden(): void {
  const { documentElement } = document;
  whilePageVisible(() => {
    documentElement.removeAttribute('data-hidden');
    return () => documentElement.setAttribute('data-hidden', '');
  });
}

/** Whether anybody can see the page. Nobody can while it is behind another tab, or on a phone that is put away. */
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
