/*
 * Adds up the figures of a list's lines for the columns that have sums. The table of columns is
 * first turned into a flat list of keys with their figure functions, and a key's place in that
 * list is also the place of its total in one array of numbers. Lines are then added one by one, at
 * once or in steps, and the totals are read out by key at the end.
 */
import { onceEach } from '@zarvo/values/once-each';
import { roundSixDecimals } from '@zarvo/values/rounding';
import { runAtOnce, type Steps, visitEach } from '@zarvo/values/steps';
import type { Figures } from '../figures/sum-figures';
import type { ColumnTable } from './list-columns';
import { type ListLine, plainView, type ReportModelResult } from './report-view';

// What groups and totals add up follows from the table of columns alone, for all lines and for the marked ones.

type SummedFigure = readonly [key: string, figure: (line: ListLine, key: string) => number];

const summedFigures = onceEach((table: ColumnTable<ListLine>): readonly SummedFigure[] =>
  Object.entries(table).flatMap(([key, column]) => {
    // Truthy covers 'groups' and 'totals' too, so such a column is summed for both. One with
    // `ofSums` gets no sum of its own, only those that it names in `sums`.
    const own: SummedFigure[] =
      'figure' in column && (column.summed ?? true) && !column.ofSums ? [[key, column.figure]] : [];
    return [...own, ...Object.entries(column.sums ?? {})];
  }),
);

/**
 * Where a key comes twice, the later place wins, as it does in `figures()`.
 */
const placesOfKeys = onceEach(
  (summed: readonly SummedFigure[]): ReadonlyMap<string, number> =>
    new Map(summed.map(([key], place) => [key, place])),
);

/** The keys under which groups and totals have their sums. */
export function summedKeys<Line extends ListLine>(table: ColumnTable<Line>): string[] {
  return summedFigures(table).map(([key]) => key);
}

/** The sums of a table's columns, to which lines are added one by one. */
export class ColumnSums<Line extends ListLine> {
  private readonly summed: readonly SummedFigure[];
  private readonly totals: Float64Array;

  constructor(table: ColumnTable<Line>) {
    this.summed = summedFigures(table);
    this.totals = new Float64Array(this.summed.length);
  }

  add(line: Line): void {
    // Such a line hands out its figures itself, in whatever order, so each is placed by its key.
    if (line.eachFigure) {
      const places = placesOfKeys(this.summed);
      line.eachFigure((key, figure) => this.addTo(places.get(key), figure));
      return;
    }
    let place = 0;
    for (const [key, figure] of this.summed) {
      this.addTo(place, figure(line, key));
      place += 1;
    }
  }

  private addTo(place: number | undefined, figure: number): void {
    // Place 0 is a real one, hence the test for undefined, which drops keys that no column sums.
    // Rounding after each addition keeps binary remainders from piling up: 0.1 + 0.2 gives 0.3.
    if (place !== undefined) this.totals[place] = roundSixDecimals((this.totals[place] ?? 0) + figure);
  }

  /**
   * Without any lines each key has 0.
   */
  figures(): Figures {
    return Object.fromEntries(this.summed.map(([key], place) => [key, this.totals[place] ?? 0]));
  }
}

export function sumColumns<Line extends ListLine>(table: ColumnTable<Line>, lines: readonly Line[]): Figures {
  return runAtOnce(sumColumnsInSteps(table, lines));
}

export function* sumColumnsInSteps<Line extends ListLine>(
  table: ColumnTable<Line>,
  lines: readonly Line[],
): Steps<Figures> {
  const sums = new ColumnSums(table);
  yield* visitEach(lines, line => sums.add(line));
  return sums.figures();
}

/** A list without groups, as it comes. */
export function summedView<Line extends ListLine>(
  lines: Line[],
  table: ColumnTable<Line>,
): ReportModelResult<Line> {
  return plainView(lines, sumColumns(table, lines));
}
