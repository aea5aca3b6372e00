/*
 * Tells whether the admin PIN is set and unlocked, and lets it be set, removed, typed, or locked
 * again. Each errand checks what was typed against the company's lock before it returns the
 * function that does the rest, so a wrong PIN throws before the lock is changed or a token opened.
 * Reads and writes work on the same unlocks, which their context carries.
 */
import {
  lockAgain,
  readAdminLock,
  removeAdminPin,
  setAdminPin,
  unlockWithAdminPin,
} from '@zarvo/native-contract/books/admin-lock/admin-lock';
import { type Route, route } from '@zarvo/service/routes';
import type { ReadContext } from '../area';
import { readActor } from '../writing/actor';
import { UNLOCK_IDLE_SECONDS } from '../writing/unlocks';
import { errandRoute, type WriteRoute, writeRoute } from '../writing/write-route';
import { changeLock, followCompanyLock } from './company-lock';
import { checkPin, newPin } from './pin';

export const reads: Route<ReadContext>[] = [
  route(readAdminLock, ({ request, context }) => {
    const { pin } = followCompanyLock(context);
    const secondsLeft = context.unlocks.secondsLeft(readActor(request).unlock, context.now);
    return {
      pin_set: pin !== null,
      unlocked: secondsLeft > 0,
      unlocked_seconds_left: secondsLeft,
    };
  }),
];

export const writes: WriteRoute[] = [
  errandRoute('setAdminPin', setAdminPin, { asksPin: false }, async ({ body, context }) => {
    const { unlocks, now } = context;
    // With no PIN kept, checkPin returns at once, so a first PIN needs no current one. Later the
    // recovery code serves here as well as the PIN.
    await checkPin(followCompanyLock(context), body.current, unlocks.tries, now);
    const { kept, recoveryCode } = await newPin(body.pin);
    return change => {
      changeLock(change, kept, now);
      // Stands after changeLock, so that the unlocks stay as they are where that throws.
      unlocks.endAll();
      return { recovery_code: recoveryCode };
    };
  }),
  errandRoute('removeAdminPin', removeAdminPin, { asksPin: false }, async ({ body, context }) => {
    const { unlocks, now } = context;
    await checkPin(followCompanyLock(context), body.current, unlocks.tries, now);
    return change => {
      changeLock(change, null, now);
      unlocks.endAll();
    };
  }),
  errandRoute('unlock', unlockWithAdminPin, { asksPin: false }, async ({ body, context }) => {
    const { unlocks, now } = context;
    await checkPin(followCompanyLock(context), body.pin, unlocks.tries, now);
    return () => ({ token: unlocks.open(now), idle_seconds: UNLOCK_IDLE_SECONDS });
  }),
  writeRoute('lock', lockAgain, { asksPin: false }, ({ context: { actor, unlocks } }) =>
    unlocks.end(actor.unlock),
  ),
];
