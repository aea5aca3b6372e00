import { roundSixDecimals } from '@zarvo/values/rounding';
import { runAtOnce, type Steps, visitEach } from '@zarvo/values/steps';

/** Numbers of one line or total by column key; a missing one counts as 0. */
export type Figures = Record<string, number>;

type SummedLines = readonly { figures: Readonly<Figures> }[];

/** The sums of these columns. */
export function sumFigures(lines: SummedLines, keys: readonly string[]): Figures {
  return runAtOnce(sumFiguresInSteps(lines, keys));
}

export function* sumFiguresInSteps(lines: SummedLines, keys: readonly string[]): Steps<Figures> {
  const totals = new Float64Array(keys.length);
  yield* visitEach(lines, ({ figures }) => {
    for (let place = 0; place < keys.length; place += 1) {
      totals[place] = roundSixDecimals((totals[place] ?? 0) + (figures[keys[place] ?? ''] ?? 0));
    }
  });
  return Object.fromEntries(keys.map((key, place) => [key, totals[place] ?? 0]));
}
