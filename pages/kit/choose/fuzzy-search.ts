// Finds something by a part of its name or code. Normalised texts are cached: every key press in a list of
// thousands of options compares them all.

import { onceEach } from '@zarvo/values/once-each';
import { keepEach, type Steps, visitEach } from '@zarvo/values/steps';
import { makeAhead } from './made-ahead';

/** How typed letters fit an option: they are its whole name, its name begins so, or a later word of its texts does. */
export type Fit = 'whole' | 'begun' | 'later';

/** The rank of an option among the close matches, 0 for the first, by how the typed letters fit it. */
export type CloseRanks = Readonly<Record<Fit, number>>;

/** What the user can choose. Codes, numbers and places that should also find it stand in `keywords`. */
export interface PickOption {
  readonly value: string;
  readonly label: string;
  readonly description?: string | undefined;
  readonly keywords?: string | undefined;
  readonly disabled?: boolean | undefined;
  readonly ranks?: CloseRanks | undefined;
}

type Searchable = Pick<PickOption, 'label' | 'keywords' | 'description'>;

export interface OptionIndex<Option> {
  readonly options: readonly Option[];
  /** The texts of each option, in the order of the options. */
  readonly fields: readonly (readonly SearchField[])[];
}

interface SearchField {
  readonly text: string;
  /** Added to a score: a match in the label counts for more than one beside it. */
  readonly weight: number;
}

const NO_MATCH = Number.POSITIVE_INFINITY;
/** The score from which on a text has only the letters of a query. */
const LEAST_SCATTERED = 400;
const CACHE_LIMIT = 100_000;

const normalizedTexts = new Map<string, string>();
const fieldsByList = new WeakMap<readonly Searchable[], OptionIndex<unknown>['fields']>();

/** Case, accents and punctuation make no difference. */
export function normalizeSearchText(text: string): string {
  const known = normalizedTexts.get(text);
  if (known !== undefined) return known;
  const normalized = normalizeLines(text.replaceAll('\n', ' '));
  if (normalizedTexts.size >= CACHE_LIMIT) normalizedTexts.clear();
  normalizedTexts.set(text, normalized);
  return normalized;
}

/** Keeps the lines apart, so that all texts of a row take one step together. */
function normalizeLines(text: string): string {
  return text
    .normalize('NFKD')
    .replace(/[\u0300-\u036f]/g, '')
    .toLowerCase()
    .replace(/[^\p{L}\p{N}\n]+/gu, ' ')
    .replace(/^ | $/gm, '');
}

export function indexOptions<Option extends Searchable>(options: readonly Option[]): OptionIndex<Option> {
  return { options, fields: options.map(searchFields) };
}

/** The index of a list, built once for as long as the list lives. */
export function cachedOptionIndex<Option extends Searchable>(
  options: readonly Option[],
): OptionIndex<Option> {
  const fields = fieldsByList.get(options) ?? indexOptions(options).fields;
  fieldsByList.set(options, fields);
  return { options, fields };
}

/** How well a normalised query fits a normalised text: lower is better, infinite is no match. */
export function matchScore(text: string, query: string): number {
  const place = text.indexOf(query);
  if (place === 0) {
    const rest = text.length - query.length;
    return rest && 100 + Math.min(rest, 99) / 100;
  }
  if (place > 0) return (text[place - 1] === ' ' ? 200 : 300) + place / 100;
  return scatteredScore(text, query);
}

/** The options that match, best first; all of them, as they stand, for an empty query. */
export function rankOptions<Option>(index: OptionIndex<Option>, rawQuery: string): readonly Option[] {
  const query = normalizeSearchText(rawQuery);
  if (!query) return index.options;
  const words = query.split(' ');
  const found: { option: Option; score: number }[] = [];
  index.options.forEach((option, order) => {
    const fields = index.fields[order] ?? [];
    const whole = bestScore(fields, query);
    // Of "urea 45" the letters stand closer together in "Urea 46% N 50kg" than in "Urea 46% N 45kg".
    const isScattered = words.length > 1 && whole >= LEAST_SCATTERED;
    const score = isScattered ? 500 + Math.min(whole, meanScore(fields, words)) : whole;
    if (score < NO_MATCH) found.push({ option, score });
  });
  return found.sort((a, b) => a.score - b.score).map(({ option }) => option);
}

/** A test whether the texts of a row hold every word of the query. */
export function makeMatcher(rawQuery: string): (...texts: (string | number | null | undefined)[]) => boolean {
  const words = normalizeSearchText(rawQuery).split(' ').filter(Boolean);
  if (!words.length) return () => true;
  return (...texts) =>
    matchWords(
      texts.map(text => normalizeSearchText(String(text ?? ''))),
      words,
    );
}

/** What each row was shown for although it doesn't hold it. */
const similarTo = new WeakMap<object, string>();

/** What an array's `filter` takes: it looks at the whole list before it judges the first row. */
export interface ListFilter<Row> {
  (row: Row, place: number, rows: readonly Row[]): boolean;
  /** Filters a list of any length while others have their turn. */
  inSteps(rows: readonly Row[]): Steps<Row[]>;
}

/**
 * Filters a list by what is typed into Find: it shows the rows that hold each part between blanks, "20-20" and "P-95"
 * as a whole. Only where there are none it lets in those that hold its words and numbers anywhere, and then what
 * `makeMatcher` does; whoever adds these up or prints them has to say so, see `areOnlySimilar`. A date is found by one
 * that is typed as such, since the 20 of a bill's number stands in every year. The texts of a row are normalised once
 * for as long as it lives.
 */
export function rowMatcher<Row extends object>(
  textsOf: (row: Row) => readonly string[],
): (rawQuery: string) => ListFilter<Row> {
  const searchedTexts = onceEach((row: Row) =>
    normalizeLines(
      textsOf(row)
        .filter(text => text && !isDate(text))
        .join('\n'),
    ).split('\n'),
  );
  const holdsDate = (row: Row, date: TypedDate) => textsOf(row).some(text => isDate(text) && date(text));
  return rawQuery => {
    const words = normalizeSearchText(rawQuery).split(' ').filter(Boolean);
    if (!words.length) {
      const keepsAll = (_: Row, place: number, rows: readonly Row[]) => {
        if (place === 0) makeAhead(rows, searchedTexts);
        return true;
      };
      return Object.assign(keepsAll, {
        inSteps(rows: readonly Row[]) {
          makeAhead(rows, searchedTexts);
          return keepEach(rows, () => true);
        },
      });
    }
    const parts = rawQuery.split(/\s+/).flatMap(typed => {
      const text = normalizeSearchText(typed);
      return text ? [{ text, date: typedDate(typed) }] : [];
    });
    const holds = (row: Row) => {
      const texts = searchedTexts(row);
      return parts.every(
        ({ text, date }) => texts.some(own => own.includes(text)) || (date && holdsDate(row, date)),
      );
    };
    const holdsWords = (row: Row) => {
      const texts = searchedTexts(row);
      return words.every(word => texts.some(text => text.includes(word)));
    };
    const isSimilar = (row: Row) => matchWords(searchedTexts(row), words);
    const strict = parts.length < words.length ? [holds, holdsWords] : [holds];
    let judge = holds;
    const isShown = (row: Row, place: number, rows: readonly Row[]) => {
      if (place === 0) judge = strict.find(test => rows.some(test)) ?? isSimilar;
      const isKept = judge(row);
      if (isKept && judge !== holds) similarTo.set(row, rawQuery);
      return isKept;
    };
    return Object.assign(isShown, {
      *inSteps(rows: readonly Row[]) {
        for (const test of [...strict, isSimilar]) {
          const kept = yield* keepEach(rows, test);
          if (!kept.length) continue;
          if (test !== holds) yield* visitEach(kept, row => similarTo.set(row, rawQuery));
          return kept;
        }
        return [];
      },
    });
  };
}

/** As the books store a day, and as columns show it. */
const DATE = /^(?:(\d{4})-(\d\d)-(\d\d)|(\d\d)[-/](\d\d)[-/](\d{4}))$/;

function isDate(text: string): boolean {
  return text.length === 10 && DATE.test(text);
}

type TypedDate = (date: string) => boolean;

/**
 * What finds the days meant by "12-10", "1/4/25" or "10.2025"; nothing for any other text. They stay found while their
 * year is typed.
 */
function typedDate(typed: string): TypedDate | undefined {
  const [, first = '', second = '', third = ''] =
    /^(\d{1,2})[-./](\d{1,2}|\d{4})(?:[-./](\d{0,4}))?$/.exec(typed) ?? [];
  if (!first || (second.length > 2 && third)) return undefined;
  const [day, month, year] = second.length > 2 ? ['', first, second] : [first, second, third];
  return date => {
    const [, storedYear, storedMonth, storedDay, shownDay, shownMonth, shownYear = ''] =
      DATE.exec(date) ?? [];
    return (
      (!day || Number(storedDay ?? shownDay) === Number(day)) &&
      Number(storedMonth ?? shownMonth) === Number(month) &&
      beginsYear(year, storedYear ?? shownYear)
    );
  };
}

/** Whether the typed digits are a year or its beginning, with or without its century. */
function beginsYear(typed: string, year: string): boolean {
  return year.startsWith(typed) || year.slice(2).startsWith(typed);
}

/** Whether no row of the list held what was sought: then these are shown for their letters alone. */
export function areOnlySimilar([first]: readonly object[], rawQuery: string): boolean {
  return first !== undefined && rawQuery !== '' && similarTo.get(first) === rawQuery;
}

const searchFields = onceEach(({ label, keywords, description }: Searchable): SearchField[] =>
  [
    { text: normalizeSearchText(label), weight: 0 },
    { text: normalizeSearchText(keywords ?? ''), weight: 15 },
    { text: normalizeSearchText(description ?? ''), weight: 30 },
  ].filter(field => field.text),
);

/** The letters of the query in their order, with few others between them. */
function scatteredScore(text: string, query: string): number {
  const allowedGaps = Math.max(6, 3 * query.length);
  let best = NO_MATCH;
  for (
    let start = text.indexOf(query.charAt(0));
    start >= 0;
    start = text.indexOf(query.charAt(0), start + 1)
  ) {
    let end = start;
    for (let letter = 1; letter < query.length; letter++) {
      end = text.indexOf(query.charAt(letter), end + 1);
      // Nothing that starts later can be complete either.
      if (end < 0) return best;
    }
    const gaps = end - start + 1 - query.length;
    if (gaps <= allowedGaps) best = Math.min(best, LEAST_SCATTERED + gaps + start / 100);
  }
  return best;
}

function bestScore(fields: readonly SearchField[], query: string): number {
  let best = NO_MATCH;
  for (const { text, weight } of fields) best = Math.min(best, matchScore(text, query) + weight);
  return best;
}

function meanScore(fields: readonly SearchField[], words: readonly string[]): number {
  return words.reduce((sum, word) => sum + bestScore(fields, word), 0) / words.length;
}

function matchWords(texts: readonly string[], words: readonly string[]): boolean {
  return words.every(word => texts.some(text => matchesWord(text, word)));
}

function matchesWord(text: string, word: string): boolean {
  // Short words and numbers would find nearly everything when they matched loosely.
  const loosely = word.length >= 3 && /\D/.test(word);
  return text.includes(word) || (loosely && matchScore(text, word) < NO_MATCH);
}
