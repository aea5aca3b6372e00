/*
 * Connects the three onboarding paths with the functions for the first steps. Reading gets the
 * database alone, while setting up books and finishing work through a Change, and neither asks for
 * a PIN.
 */
import {
  finishOnboarding,
  readOnboarding,
  setUpBooks,
} from '@zarvo/native-contract/books/onboarding/onboarding';
import { type Route, route } from '@zarvo/service/routes';
import type { ReadContext } from '../area';
import { type WriteRoute, writeRoute } from '../writing/write-route';
import { finishFirstSteps, firstSteps, setUpFirstBooks } from './first-steps';

export const reads: Route<ReadContext>[] = [
  route(readOnboarding, ({ context }) => ({ data: firstSteps(context.database) })),
];

export const writes: WriteRoute[] = [
  writeRoute('setUpBooks', setUpBooks, { asksPin: false }, ({ body, context }) =>
    setUpFirstBooks(context.change, body.categories),
  ),
  writeRoute('finishOnboarding', finishOnboarding, { asksPin: false }, ({ context }) =>
    finishFirstSteps(context.change),
  ),
];
