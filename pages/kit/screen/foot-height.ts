import { type RefObject, useLayoutEffect } from 'react';

const PROPERTY = '--foot-height';
const CLEARANCE_PX = 8;

/**
 * Tells the page how high the element is that sticks to the window's foot: no field that the keys come to is under it,
 * and no toast covers it. An element that scrolls with the page, or inside another one that sticks, tells nothing.
 */
export function useFootHeight(foot: RefObject<HTMLElement | null>): void {
  useLayoutEffect(() => {
    const element = foot.current;
    if (!element) return;
    const place = getComputedStyle(element);
    if (place.position !== 'sticky') return;
    const { style } = document.documentElement;
    const observer = new ResizeObserver(() => {
      // The element may stand above the legend of keys.
      const height = element.getBoundingClientRect().height + Number.parseFloat(place.bottom);
      style.setProperty(PROPERTY, `${height + CLEARANCE_PX}px`);
    });
    observer.observe(element);
    return () => {
      observer.disconnect();
      style.removeProperty(PROPERTY);
    };
  }, [foot]);
}
