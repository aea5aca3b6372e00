/*
 * Draws the onboarding steps on Home from one `OnboardingStatus` and lets a step be opened by a
 * click or by its letter. The panel works out the current step and the done count, then gives each
 * row its place and whether it is current; the row asks the same status whether its step is done,
 * open or lacking something. The order of `FIRST_STEPS` ties this together, since a step's
 * position decides its number, its letter and its mark in the progress bar. Skipping finishes the
 * steps first and then has the onboarding status read again.
 */
import { useQueryClient } from '@tanstack/react-query';
import { useRouter } from '@tanstack/react-router';
import type { OnboardingStatus } from '@zarvo/native-contract/books/onboarding/onboarding';
import type { ReactNode } from 'react';
import { ConfirmAction } from '~/kit/document/confirm-action';
import { CheckIcon } from '~/kit/fields/icons';
import { Kbd, letterShortcutProps } from '~/kit/keyboard/key-hint';
import { KeyLegend } from '~/kit/legend/key-legend';
import { classNames } from '~/kit/theme/class-names';
import { finishFirstSteps, onboardingQuery } from '../first-steps';
import { HomeList, homeRowStyles } from '../home-list';
import { usePageLetters } from '../window-keys';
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

interface FirstStepsPanelProps {
  status: OnboardingStatus;
  /** What stands under the steps, so that it moves nothing when it comes later. */
  children: ReactNode;
}

/** What Home shows to a new company in place of its favourites. */
export function FirstStepsPanel({ status, children }: FirstStepsPanelProps) {
  const router = useRouter();
  const queries = useQueryClient();
  const current = currentFirstStep(status);
  // The heading, the intro text and the letter strings spell out five steps, so a change in the
  // length of `FIRST_STEPS` must be carried into them as well.
  const done = FIRST_STEPS.filter(({ key }) => isStepDone(status, key)).length;
  usePageLetters(letter => {
    // A letter's position is the step's index: C gives 2, the product step. A letter outside A to
    // E gives -1, which finds no step.
    const step = FIRST_STEPS['ABCDE'.indexOf(letter)];
    if (!step || !isStepOpen(status, step.key)) return false;
    // Sends the same address and state as `StepLink`, so the screen can't tell a letter from a
    // click.
    void router.navigate({ href: firstStepAddress(status, step.key), state: { firstStep: step.key } });
    return true;
  });
  const skip = async () => {
    // The status may be read again only once finishing has succeeded. If it fails, the error goes
    // on to `ConfirmAction`, which holds the failure text, and the panel stays.
    await finishFirstSteps();
    await queries.invalidateQueries(onboardingQuery);
  };
  return (
    <>
      <div className={styles.panel}>
        <div className={styles.head}>
          <h2>FIRST STEPS</h2>
          <span>{done} of 5 done</span>
        </div>
        <div aria-hidden="true" className={styles.progress}>
          {FIRST_STEPS.map(step => (
            <span
              key={step.key}
              data-state={isStepDone(status, step.key) ? 'done' : step === current ? 'current' : 'open'}
            />
          ))}
        </div>
        <p>
          Five short steps get your shop ready to make its first bill. Each one opens the screen you will use
          every day, and tells you what to fill in.
        </p>
        <HomeList name="First steps">
          {FIRST_STEPS.map((step, index) => (
            <li key={step.key}>
              <StepRow status={status} step={step} place={index} current={step === current} />
            </li>
          ))}
        </HomeList>
        <div className={styles.skip}>
          <ConfirmAction
            job="delete"
            label="Skip first steps"
            question="Skip the first steps?"
            detail="Home shows your favourite screens instead. Every step stays on the menu: Company Details (8 A), Add account (2 A), Groups (3 C) and New sale (1 F N)."
            confirmLabel="Skip"
            busyLabel="Skipping…"
            failure="Could not skip the first steps. Try again."
            onConfirm={skip}
          />
        </div>
      </div>
      {children}
      <KeyLegend keys={[['jump', 'Open'], 'open', 'move', ['menu', 'Menus']]} />
    </>
  );
}

interface StepRowProps {
  status: OnboardingStatus;
  step: FirstStep;
  /**
   * Counted from zero: place 0 shows the number 1 and the letter A.
   */
  place: number;
  current: boolean;
}

function StepRow({ status, step, place, current }: StepRowProps) {
  const done = isStepDone(status, step.key);
  // Empty for a done step, so the row falls back to the step's usual note.
  const lacks = done ? '' : missingDetails(status, step.key);
  const letter = 'ABCDE'.charAt(place);
  const content = (
    <>
      <span className={styles.number}>{done ? <CheckIcon /> : place + 1}</span>
      <span className={homeRowStyles.text}>
        <b>
          {done && <span className={styles.unseen}>Done: </span>}
          {step.name}
        </b>
        <span className={classNames(homeRowStyles.note, current && lacks && styles.lacking)}>
          {lacks || step.note}
        </span>
      </span>
      <span className={homeRowStyles.screen}>{step.screen}</span>
      <span className={current ? styles.start : styles.badge}>{current ? 'Start' : done && 'Done'}</span>
      <Kbd>{letter}</Kbd>
    </>
  );
  // A step that can't be opened yet is plain text without link or shortcut, in line with the
  // letter handler above, which refuses it too.
  if (!isStepOpen(status, step.key)) {
    return (
      <span aria-disabled="true" className={homeRowStyles.row}>
        {content}
      </span>
    );
  }
  return (
    <StepLink
      status={status}
      step={step.key}
      data-autofocus={current ? '' : undefined}
      className={homeRowStyles.row}
      {...letterShortcutProps(letter)}
      data-shortcut-label={step.name}
    >
      {content}
    </StepLink>
  );
}
