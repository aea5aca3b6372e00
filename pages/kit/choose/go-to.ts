import { matchesJob } from '~/runtime/keyboard/key-press';
import { menuCodeOf } from '~/runtime/menu/menu-code';
import { isOpenKey } from '../keyboard/key-event';
import { EDITABLE_SELECTOR } from '../keyboard/page-elements';
import { nameRank } from './best-match';
import { makeMatcher, normalizeSearchText } from './fuzzy-search';

// What the frame's "Go to" and its menus need of the keyboard.

export function isGoToKey(event: KeyboardEvent, typing: boolean, popupOpen: boolean): boolean {
  return matchesJob(event, 'goTo') && isOpenKey(event) && !event.repeat && !typing && !popupOpen;
}

/** Whether keys that the element gets are typed text. */
export function isTypingTarget(element: unknown): boolean {
  return element instanceof Element && element.closest(EDITABLE_SELECTOR) !== null;
}

interface NamedPage {
  readonly title: string;
  /** Another name by which the page is found. */
  readonly heading?: string | undefined;
  readonly keywords: string;
}

/** The pages that match what was typed. The one that it names comes first, since Enter opens that. */
export function filterPages<Page extends NamedPage>(pages: readonly Page[], query: string): Page[] {
  const matches = makeMatcher(query);
  const found = pages.filter(page => matches(page.title, page.heading, page.keywords));
  const typed = joined(query);
  if (!typed) return found;
  const words = normalizeSearchText(query).split(' ');
  const rankOf = ({ title, heading = '', keywords }: Page) => {
    const named = nameRank([...namesOf(title), joined(heading)], typed);
    if (named < 2) return named;
    if (words.every(word => wordsOf(title).includes(word))) return 2;
    // Letters that stand apart from each other say less than a word that was typed.
    return words.every(word => wordsOf(`${title} ${heading} ${keywords}`).includes(word)) ? 3 : 4;
  };
  const ranks = new Map(found.map(page => [page, rankOf(page)]));
  return found.sort((a, b) => (ranks.get(a) ?? 0) - (ranks.get(b) ?? 0));
}

/**
 * The names by which a page is found: by its keys, by its title without them, and by the title's last part, as in
 * "5N1", "Department Reports: Form X" and "Form X".
 */
function namesOf(title: string): string[] {
  const code = menuCodeOf(title);
  const name = title.slice(code.length);
  return [code, name, name.slice(name.indexOf(': ') + 1)].map(joined);
}

/** "G S T" is one word, and "Day to Day" doesn't hold "today". */
function wordsOf(text: string): string {
  return normalizeSearchText(text).replace(/(?<=\b\p{L}) (?=\p{L}\b)/gu, '');
}

/** The text without its spaces: "gst" is how everybody writes "G S T". */
function joined(text: string): string {
  return normalizeSearchText(text).replaceAll(' ', '');
}
