import { type RefObject, useLayoutEffect } from 'react';
import { focusedElement } from '../keyboard/focus-context';

const PROPERTY = '--foot-height';
const CLEARANCE_PX = 8;

/**
 * No field that the keys come to is under what sticks to the window's foot, and no toast covers it, however high it
 * gets. An element that scrolls with the page, or inside another one that sticks, tells nothing.
 */
export function useFootHeight(foot: RefObject<HTMLElement | null>): void {
  useLayoutEffect(() => {
    const element = foot.current;
    if (!element) return;
    const place = getComputedStyle(element);
    if (place.position !== 'sticky') return;
    const { style } = document.documentElement;
    const observer = new ResizeObserver(() => {
      // It may stand above the legend of keys.
      const height = element.getBoundingClientRect().height + Number.parseFloat(place.bottom);
      style.setProperty(PROPERTY, `${height + CLEARANCE_PX}px`);
      const focused = focusedElement();
      // What has come into it, such as a complaint, may cover the field that it is about.
      if (focused && isInWindow(focused)) focused.scrollIntoView({ block: 'nearest' });
    });
    observer.observe(element);
    return () => {
      observer.disconnect();
      style.removeProperty(PROPERTY);
    };
  }, [foot]);
}

/** Otherwise the user has scrolled away from it. */
function isInWindow(element: Element): boolean {
  const { top, bottom } = element.getBoundingClientRect();
  return bottom > 0 && top < window.innerHeight;
}
