import { TypeAhead } from './type-ahead';

// What is typed into a field to choose by it. Whoever looks for each key means the same as a quick hand: letters that
// together begin a choice are its name, however long they take.

interface Choice {
  readonly value: string;
  readonly label: string;
}

export interface TypedName {
  readonly text: string;
  /** What of it was typed since the hand has last rested. */
  readonly latest: string;
  readonly at: number;
  /**
   * The value that the name chooses. A name that nothing has leaves what stood there before the typing began, if
   * anything did.
   */
  readonly value: string | null;
  readonly isMissing: boolean;
  readonly first: string | null;
  /** The name before its last character, which Backspace takes back; null before the first one. */
  readonly before: TypedName | null;
}

export function nothingTyped(value: string | null): TypedName {
  return {
    text: '',
    latest: '',
    at: Number.NEGATIVE_INFINITY,
    value,
    isMissing: false,
    first: value,
    before: null,
  };
}

/** The name where no choice begins so; empty for any other. */
export function missingText({ text, isMissing }: TypedName): string {
  return isMissing ? text.trim() : '';
}

/** The name with one more character. */
export function typeOn(
  typed: TypedName,
  character: string,
  now: number,
  choices: readonly Choice[],
): TypedName {
  const letter = character.toLowerCase();
  const hasRested = !TypeAhead.goesOn(typed.at, now);
  const latest = (hasRested ? '' : typed.latest) + letter;
  if (letter === ' ') return { ...typed, text: `${typed.text} `, latest, at: now, before: typed };
  const longer = typed.text + letter;
  const isBegun = (text: string) => begunBy(choices, nameIn(choices, text)).length > 0;
  // "seeds", a moment's thought and "pesticides" are two names, though a seeds purchase begins with the first letters.
  const isOther = !isBegun(longer) && isBegun(latest);
  const text = isOther ? latest : longer;
  const found = choiceOf(choices, text, typed.value);
  const { first } = typed;
  return { text, latest, at: now, value: found?.value ?? first, isMissing: !found, first, before: typed };
}

/** Whether a blank typed now goes on with the name. */
export function takesBlank({ text, at }: TypedName, now: number, choices: readonly Choice[]): boolean {
  if (!text) return false;
  const name = unspaced(text);
  return (
    TypeAhead.goesOn(at, now) ||
    choices.some(choice => namesOf(choice).some(one => hasBlankBehind(one, name)))
  );
}

/** What a choice is called: "S- · Seeds sale" by all of it, or by its type alone. */
function namesOf({ label }: Choice): string[] {
  return label.split(' · ').map((_, place, parts) => parts.slice(place).join(' '));
}

function hasBlankBehind(label: string, name: string): boolean {
  const words = label.toLowerCase().split(' ');
  return words.some((_, place) => place > 0 && words.slice(0, place).join('') === name);
}

function choiceOf(choices: readonly Choice[], text: string, current: string | null): Choice | undefined {
  const name = nameIn(choices, text);
  const found = begunBy(choices, name);
  const whole =
    name === unspaced(text) && found.find(choice => namesOf(choice).some(one => unspaced(one) === name));
  if (whole || name.length > 1) return whole || found[0];
  // The same letter, typed again, leads from one choice to the next.
  const place = choices.findIndex(({ value }) => value === current);
  return found.find(choice => choices.indexOf(choice) > place) ?? found[0];
}

/** A letter that was pressed again and again to come to a choice begins the name only once. */
function nameIn(choices: readonly Choice[], text: string): string {
  const name = unspaced(text);
  return begunBy(choices, name).length ? name : name.replace(/^(.)\1+/u, '$1');
}

function begunBy(choices: readonly Choice[], name: string): Choice[] {
  const begins = (called: string | undefined) => called !== undefined && unspaced(called).startsWith(name);
  const found = choices.filter(choice => begins(namesOf(choice)[0]));
  return found.length ? found : choices.filter(choice => namesOf(choice).some(begins));
}

/** Whoever types "50 kg" means "50KG". */
function unspaced(text: string): string {
  return text.replaceAll(' ', '').toLowerCase();
}
