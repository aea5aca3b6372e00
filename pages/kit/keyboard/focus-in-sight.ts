import { focusedElement } from './focus-context';
import { nextFrameDrawn } from './next-frame';
import { mainContent } from './page-elements';

const FIELDS = 'input, select, textarea';

/** A list or grid has taken another height, be it that the fields above it need more lines. */
export const LIST_RESIZE_EVENT = 'zarvo-list-resize';

/**
 * Keeps the field that the keys write into in sight, unless the user has scrolled away from it. Fields move after they
 * got the focus: an on-screen keyboard takes half of the window away, an answer or a complaint comes in between, a
 * larger text is chosen.
 */
export function keepFocusInSight(): () => void {
  const listening = new AbortController();
  const { signal } = listening;
  let hasScrolled = false;
  const scrolled = () => {
    hasScrolled = true;
  };
  const returned = () => {
    hasScrolled = false;
  };
  const show = async () => {
    // Lists and grids take their new height first.
    await nextFrameDrawn();
    const focused = focusedElement();
    if (!hasScrolled && focused?.matches(FIELDS)) focused.scrollIntoView({ block: 'nearest' });
  };
  const changed = () => void show();
  window.addEventListener('resize', changed, { signal });
  window.addEventListener(LIST_RESIZE_EVENT, changed, { signal });
  window.addEventListener('wheel', scrolled, { signal, passive: true });
  window.addEventListener('touchmove', scrolled, { signal, passive: true });
  // A press on the page's own scrollbar scrolls it, too.
  window.addEventListener('mousedown', ({ target }) => target === document.documentElement && scrolled(), {
    signal,
  });
  window.addEventListener('focusin', returned, { signal });
  window.addEventListener('keydown', returned, { signal, capture: true });
  const size = new ResizeObserver(changed);
  const main = mainContent();
  if (main) size.observe(main);
  return () => {
    listening.abort();
    size.disconnect();
  };
}
