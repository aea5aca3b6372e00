const NO_ADDRESS = 'http://';

/**
 * The browser names the address of a pointed or focused link in a bubble over the window's foot, just where the legend of
 * keys stands. It reads the address right after these events, so for that moment there is none.
 */
export function hideLinkAddresses(): void {
  let giveBack = (): void => undefined;
  const hide = (event: Event): void => {
    giveBack();
    const link = event.composedPath().find(node => node instanceof HTMLAnchorElement);
    const address = link instanceof HTMLAnchorElement && link.getAttribute('href');
    if (!(link instanceof HTMLAnchorElement) || !address) return;
    link.setAttribute('href', NO_ADDRESS);
    giveBack = () => {
      giveBack = () => undefined;
      // A page that gave the link another address meanwhile keeps it.
      if (link.getAttribute('href') === NO_ADDRESS) link.setAttribute('href', address);
    };
    setTimeout(() => giveBack());
  };
  for (const type of ['focusin', 'pointerover', 'pointermove']) window.addEventListener(type, hide, true);
  // Whoever uses the link in that very moment needs its address.
  for (const type of ['click', 'auxclick', 'contextmenu', 'dragstart', 'keydown']) {
    window.addEventListener(type, () => giveBack(), true);
  }
}
