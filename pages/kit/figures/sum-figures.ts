import { roundSixDecimals } from '@zarvo/values/rounding';

/** Numbers of one line or total by column key; a missing one counts as 0. */
export type Figures = Record<string, number>;

export function sumFigures(
  lines: readonly { figures: Readonly<Figures> }[],
  keys: readonly string[],
): Figures {
  // All columns are summed in one pass over the lines: these lie far apart in memory, and a long report is read only
  // once.
  const totals = new Float64Array(keys.length);
  for (const { figures } of lines) {
    for (let place = 0; place < keys.length; place += 1) {
      totals[place] = roundSixDecimals((totals[place] ?? 0) + (figures[keys[place] ?? ''] ?? 0));
    }
  }
  return Object.fromEntries(keys.map((key, place) => [key, totals[place] ?? 0]));
}
