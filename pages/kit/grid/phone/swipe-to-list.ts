import { type RefObject, useLayoutEffect } from 'react';
import { coarsePointer } from '~/runtime/appearance/touch-device';
import { LIST_RESIZE_EVENT } from '../../keyboard/focus-in-sight';
import { HEADER_RESIZE_EVENT, headerHeight } from '../../screen/list-height';

/** So much of a list may be out of sight, and it counts as in sight. */
const TOLERANCE_PX = 8;
/** A swipe of half the screen goes on until the list is in sight; some of it is lost before the page moves. */
const SWIPE_SHARE = 0.35;
/** After so long without a move the page stands still. */
const STILL_MS = 80;

/**
 * On a phone most of a list lies below the window's edge: a swipe on it first moves the page until all of it is in
 * sight, and only there the lines.
 */
export function useSwipeToList(
  list: RefObject<HTMLElement | null>,
  /** The list with what belongs to it. */
  frame: RefObject<HTMLElement | null> = list,
): void {
  useLayoutEffect(() => {
    const element = list.current;
    const whole = frame.current;
    // A phone that is turned sideways is as wide as a computer's window, and shows even less of the list.
    if (!coarsePointer().matches || !element || !whole) return;
    const hold = () => {
      const waits = wayTo(whole) > TOLERANCE_PX;
      element.style.overflowY = waits ? 'hidden' : '';
      // At its top the list hands the finger on to the page.
      element.style.overscrollBehaviorY = 'auto';
      // What the browser leaves alone here is for `moveFromBeside`.
      whole.style.touchAction = waits || whole === element ? '' : 'pan-x pan-up pinch-zoom';
    };
    const listening = new AbortController();
    const { signal } = listening;
    const passive = { signal, passive: true };
    let startsAt = Number.NaN;
    let goesOn = false;
    let still: ReturnType<typeof setTimeout> | undefined;
    const settle = () => {
      hold();
      const way = wayTo(whole);
      // A quick finger also throws the page past it.
      if (goesOn && Math.abs(way) > TOLERANCE_PX) window.scrollBy({ top: way, behavior: 'smooth' });
      goesOn = false;
    };
    const waitUntilStill = () => {
      clearTimeout(still);
      still = setTimeout(settle, STILL_MS);
    };
    element.addEventListener(
      'touchstart',
      ({ touches }) => {
        hold();
        clearTimeout(still);
        goesOn = false;
        startsAt =
          touches.length === 1 && wayTo(whole) > TOLERANCE_PX ? (touches[0]?.clientY ?? 0) : Number.NaN;
      },
      passive,
    );
    element.addEventListener(
      'touchend',
      ({ changedTouches: [finger] }) => {
        goesOn = startsAt - (finger?.clientY ?? startsAt) >= window.innerHeight * SWIPE_SHARE;
        if (goesOn) waitUntilStill();
      },
      passive,
    );
    moveFromBeside(whole, element, passive);
    window.addEventListener('scroll', waitUntilStill, passive);
    for (const moved of ['resize', HEADER_RESIZE_EVENT, LIST_RESIZE_EVENT]) {
      window.addEventListener(moved, hold, passive);
    }
    hold();
    return () => {
      clearTimeout(still);
      listening.abort();
      element.style.overflowY = '';
      element.style.overscrollBehaviorY = '';
      whole.style.touchAction = '';
    };
  }, [list, frame]);
}

/** The thumb lies on the totals below the lines: there, too, it moves them up, after what is left of the page. */
function moveFromBeside(whole: HTMLElement, list: HTMLElement, options: AddEventListenerOptions): void {
  let thumbAt = Number.NaN;
  const start = ({ target, touches }: TouchEvent) => {
    const isBeside = whole.style.touchAction !== '' && target instanceof Node && !list.contains(target);
    thumbAt = isBeside ? (touches[0]?.clientY ?? Number.NaN) : Number.NaN;
  };
  const move = ({ touches }: TouchEvent) => {
    const up = thumbAt - (touches[0]?.clientY ?? thumbAt);
    if (!(up > 0)) return;
    thumbAt -= up;
    const before = window.scrollY;
    window.scrollBy(0, up);
    list.scrollBy(0, up - (window.scrollY - before));
  };
  whole.addEventListener('touchstart', start, options);
  whole.addEventListener('touchmove', move, options);
}

/** How far the page has to go until the element begins below the header, as far as it can. */
function wayTo(element: HTMLElement): number {
  const page = document.documentElement;
  const left = page.scrollHeight - page.clientHeight - window.scrollY;
  return Math.min(element.getBoundingClientRect().top - headerHeight(), left);
}
