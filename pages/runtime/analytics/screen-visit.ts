import type { AnyRouter, RouterHistory } from '@tanstack/react-router';
import { type Properties, track } from './events';

export interface ScreenVisit {
  pathname: string;
  /** The address as a kind of screen: "/accounts/$accountId". */
  route: string;
  search: Properties;
  openedAt: number;
  /** When the entry on the screen began: the first key, click or change since the last one ended. */
  entryStartedAt: number | null;
  /** How the screen was reached: "menu", "back", "link"… */
  via: string;
}

/** Tells somebody of the screens that are opened; nobody listens unless usage is reported. */
interface ScreenFollower {
  opened(visit: ScreenVisit): void;
  searched(visit: ScreenVisit, before: Properties): void;
  /** Called when the page is being left. */
  left(): void;
}

const MOST_PROBLEMS = 10;
/** An older hint of how the next screen is reached belongs to a navigation that never came. */
const HINT_HOLDS_MS = 3_000;

let visit: ScreenVisit | null = null;
let follower: ScreenFollower | null = null;
let installed = false;
let hint: { via: string; at: number } | null = null;
let inputAt = 0;

/** Has a follower told of all screens, beginning with the one that is open. */
export function followScreens(next: ScreenFollower): void {
  follower = next;
  if (visit) next.opened(visit);
}

export function lastInputAt(): number {
  return inputAt;
}

/** Tells how the next screen is reached; the menu passes "menu". */
export function noteNavigationVia(via: string): void {
  hint = { via, at: Date.now() };
}

/** Follows the router and the user's input, once per page. */
export function installScreenAnalytics(router: AnyRouter): void {
  if (installed) return;
  installed = true;
  for (const input of ['keydown', 'pointerdown', 'input', 'change']) {
    window.addEventListener(input, noteInput, { capture: true, passive: true });
  }
  window.addEventListener('pagehide', () => follower?.left());
  let lastAction = 'PUSH';
  const history: RouterHistory = router.history;
  history.subscribe(({ action }) => {
    lastAction = action.type;
  });
  router.subscribe('onResolved', ({ toLocation: { pathname, search } }) => {
    const route = routeIdPath(router.state.matches.at(-1)?.routeId ?? '');
    if (visit?.pathname === pathname && visit.route === route) {
      const before = visit.search;
      visit.search = search;
      follower?.searched(visit, before);
      return;
    }
    const via = visit ? (takeHint() ?? waysIn(lastAction)) : 'start';
    visit = { pathname, route, search, openedAt: Date.now(), entryStartedAt: null, via };
    follower?.opened(visit);
  });
}

/** A route's id without its layouts, which are no part of the address. */
function routeIdPath(routeId: string): string {
  const segments = routeId.split('/').filter(segment => segment !== '' && !segment.startsWith('_'));
  return `/${segments.join('/')}`;
}

function takeHint(): string | null {
  const taken = hint;
  hint = null;
  return taken && Date.now() - taken.at < HINT_HOLDS_MS ? taken.via : null;
}

function waysIn(action: string): string {
  if (action === 'PUSH') return 'link';
  return action === 'REPLACE' ? 'redirect' : 'back';
}

function noteInput(): void {
  inputAt = Date.now();
  if (visit) visit.entryStartedAt ??= inputAt;
}

/** How many rows of the report on the screen are marked. */
export function markedRowCount(): number {
  const marked = visit?.search.sel;
  return Array.isArray(marked) ? marked.length : 0;
}

export function trackDocumentSaved(properties: Properties): void {
  track('document_saved', { ...properties, entry_seconds: endEntry() });
}

/** Tells that a save was refused; `by` is who refused it: the screen's own checks, or the engine. */
export function trackSaveRefused(
  properties: Properties,
  by: 'check' | 'server',
  problems: readonly string[],
): void {
  track('document_save_refused', {
    ...properties,
    by,
    problem: problems[0] ?? '',
    problems: problems.slice(0, MOST_PROBLEMS),
  });
}

export function trackDraftHeld(family: string): void {
  track('draft_held', { family, entry_seconds: endEntry() });
}

export function trackDraftCleared(family: string): void {
  track('draft_cleared', { family, entry_seconds: endEntry() });
}

/**
 * Ends the entry and gives the seconds since it began; the next one on this screen is timed from its own first input.
 */
function endEntry(): number | undefined {
  if (!visit) return undefined;
  const seconds = Math.round((Date.now() - (visit.entryStartedAt ?? visit.openedAt)) / 1000);
  visit.entryStartedAt = null;
  return seconds;
}
