import { runAtOnce, type Steps } from '@zarvo/values/steps';
import { useEffect, useState } from 'react';
import { sameFields } from '../keyboard/unchanged';

/** A list of some thousand lines is made within this time, and drawn only once. */
const AT_ONCE_MS = 12;
/** A key that is pressed meanwhile waits no longer. */
const SLICE_MS = 20;

interface Given<Lines, Choices> {
  readonly lines: Lines;
  readonly choices: Choices;
}

interface Made<Lines, Choices, View> extends Given<Lines, Choices> {
  readonly view: View;
}

interface Making<Lines, Choices, View> extends Given<Lines, Choices> {
  readonly steps: Steps<View>;
}

interface Progress<Lines, Choices, View> {
  /** The last view that is whole. */
  readonly made: Made<Lines, Choices, View>;
  /** The view of the newest choices, where that takes longer. */
  readonly making?: Making<Lines, Choices, View>;
}

interface ShownView<Choices, View> {
  view: View;
  /** The choices by which the view was made. What is said of it goes by these, never by those in the address. */
  shown: Choices;
  /** The view of newer choices comes soon. */
  isLate: boolean;
}

/**
 * What a list shows of its lines by the choices of its screen, such as the text in Find. With 100,000 lines that takes
 * longer than a key may wait, so it is made in steps: until the new view is whole the last one stays, and newer choices
 * end the work for older ones. New lines are shown at once, since nothing of them stands there yet.
 */
export function useViewInSteps<Lines, Choices extends object, View>(
  lines: Lines,
  choices: Choices,
  stepsOf: (lines: Lines, choices: Choices) => Steps<View>,
): ShownView<Choices, View> {
  const [known, setKnown] = useState<Progress<Lines, Choices, View>>(() => ({
    made: { lines, choices, view: runAtOnce(stepsOf(lines, choices)) },
  }));
  let progress = known;
  const newest = known.making ?? known.made;
  if (newest.lines !== lines || !sameFields(newest.choices, choices)) {
    progress = begin(known.made, { lines, choices }, stepsOf);
    setKnown(progress);
  }
  const { made, making } = progress;

  useEffect(() => {
    if (!making) return;
    let turn = setTimeout(function goOn() {
      try {
        const view = runFor(making.steps, SLICE_MS);
        if (view) setKnown({ made: { ...making, view: view.result } });
        else turn = setTimeout(goOn);
      } catch (error) {
        // Thrown while the screen is drawn, it is told as any other error of the screen.
        setKnown(() => {
          throw error;
        });
      }
    });
    return () => clearTimeout(turn);
  }, [making]);
  return { view: made.view, shown: made.choices, isLate: making !== undefined };
}

function begin<Lines, Choices extends object, View>(
  made: Made<Lines, Choices, View>,
  given: Given<Lines, Choices>,
  stepsOf: (lines: Lines, choices: Choices) => Steps<View>,
): Progress<Lines, Choices, View> {
  const { lines, choices } = given;
  if (made.lines === lines && sameFields(made.choices, choices)) return { made };
  const steps = stepsOf(lines, choices);
  if (made.lines !== lines) return { made: { ...given, view: runAtOnce(steps) } };
  const view = runFor(steps, AT_ONCE_MS);
  return view ? { made: { ...given, view: view.result } } : { made, making: { ...given, steps } };
}

/** Goes on with the steps for this time; answers the result once they are done. */
function runFor<Result>(steps: Steps<Result>, ms: number): { result: Result } | undefined {
  const end = performance.now() + ms;
  do {
    const step = steps.next();
    if (step.done) return { result: step.value };
  } while (performance.now() < end);
  return undefined;
}
