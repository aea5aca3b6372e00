import * as z from 'zod/mini';
import { endpoint } from '../../endpoint';

/** The code of a refusal that a typed admin PIN lifts. A wrong PIN answers another one. */
export const ADMIN_LOCK_REQUIRED = 'admin_lock_required';

export const ADMIN_PIN_PATTERN = /^[0-9]{4,8}$/;
export const WRONG_PIN_FORM = 'The PIN is 4 to 8 digits.';

const pin = z.string().check(z.regex(ADMIN_PIN_PATTERN, WRONG_PIN_FORM));

/** The PIN or the recovery code; empty while no PIN is set. */
const current = z.string().check(z.maxLength(100));

export interface AdminLockState {
  pin_set: boolean;
  /** Whether the unlock that came with the request is still alive. */
  unlocked: boolean;
  unlocked_seconds_left: number;
}

export const readAdminLock = endpoint('GET', '/api/zarvo/admin-lock', {
  asksWriter: true,
}).answers<AdminLockState>();

export const setAdminPin = endpoint('PUT', '/api/zarvo/admin-lock', {
  body: z.object({ pin, current }),
}).answers<{ recovery_code: string }>();

export const removeAdminPin = endpoint('DELETE', '/api/zarvo/admin-lock', {
  body: z.object({ current }),
}).answers();

export const unlockWithAdminPin = endpoint('POST', '/api/zarvo/admin-lock/unlock', {
  body: z.object({ pin }),
}).answers<{ token: string; idle_seconds: number }>();

export const lockAgain = endpoint('POST', '/api/zarvo/admin-lock/lock').answers();
