import { missingText, nothingTyped, type TypedName, takesBlank, typeOn } from './typed-name';

// The browser would go from "Sales" to "Sales returns" where somebody types "sales", and forgets the letters that a
// select got before it had the focus. So what is typed into a select whose list is closed chooses here.

let typing: { into: HTMLSelectElement; name: TypedName } | null = null;

/**
 * Whether the typed name belongs to this element. The first letter may have chosen another view of the screen, which
 * brings the same select as a new element.
 */
function isTypedInto(element: unknown): boolean {
  if (!typing || !(element instanceof HTMLSelectElement)) return false;
  return typing.into === element || (typing.into.id !== '' && typing.into.id === element.id);
}

function nameIn(select: HTMLSelectElement): TypedName {
  return typing && isTypedInto(select) ? typing.name : nothingTyped(select.value);
}

/**
 * Marks the select with a name that no choice has, until the user has settled it: no entry is saved over such a name,
 * wherever the focus has gone meanwhile.
 */
export function markMissingName(select: HTMLSelectElement, name: string): void {
  if (name) select.dataset.unchosen = name;
  else delete select.dataset.unchosen;
}

/** What was typed into the select last, where no choice begins so; it is told once. */
export function takeMissingName(select: HTMLSelectElement): string {
  const name = missingText(nameIn(select));
  typing = null;
  return name;
}

/** Forgets the name when the user goes to another field: there he begins anew. */
export function forgetTypedName({ target }: FocusEvent): void {
  if (!isTypedInto(target)) typing = null;
}

/** Forgets the name when the user has made a choice in another way. */
export function forgetReplacedName({ target }: Event): void {
  if (isTypedInto(target)) typing = null;
  if (target instanceof HTMLSelectElement) markMissingName(target, '');
}

/**
 * Chooses what all letters typed so far name together. Without such a choice the select keeps what it had before the
 * typing.
 */
export function typeIntoSelect(select: HTMLSelectElement, character: string, now: number): void {
  showNamed(select, typeOn(nameIn(select), character, now, choicesIn(select)));
}

/** Whether a blank typed now goes on with the name of a choice. */
export function isBlankOfName(select: HTMLSelectElement, now: number): boolean {
  return takesBlank(nameIn(select), now, choicesIn(select));
}

/** Takes back the last character of the name; false where none was typed. */
export function takeBackCharacter(select: HTMLSelectElement): boolean {
  const { before } = nameIn(select);
  if (before) showNamed(select, before);
  return before !== null;
}

function showNamed(select: HTMLSelectElement, name: TypedName): void {
  // The names are compared and not the select's value: a screen that keeps the choice in its address shows it there
  // only later.
  const isNew = name.value !== nameIn(select).value;
  const option = [...select.options].find(({ value }) => value === name.value);
  if (isNew && option) choose(select, option);
  typing = { into: select, name };
  markMissingName(select, missingText(name));
}

/** Chooses the first option that begins with the letter, as the browser does. */
export function chooseByLetter(select: HTMLSelectElement, letter: string): void {
  const isBegun = ({ label }: HTMLOptionElement) => label.toLowerCase().startsWith(letter.toLowerCase());
  const option = choicesIn(select).find(isBegun);
  if (option) chooseOption(select, option);
}

/** Goes through the options by an arrow, Home or End, as the browser does. */
export function chooseByStep(select: HTMLSelectElement, key: string): void {
  const choices = choicesIn(select);
  const chosen = choices.findIndex(({ selected }) => selected);
  const places = new Map([
    ['ArrowDown', chosen + 1],
    ['ArrowUp', chosen - 1],
    ['Home', 0],
    ['End', choices.length - 1],
  ]);
  const option = choices[places.get(key) ?? chosen];
  if (option) chooseOption(select, option);
}

/** Makes a choice for the user, so that the screen hears of it. */
export function chooseOption(select: HTMLSelectElement, option: HTMLOptionElement): void {
  if (!option.selected) choose(select, option);
}

function choose(select: HTMLSelectElement, option: HTMLOptionElement): void {
  option.selected = true;
  for (const type of ['input', 'change']) select.dispatchEvent(new Event(type, { bubbles: true }));
}

/** The options that are choices: "Choose" is none. */
function choicesIn(select: HTMLSelectElement): HTMLOptionElement[] {
  return [...select.options].filter(({ value, disabled }) => !disabled && (value !== '' || !select.required));
}
