import type { PlacedWord } from '../page/level';
import type { TextLine } from '../page/text-lines';

const CODE = /^(\d{8}|\d{6}|\d{4})$/;
/** Below this, half of the codes had a wrong digit in photos taken in a hurry. */
const CLEAR = 0.7;

/** The codes that the page shows clearly somewhere: goods of a kind, and the table of taxes, repeat them. */
export function clearCodes(lines: TextLine[]): Set<string> {
  return new Set(
    lines.flatMap(({ words }) =>
      words.filter(({ text, certainty }) => CODE.test(text) && certainty >= CLEAR).map(({ text }) => text),
    ),
  );
}

/** The code of a cell; null where it can't be told. */
export function readCode(words: PlacedWord[], known: Set<string>): string | null {
  const text = words.map(word => word.text).join('');
  const digits = withoutRule(text.replace(/\D/g, ''));
  if (!digits) return '';
  if (!CODE.test(digits)) return null;
  if (known.has(digits) || words.every(({ certainty }) => certainty >= CLEAR)) return digits;
  const others = words.length === 1 ? otherCodes(words[0]).filter(code => known.has(code)) : [];
  return others.length === 1 ? (others[0] ?? null) : null;
}

/** A ruled line beside a code is read as a "1". */
function withoutRule(digits: string): string {
  if (digits.length % 2 === 0 || digits.length < 5) return digits;
  const [starts, ends] = [digits.startsWith('1'), digits.endsWith('1')];
  if (starts === ends) return digits;
  return starts ? digits.slice(1) : digits.slice(0, -1);
}

function otherCodes(word: PlacedWord | undefined): string[] {
  return (word?.characters ?? []).flatMap(({ other }, place) =>
    /\d/.test(other)
      ? [(word?.text.slice(0, place) ?? '') + other + (word?.text.slice(place + 1) ?? '')]
      : [],
  );
}
