const HIDDEN_FRAME_MS = 100;
/** Longer than any computer takes for a frame: work that waits for one is never given up. */
const LONGEST_FRAME_MS = 5_000;

/**
 * Waits until a frame was drawn. A page out of sight draws none, and goes on all the same. One in sight waits, however
 * busy the computer is: what the frame brings, such as a list that opens, comes before the next key.
 */
export async function nextFrameDrawn(): Promise<void> {
  const listening = new AbortController();
  await new Promise<void>(resolve => {
    requestAnimationFrame(() => setTimeout(resolve));
    const goOnUnseen = () => {
      setTimeout(resolve, document.visibilityState === 'hidden' ? HIDDEN_FRAME_MS : LONGEST_FRAME_MS);
    };
    document.addEventListener('visibilitychange', goOnUnseen, { signal: listening.signal });
    goOnUnseen();
  });
  listening.abort();
}
