// Long work that lets others have their turn: whoever runs it decides how long it may go on at a time.

/**
 * Work that yields now and then, and answers its result. `yield` tells whether all is done at once: then a whole may be
 * quicker than its parts.
 */
export type Steps<Result> = Generator<void, Result, boolean | undefined>;

/** So many rows are looked at between two turns. */
export const ROWS_A_STEP = 500;

/** Does all of the work without a pause. */
export function runAtOnce<Result>(steps: Generator<unknown, Result, boolean | undefined>): Result {
  let step = steps.next(true);
  while (!step.done) step = steps.next(true);
  return step.value;
}

export function* visitEach<Row>(rows: readonly Row[], visit: (row: Row, place: number) => void): Steps<void> {
  for (let start = 0; start < rows.length; start += ROWS_A_STEP) {
    rows.slice(start, start + ROWS_A_STEP).forEach((row, place) => {
      visit(row, start + place);
    });
    yield;
  }
}

/** What `filter` leaves. */
export function* keepEach<Row>(rows: readonly Row[], isKept: (row: Row) => boolean): Steps<Row[]> {
  const kept: Row[] = [];
  yield* visitEach(rows, row => {
    if (isKept(row)) kept.push(row);
  });
  return kept;
}
