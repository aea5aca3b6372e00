import { setImmediate as othersTurn } from 'node:timers/promises';

/** Long work on pages, cut where others may have their turn. */
export type Steps<Result> = Generator<void, Result, void>;

let lastStep: Promise<unknown> = Promise.resolve();

/** For a service that answers others meanwhile: between two of their turns one step is done, whoever else has some. */
export async function inSteps<Result>(work: Steps<Result>): Promise<Result> {
  for (;;) {
    lastStep = lastStep.then(() => othersTurn());
    await lastStep;
    const step = work.next();
    if (step.done) return step.value;
  }
}

/** For a command, which nobody waits for. */
export function atOnce<Result>(work: Steps<Result>): Result {
  for (;;) {
    const step = work.next();
    if (step.done) return step.value;
  }
}
