// What the keyboard knows of the page: how screens mark their regions, and what counts as a field.

export const MAIN_CONTENT_ID = 'main-content';

/** Makes a text input count as a date field: it has an edit mode, and arrows keep to its parts. */
export const DATE_FIELD_ATTRIBUTE = 'data-date-field';

export const DIALOG_SELECTOR = '[role=dialog], [role=alertdialog]';

/** Popups with keys of their own. */
export const POPUP_SELECTOR = `${DIALOG_SELECTOR}, [role=listbox], [role=menu], .context-help`;

/** Screen readers take a toast for a dialog, but it leaves the keys to the screen. */
const OPEN_DIALOG_SELECTOR = [
  '[role=dialog]:not([data-closed], [data-toast])',
  '[role=alertdialog]:not([data-closed], [data-toast])',
].join();

/** What lies over the screen and has all keys to itself. */
const COVER_SELECTOR = [OPEN_DIALOG_SELECTOR, '[role=menu]:not([data-closed], [data-closed] *)'].join();

const OPEN_POPUP_SELECTOR = [
  COVER_SELECTOR,
  '[role=listbox][data-open]',
  // The list of a search box that stands in the page is always there, and no popup.
  '[role=combobox][aria-expanded=true]:not([data-always-open], [data-closed], [data-closed] *)',
].join();

const TEXT_FIELD_SELECTOR =
  'textarea, input:not([type]), input:is([type=text], [type=search], [type=tel], [type=url], [type=password])';

const DATE_LIKE_SELECTOR = `input:is([type=date], [type=time], [type=month], [type=datetime-local], [type=number], [${DATE_FIELD_ATTRIBUTE}])`;

const REGION_FIELD_SELECTOR =
  'input:not([type=hidden], [tabindex="-1"]), select, textarea, [role=combobox]:not(input)';

/** Where the focus can stand, fields first of all. */
export const FOCUSABLE_SELECTOR = `${REGION_FIELD_SELECTOR}, button, a[href], [role$=grid][tabindex], [tabindex="0"]`;

export const EDITABLE_SELECTOR =
  'input, textarea, select, [contenteditable]:not([contenteditable=false]), [role=combobox], [role=textbox], [role=spinbutton]';

/** Fields that can't be changed, and those with an open list, which has the keys then. */
export const SHUT_SELECTOR = ':disabled, [readonly], [aria-readonly=true], [aria-expanded=true]';

export const LIST_SELECTOR = '[data-focus-region=list], [role$=grid]';

export function mainContent(): HTMLElement | null {
  return document.getElementById(MAIN_CONTENT_ID);
}

export function pageHeading(): HTMLElement | null {
  return mainContent()?.querySelector<HTMLElement>('[data-page-heading]') ?? null;
}

let popupOpen: boolean | null = null;
let popupWatch: MutationObserver | null = null;

/**
 * Whether a popup is open. The answer is kept: every key asks for it several times, and a page with a long entry takes
 * a while to be searched.
 */
export function isPopupOpen(): boolean {
  popupWatch ??= watchPopups();
  if (popupWatch.takeRecords().length) popupOpen = null;
  popupOpen ??= document.querySelector(OPEN_POPUP_SELECTOR) !== null;
  return popupOpen;
}

/** Whether the screen has to leave the keys alone. The open list of a field only takes those that lead through it. */
export function isScreenCovered(): boolean {
  return isPopupOpen() && document.querySelector(COVER_SELECTOR) !== null;
}

export function isDialogOpen(): boolean {
  return document.querySelector(OPEN_DIALOG_SELECTOR) !== null;
}

/**
 * Forgets that answer when elements come and go, or change what they say of themselves. A typed text opens no popup.
 */
function watchPopups(): MutationObserver {
  const watch = new MutationObserver(() => {
    popupOpen = null;
  });
  const attributeFilter = ['role', 'aria-expanded', 'data-open', 'data-closed', 'data-always-open'];
  watch.observe(document, { subtree: true, childList: true, attributeFilter });
  return watch;
}

export function isTextField(element: Element | null): element is HTMLInputElement | HTMLTextAreaElement {
  return element?.matches(TEXT_FIELD_SELECTOR) ?? false;
}

export function isDateLikeInput(element: Element | null): element is HTMLInputElement {
  return element?.matches(DATE_LIKE_SELECTOR) ?? false;
}

export function isLaidOut(element: Element): boolean {
  return element.checkVisibility({ checkVisibilityCSS: true });
}

export function isVisible(element: Element): boolean {
  return (
    !element.matches(':disabled') && !element.closest('[aria-hidden=true], [inert]') && isLaidOut(element)
  );
}

/** Whether navigation may go to an element, unless it or what it stands in carries the attribute. */
export function isReachable(element: Element, skip: 'data-enter-skip' | 'data-nav-skip'): boolean {
  return (
    !element.matches(':disabled, .context-help-trigger, [aria-hidden=true]') &&
    !element.closest(`[hidden], [inert], [${skip}]`) &&
    isLaidOut(element)
  );
}

/** Focuses an element; the text of an input is selected, so that typing replaces it. */
export function focusAndSelect(element: HTMLElement, options?: FocusOptions): void {
  element.focus(options);
  const takesText =
    element instanceof HTMLInputElement && (element.type === 'number' || isTextField(element));
  if (takesText) element.select();
}

/** Whether a form's checks stop at this field first. */
export function isFirstInvalid(field: HTMLInputElement | HTMLSelectElement | HTMLTextAreaElement): boolean {
  const fields = [...(field.form?.elements ?? [])];
  return fields.find(element => element.matches(':invalid:not(fieldset)')) === field;
}

export function visibleElements(region: Element, selector: string): HTMLElement[] {
  return [...region.querySelectorAll<HTMLElement>(selector)].filter(isVisible);
}

/** The visible lists of the screen in page order. */
export function listRegions(main: Element): HTMLElement[] {
  return visibleElements(main, LIST_SELECTOR);
}

/**
 * The fields that choose what the screen shows: those of its filters region, or all before its first list where it has
 * none.
 */
export function filterFields(main: Element): HTMLElement[] {
  return visibleElements(main, REGION_FIELD_SELECTOR).filter(filterTest(main));
}

export function isFilterField(main: Element, element: Element): boolean {
  return filterTest(main)(element);
}

function filterTest(main: Element): (element: Element) => boolean {
  const filters = main.querySelector('[data-focus-region=filters]');
  if (filters) {
    return element => element !== filters && filters.contains(element) && !element.closest(LIST_SELECTOR);
  }
  const list = listRegions(main)[0];
  return element =>
    element !== main &&
    main.contains(element) &&
    (!list || Boolean(list.compareDocumentPosition(element) & Node.DOCUMENT_POSITION_PRECEDING));
}
