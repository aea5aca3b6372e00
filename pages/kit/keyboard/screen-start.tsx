import { useRouter, useRouterState } from '@tanstack/react-router';
import { useEffect, useLayoutEffect, useRef } from 'react';
import { isTouchMode } from '~/runtime/appearance/input-mode';
import { focusedElement } from './focus-context';
import { keysAhead } from './keys-ahead';
import { FOCUSABLE_SELECTOR, focusAndSelect, isLaidOut, mainContent } from './page-elements';
import { useSteady } from './unchanged';

/** The field where the work of a region begins. */
export function findAutofocusTarget(region: Element): HTMLElement | null {
  const marked = region.querySelector<HTMLElement>('[data-autofocus]');
  if (!marked) return null;
  const target = marked.matches(FOCUSABLE_SELECTOR)
    ? marked
    : marked.querySelector<HTMLElement>(FOCUSABLE_SELECTOR);
  return target && !target.matches(':disabled') && isLaidOut(target) ? target : null;
}

/** Where the change of a saved entry begins, the first of them that it has. */
const EDIT_STARTS = [
  // The row that waits to be filled.
  '[data-blank] [data-cell]:enabled',
  '[data-line] [data-cell]:enabled',
  ':is(input, select, textarea):enabled',
];

function findEditStart(region: Element): HTMLElement | null {
  const fields = region.querySelector('[data-edited]');
  const starts = EDIT_STARTS.map(start => fields?.querySelector<HTMLElement>(start));
  return starts.find(start => start) ?? null;
}

/** Focuses the start of the shown screen: its first field, or its heading where a field would open a keyboard. */
export function focusMainStart(): void {
  focusStart({});
}

let ownStart: (() => boolean) | null = null;

/**
 * For a screen that doesn't begin at its first field while `isOwn` is true: `begin` puts the focus elsewhere, and tells
 * whether it could.
 */
export function useOwnStart(begin: () => boolean, isOwn: boolean): void {
  const run = useSteady(begin);
  useLayoutEffect(() => {
    if (!isOwn) return;
    ownStart = run;
    return () => {
      if (ownStart === run) ownStart = null;
    };
  }, [run, isOwn]);
}

/**
 * Focuses the first field of a screen where that has come only now. Whoever has gone anywhere meanwhile stays there.
 */
export function focusLateStart(): void {
  const focused = focusedElement();
  if (!focused || focused.matches('[data-page-heading]')) focusMainStart();
}

function focusStart(options: FocusOptions): void {
  const main = mainContent();
  if (!main) return;
  if (!isTouchMode() && ownStart?.()) return;
  const edited = isTouchMode() ? null : findEditStart(main);
  if (edited) {
    // In a long bill the row is far down.
    focusAndSelect(edited);
    return;
  }
  const target = isTouchMode() ? null : findAutofocusTarget(main);
  if (target) {
    focusAndSelect(target, options);
    return;
  }
  const start = main.querySelector<HTMLElement>('h1') ?? main;
  start.tabIndex = -1;
  start.focus(options);
}

/** Stands once in the frame, and focuses the start of every new screen. */
export function RouteFocus() {
  const path = useRouterState({ select: state => screenPath(state.location.pathname) });
  const idle = useRouterState({
    select: ({ status, resolvedLocation }) => status === 'idle' && resolvedLocation !== undefined,
  });
  const focusedPath = useRef<string | null>(null);
  useEffect(() => {
    if (!idle || path === focusedPath.current) return;
    const first = focusedPath.current === null;
    focusedPath.current = path;
    if (first) focusFirstScreen();
    // Whoever comes back to a screen finds it scrolled as he left it. A menu that was opened meanwhile stays open over
    // the screen.
    else if (!document.activeElement?.closest('[role=menu]')) focusStart({ preventScroll: true });
  }, [idle, path]);
  useKeysForNextScreen();
  return null;
}

function useKeysForNextScreen(): void {
  const router = useRouter();
  useLayoutEffect(() => {
    const stopLeaving = router.subscribe('onBeforeLoad', ({ fromLocation, toLocation }) => {
      // `fromLocation` is missing while the first screen hasn't settled yet: another one may be chosen even then.
      if (!fromLocation || screenPath(fromLocation.pathname) !== screenPath(toLocation.pathname)) {
        keysAhead.holdForRoute();
      }
    });
    const stopArriving = router.subscribe('onResolved', () => keysAhead.arrive());
    return () => {
      stopLeaving();
      stopArriving();
    };
  }, [router]);
}

/**
 * The path that stands for a screen. A change of the screen's choices may end its address with a slash that the link to
 * it lacked.
 */
export function screenPath(pathname: string): string {
  return pathname.replace(/\/$/, '');
}

/** Focuses the start of a page that has just loaded, unless something on it has the focus already. */
function focusFirstScreen(): void {
  const main = mainContent();
  const target = main && findAutofocusTarget(main);
  if (!target || isTouchMode() || document.activeElement !== document.body) return;
  focusAndSelect(target, { preventScroll: true });
}
