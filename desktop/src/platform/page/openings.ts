/** Whatever would open a window or a browser tab is told instead; the address decides what becomes of it. */
export function catchOpenings(open: (url: string) => void): void {
  window.open = url => {
    open(new URL(url || 'about:blank', document.baseURI).href);
    return null;
  };
  const click = (event: MouseEvent): void => {
    const link = event.composedPath().find(node => node instanceof HTMLAnchorElement && node.href);
    if (event.defaultPrevented || !(link instanceof HTMLAnchorElement) || event.button > 1) return;
    const elsewhere = link.target !== '' && link.target !== '_self';
    if (!(elsewhere || event.button === 1 || event.ctrlKey || event.metaKey || event.shiftKey)) return;
    event.preventDefault();
    open(link.href);
  };
  window.addEventListener('click', click);
  window.addEventListener('auxclick', click);
}
