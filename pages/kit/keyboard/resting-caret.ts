const REST_AFTER_MS = 30_000;

/**
 * Lets the caret stand still once nobody has typed for a while. Each blink draws the page anew, which takes the computer
 * more than all else that an open window does.
 */
export function restCaret(afterMs = REST_AFTER_MS): () => void {
  let resting: HTMLElement | null = null;
  let timer: ReturnType<typeof setTimeout> | undefined;
  const rest = () => {
    if (!(document.activeElement instanceof HTMLElement)) return;
    // On the field alone: the whole page would be styled anew at the next key.
    resting = document.activeElement;
    resting.style.setProperty('caret-animation', 'manual');
  };
  const wake = () => {
    resting?.style.removeProperty('caret-animation');
    resting = null;
    clearTimeout(timer);
    timer = setTimeout(rest, afterMs);
  };
  const events = ['keydown', 'pointerdown', 'focusin'];
  for (const type of events) document.addEventListener(type, wake, { capture: true, passive: true });
  wake();
  return () => {
    for (const type of events) document.removeEventListener(type, wake, { capture: true });
    wake();
    clearTimeout(timer);
  };
}
