import { type RefObject, useLayoutEffect, useState } from 'react';
import { compactScale, textScale } from '~/runtime/appearance/text-size';
import { LIST_RESIZE_EVENT } from '../keyboard/focus-in-sight';
import { mainContent } from '../keyboard/page-elements';
import { HEADER_RESIZE_EVENT, viewportHeight } from '../screen/list-height';

/** Holds the least height of an element whose height `useFillHeight` gives. */
const FILL_MIN_ATTR = 'data-fill-min';

const FIRST_HEIGHT_PX = 320;
const LEAST_HEIGHT_PX = 168;

/**
 * The height that an element may take so that it and all that follows it end at the window's lower edge. One that gives
 * a `tightPx` gets down to it where the whole page then fits the window.
 */
export function useFillHeight(
  element: RefObject<HTMLElement | null>,
  belowRem: number,
  share = 0,
  tightPx = Number.POSITIVE_INFINITY,
): number {
  const [height, setHeight] = useState(FIRST_HEIGHT_PX);
  useLayoutEffect(() => {
    const filled = element.current;
    if (!filled) return;
    const measure = () => {
      const least = Math.max(
        Math.round(LEAST_HEIGHT_PX * compactScale()),
        Math.round(share * viewportHeight()),
      );
      filled.setAttribute(FILL_MIN_ATTR, String(least));
      const tight = Math.min(least, tightPx);
      const page = document.documentElement;
      const { overflow } = page.style;
      // A page with a scrollbar is narrower, and its lines wrap elsewhere: a height that fits beside the bar could keep
      // it there for good.
      if (page.clientWidth < window.innerWidth) page.style.overflow = 'hidden';
      const top = filled.getBoundingClientRect().top + window.scrollY;
      const below = Math.max(belowRem * 16 * textScale(), spaceBelow(filled));
      const room = Math.floor(viewportHeight() - top - below);
      const fitting = room < tight ? least : room;
      page.style.overflow = overflow;
      // It counts at once. Drawn a frame later, it would leave the page a scrollbar until then, beside which lines wrap.
      filled.style[filled.style.height ? 'height' : 'maxHeight'] = `${fitting}px`;
      setHeight(fitting);
    };
    measure();
    const leave = watchAround(filled, measure);
    window.addEventListener('resize', measure);
    window.addEventListener(HEADER_RESIZE_EVENT, measure);
    return () => {
      leave();
      window.removeEventListener('resize', measure);
      window.removeEventListener(HEADER_RESIZE_EVENT, measure);
      filled.removeAttribute(FILL_MIN_ATTR);
    };
  }, [element, belowRem, share, tightPx]);
  useLayoutEffect(() => {
    if (height !== FIRST_HEIGHT_PX) window.dispatchEvent(new Event(LIST_RESIZE_EVENT));
  }, [height]);
  return height;
}

/**
 * Tells when something around the element comes, goes or changes its size. The page itself tells only that it grew: it
 * never gets shorter than the window. What goes above the screen leaves its room to that.
 */
function watchAround(element: HTMLElement, changed: () => void): () => void {
  const main = mainContent();
  const holders: HTMLElement[] = [];
  for (let inner = element; inner !== main && inner.parentElement; inner = inner.parentElement) {
    holders.push(inner.parentElement);
  }
  const sizes = new ResizeObserver(changed);
  const watchSizes = () => {
    for (const holder of holders) {
      for (const child of holder.children) if (!child.contains(element)) sizes.observe(child);
    }
  };
  const neighbours = new MutationObserver(() => {
    watchSizes();
    changed();
  });
  sizes.observe(document.body);
  if (main) sizes.observe(main);
  watchSizes();
  for (const holder of holders) neighbours.observe(holder, { childList: true });
  return () => {
    sizes.disconnect();
    neighbours.disconnect();
  };
}

/** The height that all below the element needs, less what a list further down could give up. */
function spaceBelow(element: HTMLElement): number {
  const main = mainContent();
  if (!main?.contains(element) || main === element) return 0;
  // A screen that is too short is stretched to the window's foot: that room is free for the element.
  main.style.flexGrow = '0';
  const { bottom } = element.getBoundingClientRect();
  // The lower edge of the page counts, not that of its last child: the legend of keys sticks to the window's foot as
  // soon as the page is too high.
  const lowest = main.getBoundingClientRect().bottom;
  main.style.removeProperty('flex-grow');
  const others = [...main.querySelectorAll<HTMLElement>(`[${FILL_MIN_ATTR}]`)]
    .filter(other => !element.contains(other))
    .map(other => ({
      least: Number(other.getAttribute(FILL_MIN_ATTR)),
      place: other.getBoundingClientRect(),
    }));
  const spare = others
    .filter(({ place }) => place.top >= bottom)
    .reduce((sum, { least, place }) => sum + Math.max(0, place.height - least), 0);
  // One beside this element may have got its new height already: what follows stands below both.
  const beside = others.filter(({ place }) => place.top < bottom).map(({ place }) => place.bottom);
  return lowest - Math.max(bottom, ...beside) - spare;
}
