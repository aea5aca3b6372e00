import { groupBy } from '@zarvo/values/group-by';
import { onceEach } from '@zarvo/values/once-each';
import { type Fit, normalizeSearchText, type PickOption } from './fuzzy-search';

/** What matches a typed text: the close matches first, then those that only have its letters somewhere. */
export interface FoundOptions<Option> {
  readonly options: readonly Option[];
  /** How many of the options are close matches. Only these may ever be taken without the user's going there. */
  readonly close: number;
}

const NOT_CLOSE = Number.POSITIVE_INFINITY;

type Named = Pick<PickOption, 'label' | 'keywords' | 'description'>;

/** Whoever types without looking means a name that he began to write, never one that has his letters by chance. */
export function closeFirst<Option extends Named & Pick<PickOption, 'ranks'>>(
  ranked: readonly Option[],
  rawQuery: string,
): FoundOptions<Option> {
  const words = normalizeSearchText(rawQuery).split(' ').filter(Boolean);
  const byRank = groupBy(ranked, option => rankOf(option, words));
  const groups = Array.from(byRank).sort(([a], [b]) => a - b);
  const options = ([] as Option[]).concat(...groups.map(([, group]) => group));
  return { options, close: options.length - (byRank.get(NOT_CLOSE)?.length ?? 0) };
}

function rankOf(option: Named & Pick<PickOption, 'ranks'>, words: readonly string[]): number {
  const text = wordsOf(option);
  if (!isClose(text, words)) return NOT_CLOSE;
  return option.ranks?.[fitOf(option, text, words)] ?? 0;
}

function fitOf(option: Named, text: string, words: readonly string[]): Fit {
  const [typed = ''] = words;
  // In "Sri Salim Khan" the keywords begin with the name, since they have no title.
  const isBegun = goesOn(text, 0, typed) || goesOn(text, text.indexOf('\n') + 1, typed);
  if (!isBegun) return 'later';
  return isWholeName(option, words.join(' ')) ? 'whole' : 'begun';
}

/** Whether a text is what the option is called, with or without the place that stands behind many names. */
function isWholeName({ label, description = '' }: Named, text: string): boolean {
  const name = normalizeSearchText(label);
  return name === text || name === `${text} ${normalizeSearchText(description)}`;
}

/** All the words by which an option is found: a space stands before each of them, and a line's end after each text. */
const wordsOf = onceEach(({ label, keywords = '', description = '' }: Named) =>
  [label, keywords, description].map(text => ` ${normalizeSearchText(text)}\n`).join(''),
);

function isClose(text: string, words: readonly string[]): boolean {
  return words.every((word, place) => {
    const before = words[place - 1] ?? '';
    // Many write "45kg" as "45 kg".
    return beginsWord(text, word) || (/^\d+$/.test(before) && beginsWord(text, before + word));
  });
}

/** Whether a word of the text begins with what was typed, which may go on into the next word: "20ec" finds "20 EC". */
function beginsWord(text: string, typed: string): boolean {
  if (text.includes(` ${typed}`)) return true;
  if (typed.length === 1) return false;
  const first = ` ${typed.charAt(0)}`;
  for (let start = text.indexOf(first); start >= 0; start = text.indexOf(first, start + 1)) {
    if (goesOn(text, start, typed)) return true;
  }
  return false;
}

function goesOn(text: string, start: number, typed: string): boolean {
  let place = start;
  for (const letter of typed) {
    if (text[place] === ' ') place += 1;
    if (!text.startsWith(letter, place)) return false;
    place += letter.length;
  }
  return true;
}
