import { Link } from '@tanstack/react-router';
import type { OnboardingStatus } from '@zarvo/native-contract/books/onboarding/onboarding';
import type { ReactNode } from 'react';
import { type FirstStepKey, firstStepAddress } from './steps';

interface StepLinkProps {
  status: OnboardingStatus;
  step: FirstStepKey;
  className?: string | undefined;
  'data-autofocus'?: '' | undefined;
  'data-shortcut-label'?: string;
  children: ReactNode;
}

/** Opens the screen of a first step, which then knows what it was opened for. */
export function StepLink({ status, step, ...rest }: StepLinkProps) {
  return <Link to={firstStepAddress(status, step)} state={{ firstStep: step }} {...rest} />;
}
