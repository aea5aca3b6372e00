import * as z from 'zod/mini';
import { endpoint } from '../../endpoint';

/** How far a new company is on its way to the first printed bill. */
export interface OnboardingStatus {
  /** Until the first steps are finished or skipped. */
  active: boolean;
  steps: Record<'details' | 'account' | 'item' | 'bill' | 'finished', boolean>;
  /** The bill books are set up. */
  books: boolean;
  /** The id of the first sale bill; empty while there is none. */
  first_bill: string;
  /** The company particulars that are still to be filled in. */
  missing: string[];
  /** What a shop can sell, to choose from before the books are set up. */
  categories: string[];
}

export const readOnboarding = endpoint('GET', '/api/zarvo/onboarding').answers<{ data: OnboardingStatus }>();

/** Makes a sale, a purchase and two return books for each category, and all else that first documents need. */
export const setUpBooks = endpoint('POST', '/api/zarvo/onboarding/books', {
  body: z.object({ categories: z.array(z.string()).check(z.minLength(1, 'Choose what the shop sells.')) }),
}).answers();

export const finishOnboarding = endpoint('POST', '/api/zarvo/onboarding/finish').answers();
