import { setImmediate as othersTurn } from 'node:timers/promises';

/** Long work on pages, cut where others may have their turn. */
export type Steps<Result> = Generator<void, Result, void>;

/** All such work together may hold up other calls so long at a time. */
const TURN_MS = 10;

let turnEndsAt = 0;
let lastStep: Promise<void> = Promise.resolve();

/** Does the work of a service, which answers others between the steps. */
export async function inSteps<Result>(work: Steps<Result>): Promise<Result> {
  for (;;) {
    lastStep = lastStep.then(untilOursAgain);
    await lastStep;
    const step = work.next();
    if (step.done) return step.value;
  }
}

async function untilOursAgain(): Promise<void> {
  if (performance.now() < turnEndsAt) return;
  await othersTurn();
  turnEndsAt = performance.now() + TURN_MS;
}

/** Does the work of a command in one go, since nobody waits for its process. */
export function atOnce<Result>(work: Steps<Result>): Result {
  for (;;) {
    const step = work.next();
    if (step.done) return step.value;
  }
}
