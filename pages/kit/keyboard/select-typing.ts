import { TypeAhead } from './type-ahead';

// The browser would go from "Sales" to "Sales returns" where somebody types "sales", and forgets the letters that a
// select got before it had the focus. So what is typed into a select whose list is closed chooses here.

const NOTHING_TYPED = {
  into: null as HTMLSelectElement | null,
  text: '',
  at: Number.NEGATIVE_INFINITY,
  before: '',
  isMissing: false,
};
let typed = NOTHING_TYPED;

/** Whether a character typed now goes on with the name of a choice. */
export function isTypingInto(select: HTMLSelectElement, now: number): boolean {
  return isTypedInto(select) && TypeAhead.goesOn(typed.at, now);
}

/** The first letter may have chosen another view of the screen, which brings the same field as a new element. */
function isTypedInto(element: unknown): boolean {
  const { into } = typed;
  if (!into || !(element instanceof HTMLSelectElement)) return false;
  return into === element || (into.id !== '' && into.id === element.id);
}

/** What was typed into the select last, where no choice begins so; it is told once. */
export function takeMissingName(select: HTMLSelectElement): string {
  const { text, before, isMissing } = typed;
  if (!isTypedInto(select) || !isMissing || select.value !== before) return '';
  typed = NOTHING_TYPED;
  return text;
}

/** Whoever goes to another field begins anew. */
export function forgetTypedName({ target }: FocusEvent): void {
  if (!isTypedInto(target)) typed = NOTHING_TYPED;
}

/**
 * Chooses the option that all that was typed names; without one the select keeps what it had before. False leaves a
 * first letter, and one that is pressed again and again, to the browser, which goes through the options by it.
 */
export function chooseByText(select: HTMLSelectElement, character: string, now: number): boolean {
  const { text, before } = isTypingInto(select, now) ? typed : { text: '', before: select.value };
  const name = text + character.trim().toLowerCase();
  const found = optionsNamed(select, name);
  const isOneLetter = new Set(name).size < 2;
  const isMissing = !optionsNamed(select, isOneLetter ? name.charAt(0) : name).length;
  typed = { into: select, text: name, at: now, before, isMissing };
  if (character !== ' ' && isOneLetter && (!text || !found.length)) return false;
  const whole = found.find(option => unspacedLabel(option).length === name.length);
  const option =
    whole ??
    found.find(({ selected }) => selected) ??
    found[0] ??
    [...select.options].find(({ value }) => value === before);
  if (option) chooseOption(select, option);
  return true;
}

/** For a character that the browser never gets. */
export function typeIntoSelect(select: HTMLSelectElement, character: string, now: number): void {
  if (!chooseByText(select, character, now)) chooseByLetter(select, character);
}

/** What the browser does with the first letter. */
export function chooseByLetter(select: HTMLSelectElement, letter: string): void {
  const option = optionsNamed(select, letter.toLowerCase())[0];
  if (option) chooseOption(select, option);
}

/** Chooses for the user. */
export function chooseOption(select: HTMLSelectElement, option: HTMLOptionElement): void {
  if (option.selected) return;
  option.selected = true;
  for (const type of ['input', 'change']) select.dispatchEvent(new Event(type, { bubbles: true }));
}

/** Whoever types "50 kg" means "50KG". */
export function unspacedLabel({ label }: HTMLOptionElement): string {
  return label.replaceAll(' ', '').toLowerCase();
}

function optionsNamed(select: HTMLSelectElement, text: string): HTMLOptionElement[] {
  return [...select.options].filter(option => !option.disabled && unspacedLabel(option).startsWith(text));
}
