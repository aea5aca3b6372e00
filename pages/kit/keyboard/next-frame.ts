const HIDDEN_FRAME_MS = 100;

/**
 * A page out of sight draws no frames, and goes on all the same. One in sight waits for its frame, however busy the
 * computer is: what the frame brings, such as a list that opens, comes before the next key.
 */
export async function nextFrameDrawn(): Promise<void> {
  const listening = new AbortController();
  await new Promise<void>(resolve => {
    requestAnimationFrame(() => setTimeout(resolve));
    const goOnUnseen = () => {
      if (document.visibilityState === 'hidden') setTimeout(resolve, HIDDEN_FRAME_MS);
    };
    document.addEventListener('visibilitychange', goOnUnseen, { signal: listening.signal });
    goOnUnseen();
  });
  listening.abort();
}
