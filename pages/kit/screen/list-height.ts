/** The event by which the frame and full screen tell that the space above the screens has changed. */
export const HEADER_RESIZE_EVENT = 'zarvo-header-resize';

/** How much of the window the header takes, in pixels: it stays in sight while the page scrolls. */
export function headerHeight(): number {
  return Number.parseFloat(document.documentElement.style.getPropertyValue('--app-header-h')) || 0;
}

let probe: HTMLElement | null = null;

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
