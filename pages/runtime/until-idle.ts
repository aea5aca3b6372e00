const LATEST_MS = 500;

/** What can wait until the screen and its first question are done. */
export function untilIdle(): Promise<void> {
  return new Promise(resolve => {
    // Safari doesn't tell when it has time.
    if ('requestIdleCallback' in globalThis) requestIdleCallback(() => resolve(), { timeout: LATEST_MS });
    else setTimeout(resolve);
  });
}
