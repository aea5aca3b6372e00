import { untilIdle } from '~/runtime/until-idle';

// What the first letter of a search would otherwise wait for: of 100,000 lines it is most of a second.

/** A shorter list is made at once, within a frame or two. */
const LONG_LIST = 1_000;
/** A key that is pressed meanwhile waits no longer. */
const SLICE_MS = 20;

type Rest = Iterator<unknown>;

/** What is still to be made, of one list for each way of making it: the one shown last. */
const unmade = new Map<unknown, Rest>();
let making = Promise.resolve();
let isHurried = false;

/** Has `make` called for each row of a list that has come, whenever the page has time. */
export function makeAhead<Row>(rows: readonly Row[], make: (row: Row) => unknown): void {
  if (rows.length < LONG_LIST) return;
  const isMaking = unmade.size > 0;
  unmade.set(make, madeEach(rows, make));
  if (!isMaking) making = makeAll();
}

/** Waits for all that is under way, which then goes on without waiting for the page to be idle. */
export async function allMade(): Promise<void> {
  if (unmade.size === 0) return;
  isHurried = true;
  await making;
}

async function makeAll(): Promise<void> {
  while (unmade.size > 0) {
    await (isHurried ? new Promise(resolve => setTimeout(resolve)) : untilIdle());
    const end = performance.now() + SLICE_MS;
    for (const [make, rest] of unmade) {
      if (isDone(rest, end)) unmade.delete(make);
    }
  }
  isHurried = false;
}

function isDone(rest: Rest, end: number): boolean {
  while (performance.now() < end) {
    if (rest.next().done) return true;
  }
  return false;
}

function* madeEach<Row>(rows: readonly Row[], make: (row: Row) => unknown): Generator<unknown> {
  for (const row of rows) yield make(row);
}
