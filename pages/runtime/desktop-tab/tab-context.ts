import type { DesktopTabContext } from '@zarvo/native-contract/bridge';
import { flushSync } from 'react-dom';
import { setApiBase } from '../books/api-base';
import { askElsewhere, queryClient, RELOAD_ACCOUNTING } from '../books/query-cache';
import { forgetDevice } from '../books/write-headers';
import { prefetchSession } from '../company/prefetch-session';
import { controlSession, setControlSession } from '../control/control-account';
import { type ActiveSession, activeSession, isYearOfPage, setActiveSession } from '../session/active-session';
import { hasWorkOnScreenOnly } from '../unsaved-work';
import { DesktopContextSequencer } from './context-sequencer';

export const CONTEXT_APPLIED = 'zarvo-desktop-context';
export const TAB_ACTIVATED = 'zarvo-tab-activated';

export const desktopContextSequencer = new DesktopContextSequencer();

let current: DesktopTabContext | null = null;
/** Names the account and the books with which the page's screens began. */
let screens = 'default';

/** What the desktop last said about this tab: its account and its year. */
export function getDesktopContext(): DesktopTabContext | null {
  return current;
}

/** The screens start over whenever this changes. */
export function screensIdentity(): string {
  return screens;
}

export function applyDesktopContext(context: DesktopTabContext): void {
  const isSameAccount = current?.account?.userId === context.account?.userId;
  current = context;
  desktopContextSequencer.observe(context);

  const account = context.account ?? null;
  if (JSON.stringify(controlSession()) !== JSON.stringify(account)) setControlSession(account);

  const next = context.session ?? null;
  const open = activeSession();
  const isSameYear = open !== null && (next === null || isYearOfPage(next));
  const staysOpen = isSameAccount && isSameYear && hasWorkOnScreenOnly();
  const areOthers = open?.awaySince !== undefined || booksIdentity(next) !== booksIdentity(open);
  if (!staysOpen && (areOthers || !isSameAccount)) screens = identityOf(context);
  if (staysOpen && !next) waitForBooks(open);
  else if (staysOpen && next && areOthers) goOnWith(next);
  else if (areOthers) showOtherBooks(next);
  else if (next && open) updateSession(open, next);

  window.dispatchEvent(new Event(CONTEXT_APPLIED));
  window.dispatchEvent(new Event(TAB_ACTIVATED));
}

/** Forgets the year that the tab had before, since it doesn't open: from here on the tab is like one that had none. */
export function forgetYearToReopen(): void {
  if (!current?.restore) return;
  const { restore: _, ...context } = current;
  current = context;
  window.dispatchEvent(new Event(CONTEXT_APPLIED));
}

/** Shows the books that a page without tabs has opened. As in a tab, its screen asks for everything anew at once. */
export function showOpenedBooks(session: ActiveSession): void {
  if (isYearOfPage(session) && hasWorkOnScreenOnly()) {
    goOnWith(session);
    return;
  }
  showOtherBooks(session);
  window.dispatchEvent(new Event(RELOAD_ACCOUNTING));
}

function identityOf({ account, session }: DesktopTabContext): string {
  return [account?.userId, session?.storeId, session?.ledgerId, session?.mode ?? 'launcher'].join('/');
}

/** Keeps the screens as they are while the main device moves or its engine starts again. */
function waitForBooks(open: ActiveSession): void {
  if (open.awaySince === undefined) setActiveSession({ ...open, awaySince: Date.now(), writeAllowed: false });
}

/** Gives the screens the same year at the place where it is edited now. */
function goOnWith(session: ActiveSession): void {
  askElsewhere(() => {
    setApiBase(session.apiBaseUrl);
    setActiveSession(session);
  });
}

function booksIdentity(session: ActiveSession | null): string {
  if (!session) return '';
  const { apiBaseUrl, ledgerId, mode, storeId, backupId } = session;
  return JSON.stringify([apiBaseUrl, ledgerId, mode, storeId, backupId]);
}

function showOtherBooks(session: ActiveSession | null): void {
  const { activeElement: field } = document;
  // A field hands on what is typed in it when it is left, and its screen is about to go.
  if (field instanceof HTMLElement) flushSync(() => field.blur());
  setApiBase(session?.apiBaseUrl ?? null);
  setActiveSession(session);
  queryClient.clear();
  if (!session) return;
  // This computer may be another device to its company than before.
  forgetDevice(session.storeId);
  prefetchSession();
}

/**
 * Changes the open session. The same books with another right to write or other headers keep every answer that is
 * there.
 */
function updateSession(open: ActiveSession, next: ActiveSession): void {
  const headersChanged = JSON.stringify(next.headers) !== JSON.stringify(open.headers);
  const writeAllowed = next.writeAllowed ?? open.writeAllowed;
  if (!headersChanged && writeAllowed === open.writeAllowed) return;
  setActiveSession({
    ...open,
    headers: next.headers,
    ...(writeAllowed !== undefined && { writeAllowed }),
  });
}
