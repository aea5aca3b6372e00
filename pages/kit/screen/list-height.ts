import { useCallback, useSyncExternalStore } from 'react';
import { useCompactScale } from '~/runtime/appearance/text-size';

/** The space above the screens has changed: the frame and full screen tell it. */
export const HEADER_RESIZE_EVENT = 'zarvo-header-resize';

const HEADER_HEIGHT_PX = 55;

let probe: HTMLElement | null = null;

/**
 * The height that a list may take in the window. The reserve is what else the screen shows at the normal text
 * size, a header of 55 pixels included.
 */
export function useViewportListHeight(reservePx: number, leastPx = 240): number {
  const scale = useCompactScale();
  const height = useCallback(() => {
    const besideHeader = (reservePx - HEADER_HEIGHT_PX) * scale;
    return Math.max(leastPx * scale, viewportHeight() - besideHeader - headerHeight(scale));
  }, [reservePx, leastPx, scale]);
  return useSyncExternalStore(watchWindow, height, () => leastPx);
}

/** The large viewport's height: on a phone the browser's bars come and go, and lists must not jump with them. */
export function viewportHeight(): number {
  if (!probe?.isConnected) {
    probe = document.createElement('div');
    probe.setAttribute('aria-hidden', 'true');
    probe.style.cssText =
      'position:fixed;top:0;left:0;width:0;height:100lvh;visibility:hidden;pointer-events:none';
    document.body.append(probe);
  }
  return probe.getBoundingClientRect().height || window.innerHeight;
}

function headerHeight(scale: number): number {
  const written = getComputedStyle(document.documentElement).getPropertyValue('--app-header-h');
  const height = Number.parseFloat(written);
  return Number.isNaN(height) ? HEADER_HEIGHT_PX * scale : height;
}

function watchWindow(listener: () => void): () => void {
  window.addEventListener('resize', listener);
  window.addEventListener(HEADER_RESIZE_EVENT, listener);
  return () => {
    window.removeEventListener('resize', listener);
    window.removeEventListener(HEADER_RESIZE_EVENT, listener);
  };
}
