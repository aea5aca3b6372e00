const HIDDEN_FRAME_MS = 100;

/** A page out of sight draws no frames, and goes on all the same. */
export function nextFrameDrawn(): Promise<void> {
  return new Promise(resolve => {
    requestAnimationFrame(() => setTimeout(resolve));
    setTimeout(resolve, HIDDEN_FRAME_MS);
  });
}
