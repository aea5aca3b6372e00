import { messageOf } from '@zarvo/values/message-of';
import { followChangesElsewhere } from '../books/changes-elsewhere';
import { onDataChanged } from '../books/data-changes';
import { refreshAnswers } from '../books/query-cache';
import { recoverEntries } from '../drafts/open-entries';
import { tabsBridge } from '../host/bridges';
import { currentPlatform } from '../keyboard/platform';
import { getDesktopContext, TAB_ACTIVATED } from './tab-context';

const SERVED_ELSEWHERE = /^\/(api|apis|auth|logout|assets|_build)(\/|$)/;
const FILE = /\.(pdf|csv|xls|xlsx|zip|png|jpg|jpeg|svg|json)$/i;

/** Where a link leads inside the application, as path, search and fragment; null when it leads elsewhere. */
export function appLinkTarget(link: string, page: string): string | null {
  if (!URL.canParse(page) || !URL.canParse(link, page)) return null;
  const from = new URL(page);
  const to = new URL(link, page);
  if (!['http:', 'https:', 'app:'].includes(to.protocol)) return null;
  // The scheme of the desktop's pages has no origin that a script could compare.
  if (to.protocol !== from.protocol || to.host !== from.host) return null;
  const withinPage = to.hash !== '' && to.pathname === from.pathname && to.search === from.search;
  if (withinPage || SERVED_ELSEWHERE.test(to.pathname) || FILE.test(to.pathname)) return null;
  return to.searchParams.has('desktopShell') ? null : to.pathname + to.search + to.hash;
}

/** Keeps the page's answers fresh, whoever changes the books; returns what stops that. */
export function keepAnswersFresh(): () => void {
  // A hidden page rests: what has changed meanwhile is asked for when it is shown.
  const refresh = () => {
    if (document.visibilityState === 'visible') refreshAnswers();
  };
  const stopHearing = onDataChanged(refresh);
  const stopFollowing = followChangesElsewhere(() => {
    refresh();
    recoverEntries();
  });
  window.addEventListener(TAB_ACTIVATED, refresh);
  document.addEventListener('visibilitychange', refresh);
  return () => {
    stopHearing();
    stopFollowing();
    window.removeEventListener(TAB_ACTIVATED, refresh);
    document.removeEventListener('visibilitychange', refresh);
  };
}

/** Opens links in new tabs and keeps this tab's answers fresh; returns what stops both. */
export function installTabLinks(): () => void {
  if (!tabsBridge()) return () => undefined;
  const stopRefreshing = keepAnswersFresh();
  window.addEventListener('click', openInNewTab, { capture: true });
  window.addEventListener('auxclick', openInNewTab, { capture: true });
  return () => {
    stopRefreshing();
    window.removeEventListener('click', openInNewTab, { capture: true });
    window.removeEventListener('auxclick', openInNewTab, { capture: true });
  };
}

function openInNewTab(event: MouseEvent): void {
  if (event.defaultPrevented || event.altKey || event.shiftKey || !asksForNewTab(event)) return;
  const link = event.target instanceof Element ? event.target.closest<HTMLAnchorElement>('a[href]') : null;
  if (!link || link.matches('[download], [data-native-print], [rel~="external"]')) return;
  const url = appLinkTarget(link.href, location.href);
  const sourceTabId = getDesktopContext()?.tabId;
  if (!url || !sourceTabId) return;

  event.preventDefault();
  event.stopPropagation();
  tabsBridge()
    ?.create({ url, sourceTabId })
    .catch((error: unknown) => {
      alert(messageOf(error, 'Unable to open a new tab.'));
    });
}

function asksForNewTab({ type, button, ctrlKey, metaKey }: MouseEvent): boolean {
  if (type === 'auxclick') return button === 1;
  return button === 0 && (currentPlatform() === 'mac' ? metaKey : ctrlKey);
}
