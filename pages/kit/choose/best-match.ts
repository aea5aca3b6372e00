import { ROWS_A_STEP, runAtOnce, type Steps } from '@zarvo/values/steps';

/**
 * How well a name fits what was typed: 0 where it is just that, 1 where it begins so, 2 where it holds it, 3 where it
 * doesn't.
 */
type NameRank = 0 | 1 | 2 | 3;

/** How well the best of a record's names fits; names and text are given in the same letters. */
export function nameRank(names: readonly string[], typed: string): NameRank {
  let best: NameRank = 3;
  for (const name of names) {
    if (name === typed) return 0;
    const rank = name.startsWith(typed) ? 1 : name.includes(typed) ? 2 : 3;
    if (rank < best) best = rank;
  }
  return best;
}

/**
 * The place of the row that is meant by what was typed into Find, the first of equally good ones; -1 for none.
 * `namesOf` gives a row's numbers, codes and names, and null for what can't be meant, such as a heading.
 */
export function bestMatch<Row>(rows: readonly Row[], typed: string, namesOf: NamesOf<Row>): number {
  return runAtOnce(bestMatchInSteps(rows, typed, namesOf));
}

type NamesOf<Row> = (row: Row) => readonly string[] | null;

/** The same for a list that may have 100,000 rows. */
export function* bestMatchInSteps<Row>(
  rows: readonly Row[],
  typed: string,
  namesOf: NamesOf<Row>,
): Steps<number> {
  const text = nameText(typed);
  if (!text) return -1;
  let best = -1;
  let bestRank = 4;
  for (const [place, row] of rows.entries()) {
    if (place % ROWS_A_STEP === 0) yield;
    const names = namesOf(row);
    if (!names) continue;
    const rank = nameRank(names.map(nameText), text);
    if (rank < bestRank) [best, bestRank] = [place, rank];
    if (rank === 0) break;
  }
  return best;
}

/** Whether one of the names is just what was typed into Find. */
export function isNamed(names: readonly string[], typed: string): boolean {
  return nameRank(names.map(nameText), nameText(typed)) === 0;
}

function nameText(name: string): string {
  return name.trim().toLowerCase();
}
