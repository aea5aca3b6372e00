import { type AnyRouter, useRouter } from '@tanstack/react-router';
import type { ComponentProps, MouseEvent } from 'react';
import { focusMainStart, screenPath } from '~/kit/keyboard/screen-start';
import { noteNavigationVia } from '~/runtime/analytics/screen-visit';
import { tellAskedAgain, tellNextAsked } from '~/runtime/navigation/asked-again';

interface AddressLinkProps extends Omit<ComponentProps<'a'>, 'href'> {
  /** A path of the application with its choices: "/transactions/invoices?invoice_types=SIN". */
  to: string;
  /** How the usage statistics name this way to a screen. */
  via: string;
  onFollow?: () => void;
}

/**
 * A link to an address that is known only as a text, as those of the menu and of favourites are. It stays light,
 * since lists hold hundreds of them.
 */
export function AddressLink({ to, via, onFollow, onClick, children, ...rest }: AddressLinkProps) {
  const router = useRouter();
  const follow = (event: MouseEvent<HTMLAnchorElement>) => {
    onClick?.(event);
    const otherTab = event.ctrlKey || event.metaKey || event.shiftKey || event.altKey || event.button !== 0;
    if (event.defaultPrevented || otherTab) return;
    event.preventDefault();
    onFollow?.();
    openAddress(router, to, via);
  };
  return (
    <a href={publicAddress(router, to)} onClick={follow} {...rest}>
      {children}
    </a>
  );
}

/**
 * Opens an address. Every new screen gets the focus at its start; so does the shown one when only its choices change.
 */
export function openAddress(router: AnyRouter, to: string, via: string): void {
  // An entry that is left names its draft in its own address first, which ends the waiting for the other screen early.
  const { pathname } = new URL(to, location.origin);
  const isShown = screenPath(pathname) === screenPath(router.state.location.pathname);
  noteNavigationVia(via);
  if (to === router.state.resolvedLocation?.href) tellNextAsked();
  const isOpen = router.navigate({ href: to });
  if (!isShown) return;
  void isOpen.then(() => {
    tellAskedAgain();
    focusMainStart();
  });
}

function publicAddress({ basepath }: AnyRouter, to: string): string {
  return basepath === '/' ? to : basepath.replace(/\/$/, '') + to;
}
