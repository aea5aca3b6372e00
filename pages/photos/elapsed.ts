/*
 * Counts the seconds since a time by a one-second timer and writes them as minutes and seconds.
 */
import { useSyncExternalStore } from 'react';

/** Whole seconds since a time; 0 without one. */
export function useElapsedSeconds(since: number | undefined): number {
  const elapsed = () => (since === undefined ? 0 : Math.max(0, Math.floor((Date.now() - since) / 1_000)));
  // Both subscribers live outside the hook, so a render doesn't restart the timer.
  return useSyncExternalStore(since === undefined ? never : everySecond, elapsed);
}

function everySecond(tell: () => void): () => void {
  const timer = setInterval(tell, 1_000);
  return () => clearInterval(timer);
}

function never(): () => void {
  return () => undefined;
}

/**
 * 65 gives "1:05"; hours stay in the minutes, so 3600 gives "60:00".
 */
export function formatElapsed(seconds: number): string {
  return `${Math.floor(seconds / 60)}:${String(seconds % 60).padStart(2, '0')}`;
}
