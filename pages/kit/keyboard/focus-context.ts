import { useSyncExternalStore } from 'react';
import { ChangeListeners } from '~/runtime/change-listeners';
import { isEditingField } from './field-editing';
import { isListLoading, onListStateChange, shownRows } from './list-states';
import {
  DATE_FIELD_ATTRIBUTE,
  isDateLikeInput,
  isFilterField,
  isPopupOpen,
  isTextField,
  LIST_SELECTOR,
  listRegions,
  MAIN_CONTENT_ID,
  mainContent,
  SHUT_SELECTOR,
} from './page-elements';
import { sameFields } from './unchanged';

/** Where the keyboard focus is and what is around it: what decides which keys apply now. */
export interface FocusContext {
  /** The focused element; null while the focus is on nothing in particular: the page or the screen's region itself. */
  readonly element: Element | null;
  readonly field: boolean;
  readonly list: boolean;
  readonly popup: boolean;
  readonly editing: boolean;
  readonly text: boolean;
  /** The focused element can open a list of choices. */
  readonly picker: boolean;
  readonly deletable: boolean;
  /** How many lists the screen shows. */
  readonly lists: number;
  readonly inFilters: boolean;
  /** How many rows all lists have together; null without a list. */
  readonly rows: number | null;
  readonly loading: boolean;
}

const NOTHING_FOCUSED = {
  element: null,
  field: false,
  list: false,
  editing: false,
  text: false,
  picker: false,
  deletable: false,
};

/** The context where there is no document, and so nothing to focus. */
const EMPTY: FocusContext = {
  ...NOTHING_FOCUSED,
  popup: false,
  lists: 0,
  inFilters: false,
  rows: null,
  loading: false,
};

const FIELD_SELECTOR = [
  'input:not([type=checkbox], [type=radio], [type=button], [type=submit], [type=reset], [type=hidden])',
  'select',
  'textarea',
  '[contenteditable]:not([contenteditable=false])',
  '[role=combobox]',
  '[role=textbox]',
  '[role=spinbutton]',
  'button[aria-haspopup=dialog][data-enter-advance]',
].join();

const PICKER_SELECTOR = `select, [role=combobox], button[aria-haspopup=dialog], input[${DATE_FIELD_ATTRIBUTE}]`;

const listeners = new ChangeListeners(startWatch);
let snapshot = EMPTY;
let pending: 'light' | 'full' | null = null;

export function useFocusContext(): FocusContext {
  return useSyncExternalStore(
    listeners.subscribe,
    () => snapshot,
    () => EMPTY,
  );
}

/** Whether `holds` is true of where the focus is. The component is drawn again only when that changes. */
export function useFocusIs(holds: (context: FocusContext) => boolean): boolean {
  return useSyncExternalStore(
    listeners.subscribe,
    () => holds(snapshot),
    () => holds(EMPTY),
  );
}

/** Where the focus is at this moment, and what is around it. */
export function readFocusContext(): FocusContext {
  const main = mainContent();
  const own = readElement();
  return {
    ...own,
    lists: main ? listRegions(main).length : 0,
    inFilters: Boolean(main && own.element && own.field && !own.list && isFilterField(main, own.element)),
  };
}

/** The part of the context that can be told without searching the page for its lists. */
function readElement(): Omit<FocusContext, 'lists' | 'inFilters'> {
  const page = { popup: isPopupOpen(), rows: shownRows(), loading: isListLoading() };
  const element = focusedElement();
  if (!element) return { ...NOTHING_FOCUSED, ...page };
  const field = element.matches(FIELD_SELECTOR);
  const list = element.closest(LIST_SELECTOR) !== null;
  return {
    ...page,
    element,
    field,
    list,
    editing: field && (isEditingField(element) || (list && element.matches('input, select, textarea'))),
    text: isTextField(element) || isDateLikeInput(element),
    picker: element.matches(PICKER_SELECTOR) && !element.matches(SHUT_SELECTOR),
    deletable: element.closest('[data-deletable]') !== null,
  };
}

export function focusedElement(): Element | null {
  const element = document.activeElement;
  if (!element || element === document.body || element === document.documentElement) return null;
  return element.id === MAIN_CONTENT_ID ? null : element;
}

function startWatch(): () => void {
  const controller = new AbortController();
  const options = { signal: controller.signal, capture: true };
  for (const type of ['focusin', 'focusout']) document.addEventListener(type, () => refresh('full'), options);
  for (const type of ['keydown', 'keyup', 'pointerup', 'selectionchange']) {
    document.addEventListener(type, () => refresh('light'), options);
  }
  const attributes = new MutationObserver(() => refresh('light'));
  attributes.observe(document.body, {
    subtree: true,
    attributeFilter: ['aria-expanded', 'data-closed', 'data-deletable'],
  });
  const stopLists = onListStateChange(change => refresh(change === 'lists' ? 'full' : 'light'));
  snapshot = readFocusContext();
  return () => {
    controller.abort();
    attributes.disconnect();
    stopLists();
  };
}

/** Has the context read anew, once for all requests of one turn of the event loop. */
function refresh(kind: 'light' | 'full'): void {
  if (!pending) setTimeout(serveRefresh);
  if (pending !== 'full') pending = kind;
}

function serveRefresh(): void {
  const full = pending === 'full' || focusedElement() !== snapshot.element;
  pending = null;
  const next = full ? readFocusContext() : { ...snapshot, ...readElement() };
  if (sameFields(next, snapshot)) return;
  snapshot = next;
  listeners.tell();
}
