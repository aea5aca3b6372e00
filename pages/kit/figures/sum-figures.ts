import { roundSixDecimals } from '@zarvo/values/rounding';
import { runAtOnce, type Steps, visitEach } from '@zarvo/values/steps';

/** Numbers of one line or total by column key; a missing one counts as 0. */
export type Figures = Record<string, number>;

/** A sum to which lines are added one by one. */
export interface RunningSum<Line> {
  add: (line: Line) => void;
  figures: () => Figures;
}

type SummedLine = { figures: Readonly<Figures> };
type SummedLines = readonly SummedLine[];

/** The sums of these columns. */
export class FigureSum implements RunningSum<SummedLine> {
  private readonly totals: Float64Array;

  constructor(private readonly keys: readonly string[]) {
    this.totals = new Float64Array(keys.length);
  }

  add({ figures }: SummedLine): void {
    for (let place = 0; place < this.keys.length; place += 1) {
      const figure = figures[this.keys[place] ?? ''] ?? 0;
      this.totals[place] = roundSixDecimals((this.totals[place] ?? 0) + figure);
    }
  }

  figures(): Figures {
    return Object.fromEntries(this.keys.map((key, place) => [key, this.totals[place] ?? 0]));
  }
}

export function sumFigures(lines: SummedLines, keys: readonly string[]): Figures {
  return runAtOnce(sumFiguresInSteps(lines, keys));
}

export function sumFiguresInSteps(lines: SummedLines, keys: readonly string[]): Steps<Figures> {
  return sumInSteps(lines, new FigureSum(keys));
}

export function* sumInSteps<Line>(lines: readonly Line[], sum: RunningSum<Line>): Steps<Figures> {
  yield* visitEach(lines, line => sum.add(line));
  return sum.figures();
}
