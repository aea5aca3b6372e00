import { isTouchMode } from '~/runtime/appearance/input-mode';
import { hasModifier, isComposing, isOpenKey } from './key-event';
import { listIndexByKey } from './list-moves';
import { CLOSE_LIST_EVENT } from './open-list';
import { DIALOG_SELECTOR } from './page-elements';
import { isSaveKey } from './save-keys';
import styles from './select-list.module.css';
import {
  chooseOption,
  isBlankOfName,
  markMissingName,
  takeBackCharacter,
  takeMissingName,
  typeIntoSelect,
} from './select-typing';
import { missingText, nothingTyped, type TypedName, typeOn } from './typed-name';

// The browser opens no list of a select by key where the page stands in a frame of another origin, as every tab
// does. So the list is drawn here; the select keeps the focus, the value and everything else.

/**
 * Tells a select that a choice was made in its list, be it the one that it had. The `detail` is its value: a screen
 * that keeps it in its address shows it in the select only later.
 */
export const CHOSEN_EVENT = 'zarvo:chosen';

const LIST_ID = 'select-list';
const PAGE_ROWS = 10;

let shown: SelectList | null = null;

/** Shows the options of a select to choose from; on a phone in its own way. */
export function showSelectList(select: HTMLSelectElement, missingName = takeMissingName(select)): void {
  shown?.close();
  if (isTouchMode()) showPhonePicker(select);
  else shown = new SelectList(select, missingName);
}

/** Whether the empty value, such as "All", is a choice like any other. */
export function mayStayEmpty(select: HTMLSelectElement): boolean {
  return select.matches('[data-enter-advance]:not([required])');
}

/** Opens the list by the keys by which the browser would open its own, and by those that name a choice. */
export function openSelectByKey(event: KeyboardEvent): void {
  const { key, target, altKey, timeStamp } = event;
  if (!(target instanceof HTMLSelectElement) || !isOpenKey(event) || isTouchMode()) return;
  const isPlain = !hasModifier(event);
  const writes = [...key].length === 1 && isPlain;
  // A blank between two words goes on with the name that is being typed.
  const opens = key === ' ' ? writes && !isBlankOfName(target, timeStamp) : altKey && isUpOrDown(key);
  if (opens) showSelectList(target);
  else if (writes) typeIntoSelect(target, key, timeStamp);
  else if (key !== 'Backspace' || !isPlain || !takeBackCharacter(target)) return;
  event.preventDefault();
}

/**
 * Stops the user at a select for which he has typed a name that no choice has: he would not see that the old choice
 * still stands there.
 */
export function stopAtMissingName(event: KeyboardEvent): void {
  const { key, target } = event;
  if (!(target instanceof HTMLSelectElement) || !isOpenKey(event)) return;
  const goesOn = key === 'Enter' && !hasModifier(event);
  if (!goesOn && !isTab(event) && !isSaveKey(event)) return;
  const name = takeMissingName(target);
  if (!name) return;
  event.preventDefault();
  event.stopPropagation();
  showSelectList(target, name);
}

export function openSelectByPress(event: MouseEvent): void {
  const { target, button, defaultPrevented } = event;
  if (!(target instanceof HTMLSelectElement) || button !== 0 || defaultPrevented || isTouchMode()) return;
  event.preventDefault();
  target.focus({ preventScroll: true });
  showSelectList(target);
}

class SelectList {
  readonly #select: HTMLSelectElement;
  readonly #options: readonly HTMLOptionElement[];
  readonly #rows: readonly HTMLElement[];
  readonly #list = document.createElement('div');
  readonly #listening = new AbortController();
  readonly #hint = drawHeading('');
  #marked = -1;
  #typed = nothingTyped(null);
  /** A typed text with which no choice begins. */
  #missingName: string;

  constructor(select: HTMLSelectElement, missingName: string) {
    this.#select = select;
    this.#missingName = missingName;
    this.#options = choicesOf(select);
    this.#rows = this.#options.map(drawOption);
    this.#draw();
    this.#listen();
    if (missingName) this.#showHint();
    else this.#goTo(this.#chosen);
  }

  close(): void {
    this.#listening.abort();
    this.#list.remove();
    for (const name of ['aria-expanded', 'aria-controls', 'aria-activedescendant']) {
      this.#select.removeAttribute(name);
    }
    if (shown === this) shown = null;
  }

  /** Closes the list for a user who has seen what it says: the select's choice counts. */
  #settle(): void {
    markMissingName(this.#select, '');
    this.close();
  }

  #draw(): void {
    const list = this.#list;
    list.id = LIST_ID;
    list.className = styles.list ?? '';
    list.popover = 'manual';
    list.role = 'listbox';
    list.ariaLabel = 'Choices';
    list.dataset.open = '';
    for (const [place, row] of this.#rows.entries()) {
      const group = groupOf(this.#options[place]);
      if (group && group !== groupOf(this.#options[place - 1])) list.append(drawHeading(group.label));
      list.append(row);
    }
    // The list stands inside its dialog, which would close at a press outside.
    (this.#select.closest(DIALOG_SELECTOR) ?? document.body).append(list);
    this.#select.ariaExpanded = 'true';
    this.#select.setAttribute('aria-controls', LIST_ID);
    list.showPopover();
  }

  #listen(): void {
    const { signal } = this.#listening;
    // The list hears each key before the form or the grid around the select, which would take it for theirs.
    const first = { signal, capture: true };
    window.addEventListener('keydown', event => this.#pressKey(event), first);
    window.addEventListener('mousedown', event => this.#press(event), first);
    for (const type of ['blur', CLOSE_LIST_EVENT]) {
      this.#select.addEventListener(type, () => this.close(), { signal });
    }
    this.#list.addEventListener('click', ({ target }) => this.#take(this.#rowAt(target)), { signal });
    this.#list.addEventListener(
      'pointermove',
      ({ target, movementX, movementY }) => {
        const row = this.#rowAt(target);
        // A list that opens or scrolls under a resting pointer moves nothing.
        if (row >= 0 && (movementX || movementY)) this.#mark(row);
      },
      { signal },
    );
  }

  #rowAt(target: EventTarget | null): number {
    return target instanceof HTMLElement ? this.#rows.indexOf(target) : -1;
  }

  #press(event: MouseEvent): void {
    const { target } = event;
    const inside = target instanceof Node && this.#list.contains(target);
    if (!inside) this.close();
    // The focus stays in the select, and a second press on it only closes.
    if (inside || target === this.#select) {
      event.preventDefault();
      event.stopPropagation();
    }
  }

  #pressKey(event: KeyboardEvent): void {
    if (isComposing(event)) return;
    if (event.target !== this.#select) {
      this.close();
    } else if ((isTab(event) || isSaveKey(event)) && !this.#stops(event)) {
      // The marked choice counts, and the key goes on to the form.
      this.#choose(this.#marked);
      this.#settle();
    } else if (this.#takesKey(event)) {
      event.preventDefault();
      event.stopPropagation();
    }
  }

  /**
   * Whether the key stops at a name that no choice has. Tab does so once and a save always: it would take what stood
   * there before.
   */
  #stops(event: KeyboardEvent): boolean {
    return this.#typed.isMissing || (this.#missingName !== '' && isSaveKey(event));
  }

  #takesKey(event: KeyboardEvent): boolean {
    const { key, altKey, timeStamp } = event;
    const closes = key === 'Escape' || key === 'F2' || (altKey && isUpOrDown(key));
    if (closes) {
      this.#settle();
      return true;
    }
    if (isTab(event) || isSaveKey(event)) {
      this.#showHint();
      // The next Tab goes on, as it does at a closed select.
      this.#typed = nothingTyped(null);
      return true;
    }
    if (hasModifier(event)) return false;
    if (key === 'Enter') {
      // An Enter that is held down would take a choice that nobody has looked at.
      if (!event.repeat) this.#take(this.#marked);
      return true;
    }
    if ([...key].length === 1) {
      if (key !== ' ' || this.#typed.text) {
        this.#showTyped(typeOn(this.#typed, key, timeStamp, this.#options));
      }
      return true;
    }
    if (key === 'Backspace') {
      if (this.#typed.before) this.#showTyped(this.#typed.before);
      return true;
    }
    const row = listIndexByKey(key, this.#marked, this.#options.length, PAGE_ROWS);
    if (row !== null) this.#goTo(row);
    return row !== null || key.startsWith('Arrow');
  }

  /** Marks the choice with the typed name, or none: Enter must not take the old choice for a name that none has. */
  #showTyped(typed: TypedName): void {
    const { isMissing, value } = typed;
    this.#typed = typed;
    this.#missingName = missingText(typed);
    markMissingName(this.#select, this.#missingName);
    this.#mark(isMissing ? -1 : this.#options.findIndex(option => option.value === value));
  }

  /**
   * Marks a choice that the user has gone to in another way than by its name: letters typed from there begin a new
   * name.
   */
  #goTo(row: number): void {
    this.#typed = nothingTyped(this.#options[row]?.value ?? null);
    this.#missingName = '';
    markMissingName(this.#select, '');
    this.#mark(row);
  }

  get #chosen(): number {
    return this.#options.findIndex(({ selected }) => selected);
  }

  #mark(row: number): void {
    this.#rows[this.#marked]?.removeAttribute('data-highlighted');
    this.#marked = row;
    const marked = this.#rows[row];
    if (!marked) {
      this.#select.removeAttribute('aria-activedescendant');
      return;
    }
    marked.dataset.highlighted = '';
    marked.scrollIntoView({ block: 'nearest' });
    this.#select.setAttribute('aria-activedescendant', marked.id);
  }

  #choose(row: number): void {
    const option = this.#options[row];
    if (option) chooseOption(this.#select, option);
  }

  #take(row: number): void {
    const option = this.#options[row];
    if (!option) {
      // Nobody has gone to a choice, so Enter takes none. Without the hint it would seem to do nothing at all.
      this.#showHint();
      return;
    }
    this.#settle();
    this.#choose(row);
    tellChoice(this.#select, option.value);
  }

  #showHint(): void {
    const missing = this.#missingName && `No choice begins with “${this.#missingName}”. `;
    this.#hint.textContent = `${missing}Go to a choice with ↓, or type its name.`;
    this.#list.prepend(this.#hint);
    this.#hint.scrollIntoView({ block: 'nearest' });
  }
}

function tellChoice(select: HTMLSelectElement, detail: string): void {
  select.dispatchEvent(new CustomEvent(CHOSEN_EVENT, { detail }));
}

function choicesOf(select: HTMLSelectElement): HTMLOptionElement[] {
  // "Choose…" can only be chosen to take a choice back.
  const blank = mayStayEmpty(select) || (!select.required && select.value !== '');
  return [...select.options].filter(({ value, disabled }) => !disabled && (value !== '' || blank));
}

function groupOf(option: HTMLOptionElement | undefined): HTMLOptGroupElement | null {
  return option?.closest('optgroup') ?? null;
}

function drawHeading(label: string): HTMLElement {
  const heading = document.createElement('div');
  heading.className = styles.heading ?? '';
  heading.role = 'presentation';
  heading.textContent = label;
  return heading;
}

function drawOption(option: HTMLOptionElement, index: number): HTMLElement {
  const row = document.createElement('div');
  row.id = `${LIST_ID}-${index}`;
  row.className = styles.option ?? '';
  row.role = 'option';
  row.ariaSelected = String(option.selected);
  row.textContent = option.label;
  return row;
}

function showPhonePicker(select: HTMLSelectElement): void {
  select.addEventListener('change', () => tellChoice(select, select.value), { once: true });
  try {
    select.showPicker();
  } catch {
    // The browser refuses this where no press of the user led here. A press on the select still opens its list.
  }
}

/** Whether the key is Tab, with or without Shift; with another key held it leads to another tab. */
function isTab({ key, altKey, ctrlKey, metaKey }: KeyboardEvent): boolean {
  return key === 'Tab' && !altKey && !ctrlKey && !metaKey;
}

function isUpOrDown(key: string): boolean {
  return key === 'ArrowDown' || key === 'ArrowUp';
}
