/** How long the page may be kept from drawing and from keys. */
const SLICE_MS = 8;

/** Runs a long calculation in slices, between which the page draws, answers keys and may tell how far it is. */
export async function runInSlices<Progress, Result>(
  steps: Generator<Progress, Result>,
  tell: (progress: Progress) => void = () => undefined,
): Promise<Result> {
  let sliceStart = performance.now();
  let step = steps.next();
  while (!step.done) {
    if (performance.now() - sliceStart > SLICE_MS) {
      tell(step.value);
      await nextTurn();
      sliceStart = performance.now();
    }
    step = steps.next();
  }
  return step.value;
}

export function nextTurn(): Promise<void> {
  return new Promise(resolve => setTimeout(resolve));
}
