import { useRouterState } from '@tanstack/react-router';
import { useEffect, useLayoutEffect, useRef } from 'react';
import { isTouchMode } from '~/runtime/appearance/input-mode';
import { keysAhead, screenPath } from './keys-ahead';
import { FOCUSABLE_SELECTOR, focusAndSelect, isLaidOut, mainContent } from './page-elements';

/** The field where the work of a region begins. */
export function findAutofocusTarget(region: Element): HTMLElement | null {
  const marked = region.querySelector<HTMLElement>('[data-autofocus]');
  if (!marked) return null;
  const target = marked.matches(FOCUSABLE_SELECTOR)
    ? marked
    : marked.querySelector<HTMLElement>(FOCUSABLE_SELECTOR);
  return target && !target.matches(':disabled') && isLaidOut(target) ? target : null;
}

/** Focuses the start of the shown screen: its first field, or its heading where a field would open a keyboard. */
export function focusMainStart(): void {
  const main = mainContent();
  if (!main) return;
  const target = isTouchMode() ? null : findAutofocusTarget(main);
  if (target) {
    focusAndSelect(target, { preventScroll: true });
    return;
  }
  const start = main.querySelector<HTMLElement>('h1') ?? main;
  start.tabIndex = -1;
  start.focus({ preventScroll: true });
}

/** Stands once in the frame, and focuses the start of every new screen, which gets what was typed for it meanwhile. */
export function RouteFocus() {
  const path = useRouterState({ select: state => screenPath(state.location.pathname) });
  const idle = useRouterState({
    select: ({ status, resolvedLocation }) => status === 'idle' && resolvedLocation !== undefined,
  });
  const focusedPath = useRef<string | null>(null);
  const opening = useRef<object | undefined>(undefined);
  useLayoutEffect(() => {
    if (idle || focusedPath.current === null || path === focusedPath.current) return;
    const screen = { path };
    opening.current = screen;
    // The address is written only after the router has told of it.
    queueMicrotask(() => keysAhead.waitFor(screen));
  }, [idle, path]);
  useEffect(() => {
    if (!idle) return;
    if (path !== focusedPath.current) {
      const first = focusedPath.current === null;
      focusedPath.current = path;
      if (first) focusFirstScreen();
      else focusMainStart();
    }
    if (opening.current) void keysAhead.play(opening.current);
    opening.current = undefined;
  }, [idle, path]);
  return null;
}

/** The page has just loaded: whoever already has the focus keeps it. */
function focusFirstScreen(): void {
  const main = mainContent();
  const target = main && findAutofocusTarget(main);
  if (!target || isTouchMode() || document.activeElement !== document.body) return;
  focusAndSelect(target, { preventScroll: true });
}
