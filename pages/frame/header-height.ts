/*
 * Measures the header element and publishes its height as a CSS property on the document root,
 * then fires a window event for whoever has to measure again.
 */
import { type RefObject, useLayoutEffect } from 'react';
import { HEADER_RESIZE_EVENT } from '~/kit/screen/list-height';

const PROPERTY = '--app-header-h';

/** Tells the screens how much of the window the header takes. */
export function useHeaderHeight(header: RefObject<HTMLElement | null>): void {
  useLayoutEffect(() => {
    const element = header.current;
    if (!element) return;
    const { style } = document.documentElement;
    const tell = () => {
      const height = `${element.getBoundingClientRect().height}px`;
      // An equal height stops here, so the event goes out only for a real change.
      if (style.getPropertyValue(PROPERTY) === height) return;
      style.setProperty(PROPERTY, height);
      window.dispatchEvent(new Event(HEADER_RESIZE_EVENT));
    };
    tell();
    const observer = new ResizeObserver(tell);
    observer.observe(element);
    return () => {
      observer.disconnect();
      style.removeProperty(PROPERTY);
    };
  }, [header]);
}
