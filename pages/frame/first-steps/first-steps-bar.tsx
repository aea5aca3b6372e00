/*
 * A bar that shows how far a new company is and leads it on to the current step. `FirstStepsBar`
 * reads the onboarding status and renders `Bar` while there is a current step and the screen isn't
 * Home. `Bar` draws the steps and offers one action, by button or by key: going to the step's
 * screen or, once on the screen of the `view` step, finishing. Progress comes from the query
 * alone; nothing here marks a step as done.
 */
import { useQueryClient } from '@tanstack/react-query';
import { Link, useRouter, useRouterState } from '@tanstack/react-router';
import type { OnboardingStatus } from '@zarvo/native-contract/books/onboarding/onboarding';
import { useEffect, useState } from 'react';
import { Button } from '~/kit/fields/button';
import { CheckIcon } from '~/kit/fields/icons';
import { KeyHint, shortcutProps } from '~/kit/keyboard/key-hint';
import { classNames } from '~/kit/theme/class-names';
import { toast } from '~/kit/toast/toast';
import { errorMessage } from '~/runtime/books/api-error';
import { finishFirstSteps, onboardingQuery, useOnboarding } from '../first-steps';
import { useFrameKey } from '../window-keys';
import styles from './first-steps.module.css';
import { StepLink } from './step-link';
import {
  currentFirstStep,
  FIRST_STEPS,
  type FirstStep,
  firstStepAddress,
  isStepDone,
  isStepOpen,
  missingDetails,
} from './steps';

/** Leads a new company from screen to screen until its first bill is printed. */
export function FirstStepsBar() {
  const path = useRouterState({ select: state => state.location.pathname });
  const queries = useQueryClient();
  const { data: status } = useOnboarding();
  const step = status && currentFirstStep(status);
  const active = status?.active ?? false;
  // biome-ignore lint/correctness/useExhaustiveDependencies: every other screen may have brought a step further
  useEffect(() => {
    // Has the status fetched again after each change of screen, even if it is younger than its
    // stale time. Once `active` is false, moving about causes no more of these calls.
    if (active) void queries.invalidateQueries(onboardingQuery);
  }, [path, active, queries]);
  return step && path !== '/' ? <Bar status={status} step={step} path={path} /> : null;
}

function Bar({ status, step, path }: { status: OnboardingStatus; step: FirstStep; path: string }) {
  const router = useRouter();
  const queries = useQueryClient();
  const [finishing, setFinishing] = useState(false);
  const href = firstStepAddress(status, step.key);
  const here = path === href;
  // On the step's own screen this text, if there is one, takes the place of the step's usual
  // direction and changes the style of the line.
  const lacks = missingDetails(status, step.key);

  const finish = async () => {
    // Disabling the button doesn't stop the frame key, which calls the same function, so a second
    // press is turned away here.
    if (finishing) return;
    setFinishing(true);
    try {
      await finishFirstSteps();
      // The order matters: asked before the finish is stored, the status would still be the old
      // one. Waiting for it also means that Home opens with the new one.
      await queries.invalidateQueries(onboardingQuery);
      toast.success('First steps done. Home now shows your favourites.');
      await router.navigate({ to: '/' });
    } catch (error) {
      toast.error(errorMessage(error));
    }
    // Reached after an error too, so that the user can try again.
    setFinishing(false);
  };
  // On the screen of a step other than `view` this does nothing, and the button isn't shown there
  // either: such a step goes on when its screen has saved.
  const goOn = () => {
    // The key of the step travels in the history state, from which the opened screen can read what
    // it was opened for.
    if (!here) void router.navigate({ href, state: { firstStep: step.key } });
    else if (step.key === 'view') void finish();
  };
  useFrameKey('firstSteps', goOn);

  return (
    <section aria-label="First steps" className={styles.bar}>
      <Link to="/" className={styles.title}>
        FIRST STEPS
      </Link>
      <ol className={styles.steps}>
        {FIRST_STEPS.map((each, index) => {
          const done = isStepDone(status, each.key);
          // Compared by identity, as `indexOf` does further down, so `step` has to be the very
          // object from `FIRST_STEPS`; a copy would leave no step marked and be counted as step 0.
          const current = each === step;
          const text = (
            <>
              {done ? <CheckIcon /> : <b>{index + 1}</b>} {each.name}
            </>
          );
          // A step is a link only if it is open and not the current one, which the button leads
          // to. The hidden `Done` says in words what the tick shows, as the icon replaces the
          // number.
          return (
            <li key={each.key} aria-current={current ? 'step' : undefined}>
              {done && <span className={styles.unseen}>Done</span>}
              {isStepOpen(status, each.key) && !current ? (
                <StepLink status={status} step={each.key}>
                  {text}
                </StepLink>
              ) : (
                text
              )}
            </li>
          );
        })}
      </ol>
      <span role="status" className={classNames(styles.direction, here && lacks && styles.lacking)}>
        {here && (
          <b className={styles.place}>
            Step {FIRST_STEPS.indexOf(step) + 1} of {FIRST_STEPS.length}: {step.name}
          </b>
        )}
        {here ? lacks || step.direction : `Next: ${step.name}`}
      </span>
      {(!here || step.key === 'view') && (
        <Button
          size="small"
          look="primary"
          disabled={finishing}
          onClick={goOn}
          {...shortcutProps('firstSteps')}
        >
          {here ? (finishing ? 'Finishing…' : 'Finish') : 'Go to it'} <KeyHint job="firstSteps" />
        </Button>
      )}
    </section>
  );
}
