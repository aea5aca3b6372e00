import { matchesJob } from '~/runtime/keyboard/key-press';
import { isOpenKey } from '../keyboard/key-event';
import { EDITABLE_SELECTOR } from '../keyboard/page-elements';
import { makeMatcher } from './fuzzy-search';

// What the frame's "Go to" and its menus need of the keyboard.

export function isGoToKey(event: KeyboardEvent, typing: boolean, popupOpen: boolean): boolean {
  return matchesJob(event, 'goTo') && isOpenKey(event) && !event.repeat && !typing && !popupOpen;
}

/** Whether keys that the element gets are typed text. */
export function isTypingTarget(element: unknown): boolean {
  return element instanceof Element && element.closest(EDITABLE_SELECTOR) !== null;
}

export function filterPages<Page extends { readonly title: string; readonly keywords: string }>(
  pages: readonly Page[],
  query: string,
): Page[] {
  const matches = makeMatcher(query);
  return pages.filter(page => matches(page.title, page.keywords));
}
