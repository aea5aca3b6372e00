const NO_ADDRESS = 'http://';

/**
 * The browser names the address of a pointed or focused link in a bubble over the window's foot, just where the legend of
 * keys stands. It reads the address right after these events, so for that moment there is none.
 */
export function hideLinkAddresses(): void {
  const hide = (event: Event): void => {
    const link = event.composedPath().find(node => node instanceof HTMLAnchorElement);
    const address = link instanceof HTMLAnchorElement && link.getAttribute('href');
    if (!(link instanceof HTMLAnchorElement) || !address || address === NO_ADDRESS) return;
    link.setAttribute('href', NO_ADDRESS);
    setTimeout(() => {
      // A page that gave the link another address meanwhile keeps it.
      if (link.getAttribute('href') === NO_ADDRESS) link.setAttribute('href', address);
    });
  };
  for (const type of ['focusin', 'pointerover', 'pointermove']) document.addEventListener(type, hide, true);
}
