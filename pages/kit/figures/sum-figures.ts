import { roundSixDecimals } from '@zarvo/values/rounding';
import { ROWS_A_STEP, type Steps } from '@zarvo/values/steps';

/** Numbers of one line or total by column key; a missing one counts as 0. */
export type Figures = Record<string, number>;

type SummedLines = readonly { figures: Readonly<Figures> }[];

export function sumFigures(lines: SummedLines, keys: readonly string[]): Figures {
  const totals = new Float64Array(keys.length);
  addFigures(totals, lines, keys);
  return figuresOf(totals, keys);
}

export function* sumFiguresInSteps(lines: SummedLines, keys: readonly string[]): Steps<Figures> {
  const totals = new Float64Array(keys.length);
  for (let start = 0; start < lines.length; start += ROWS_A_STEP) {
    addFigures(totals, lines, keys, start, start + ROWS_A_STEP);
    yield;
  }
  return figuresOf(totals, keys);
}

/**
 * Adds up all columns in one pass over the lines: these lie far apart in memory, and a long report is read only once.
 */
function addFigures(
  totals: Float64Array,
  lines: SummedLines,
  keys: readonly string[],
  start = 0,
  end = lines.length,
): void {
  for (let line = start; line < end && line < lines.length; line += 1) {
    const figures = lines[line]?.figures;
    for (let place = 0; place < keys.length; place += 1) {
      totals[place] = roundSixDecimals((totals[place] ?? 0) + (figures?.[keys[place] ?? ''] ?? 0));
    }
  }
}

function figuresOf(totals: Float64Array, keys: readonly string[]): Figures {
  return Object.fromEntries(keys.map((key, place) => [key, totals[place] ?? 0]));
}
