import {
  ADMIN_PIN_PATTERN,
  type AdminLockState,
  lockAgain,
  readAdminLock,
  removeAdminPin,
  setAdminPin,
  unlockWithAdminPin,
  WRONG_PIN_FORM,
} from '@zarvo/native-contract/books/admin-lock/admin-lock';
import { ADMIN_UNLOCK_HEADER } from '@zarvo/native-contract/headers';
import {
  adminUnlockToken,
  clearAdminUnlock,
  extendAdminUnlock,
  setAdminUnlock,
} from '~/runtime/books/admin-unlock';
import { apiBase } from '~/runtime/books/api-base';
import { callBooks } from '~/runtime/books/call-books';

// The page's side of the admin lock: its one unlock follows what the engine answers. None of these calls changes
// the books, so other pages hear nothing of them.

export async function adminLockStatus(): Promise<AdminLockState> {
  const base = apiBase();
  const token = adminUnlockToken(base);
  const state = await callBooks(readAdminLock);
  if (token && state.unlocked) extendAdminUnlock(base, token, state.unlocked_seconds_left);
  else if (token) clearAdminUnlock(token);
  return state;
}

/** Sets the PIN and answers the recovery code, which is shown this once and never kept. */
export async function setPin(pin: string, current: string): Promise<string> {
  const { recovery_code } = await callBooks(setAdminPin, { body: { pin, current }, quiet: true });
  clearAdminUnlock();
  return recovery_code;
}

export async function removePin(current: string): Promise<void> {
  await callBooks(removeAdminPin, { body: { current }, quiet: true });
  clearAdminUnlock();
}

export async function unlock(pin: string): Promise<string> {
  const base = apiBase();
  const { token, idle_seconds } = await callBooks(unlockWithAdminPin, { body: { pin }, quiet: true });
  setAdminUnlock(base, token, idle_seconds);
  return token;
}

export async function lock(): Promise<void> {
  const token = adminUnlockToken(apiBase());
  clearAdminUnlock();
  if (token) await callBooks(lockAgain, { headers: { [ADMIN_UNLOCK_HEADER]: token }, quiet: true });
}

export function newPinProblem(pin: string): string {
  if (pin === '') return 'Type the new PIN.';
  return ADMIN_PIN_PATTERN.test(pin) ? '' : WRONG_PIN_FORM;
}

export function repeatProblem(pin: string, repeat: string): string {
  return repeat === pin ? '' : 'The repeated PIN does not match.';
}
