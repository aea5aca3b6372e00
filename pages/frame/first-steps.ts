import { queryOptions, useQuery, useQueryClient } from '@tanstack/react-query';
import { useRouter, useRouterState } from '@tanstack/react-router';
import { finishOnboarding, readOnboarding } from '@zarvo/native-contract/books/onboarding/onboarding';
import { useRef } from 'react';
import { callBooks } from '~/runtime/books/call-books';
import { hasOpenBooks, isReadOnlyRuntime } from '~/runtime/session/runtime-config';
import { useRuntime } from '~/runtime/session/runtime-provider';
import {
  currentFirstStep,
  FIRST_STEPS,
  type FirstStepKey,
  firstStepAddress,
  isStepDone,
} from './first-steps/steps';

// What the screens of the first steps need. The engine alone knows how far a company is.

declare module '@tanstack/history' {
  interface HistoryState {
    /** The first step that the screen was opened for. */
    firstStep?: FirstStepKey;
  }
}

const STALE_MS = 5_000;

export const onboardingQuery = queryOptions({
  queryKey: ['onboarding'],
  queryFn: async asking => (await callBooks(readOnboarding, { asking })).data,
  staleTime: STALE_MS,
});

export function useOnboarding() {
  const config = useRuntime();
  return useQuery({ ...onboardingQuery, enabled: hasOpenBooks(config) && !isReadOnlyRuntime(config) });
}

export function finishFirstSteps(): Promise<void> {
  return callBooks(finishOnboarding);
}

/** The first step that the screen was opened for. */
export function useFirstStepState(): FirstStepKey | undefined {
  return useRouterState({ select: state => state.location.state.firstStep });
}

/**
 * For the screen of a first step, to call after it has saved: goes on to the next step and answers true, or answers
 * false when this wasn't the step in question.
 */
export function useNextFirstStep(key: FirstStepKey): () => Promise<boolean> {
  const router = useRouter();
  const queries = useQueryClient();
  const { data: status } = useOnboarding();
  const armed = useRef(false);
  if (status && currentFirstStep(status)?.key === key) armed.current = true;

  return async () => {
    if (!armed.current) return false;
    const { pathname } = router.latestLocation;
    try {
      const latest = await queries.fetchQuery({ ...onboardingQuery, staleTime: 0 });
      const next = currentFirstStep(latest);
      if (!next || !isStepDone(latest, key) || placeOf(next.key) <= placeOf(key)) return false;
      armed.current = false;
      // Whoever has chosen another screen meanwhile stays there.
      if (router.latestLocation.pathname !== pathname) return true;
      await router.navigate({
        href: firstStepAddress(latest, next.key),
        state: { firstStep: next.key },
        // Going back from the saved bill must not open an empty one, which it therefore replaces.
        replace: key === 'bill',
      });
      return true;
    } catch {
      return false;
    }
  };
}

function placeOf(key: FirstStepKey): number {
  return FIRST_STEPS.findIndex(step => step.key === key);
}
