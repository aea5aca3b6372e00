import { useRouter } from '@tanstack/react-router';
import { useEffect, useEffectEvent } from 'react';
import { isTypingTarget } from '~/kit/choose/go-to';
import { closeOpenList } from '~/kit/keyboard/open-list';
import { canHandleScreenKey } from '~/kit/keyboard/screen-keys';
import { matchesJob } from '~/runtime/keyboard/key-press';
import type { JobId } from '~/runtime/keyboard/shortcut-table';

/** Hears every key press that comes as far as the window. */
export function useWindowKey(press: (event: KeyboardEvent) => void): void {
  const latest = useEffectEvent(press);
  useEffect(() => {
    const listener = (event: KeyboardEvent) => latest(event);
    window.addEventListener('keydown', listener);
    return () => window.removeEventListener('keydown', listener);
  }, []);
}

/** Runs a job of the frame on every screen. Unlike a screen's own keys it stands in no legend. */
export function useFrameKey(job: JobId, run: () => void): void {
  useWindowKey(event => {
    if (!matchesJob(event, job) || !canHandleScreenKey(event)) return;
    event.preventDefault();
    closeOpenList();
    run();
  });
}

/**
 * Single letters and digits that open something from a page where nothing is typed. The answer of `press`, which
 * gets the key in capitals, tells whether it meant anything.
 */
export function usePageLetters(press: (key: string) => boolean): void {
  const router = useRouter();
  useWindowKey(event => {
    if (event.altKey || event.ctrlKey || event.metaKey || isTypingTarget(event.target)) return;
    if (!/^[a-z0-9]$/i.test(event.key) || !canHandleScreenKey(event)) return;
    // Whoever has just opened another screen types on for it: these letters aren't meant for the page that goes away.
    if (router.state.status !== 'idle') return;
    if (press(event.key.toUpperCase())) event.preventDefault();
  });
}
