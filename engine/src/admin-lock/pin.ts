import { randomInt } from 'node:crypto';
import { ADMIN_PIN_PATTERN } from '@zarvo/native-contract/books/admin-lock/admin-lock';
import { hashPassword, matchesPassword } from '@zarvo/service/passwords';
import type { PinTries } from '@zarvo/service/pin-tries';
import { Refusal } from '@zarvo/service/refusal';
import type { KeptPin, Lock } from './company-lock';

/** Without the letters and digits that look alike on paper. */
const CODE_ALPHABET = 'ABCDEFGHJKMNPQRSTUVWXYZ23456789';
const CODE_GROUPS = 3;
const CODE_GROUP_LENGTH = 4;

export async function checkPin(lock: Lock, typed: string, tries: PinTries, now: Date): Promise<void> {
  if (!lock.pin) return;
  tries.begin(now);
  if (!(await opensLock(lock, typed))) throw wrongPin();
  tries.succeeded();
}

/** Takes the PIN or the recovery code, which tell themselves apart by their form. */
export async function opensLock({ pin: kept }: Lock, typed: string): Promise<boolean> {
  if (!kept) return true;
  return ADMIN_PIN_PATTERN.test(typed)
    ? matchesPassword(typed, kept.pin)
    : matchesPassword(plainCode(typed), kept.recovery);
}

export function wrongPin(): Refusal {
  return new Refusal(403, 'This is not the admin PIN.', 'admin_pin_wrong');
}

/** The recovery code goes to the user once and is kept as a hash only. */
export async function newPin(pin: string): Promise<{ kept: KeptPin; recoveryCode: string }> {
  const recoveryCode = Array.from({ length: CODE_GROUPS }, randomGroup).join('-');
  const [pinHash, recovery] = await Promise.all([hashPassword(pin), hashPassword(plainCode(recoveryCode))]);
  return { kept: { pin: pinHash, recovery }, recoveryCode };
}

function randomGroup(): string {
  return Array.from({ length: CODE_GROUP_LENGTH }, () => CODE_ALPHABET[randomInt(CODE_ALPHABET.length)]).join(
    '',
  );
}

function plainCode(typed: string): string {
  return typed.replace(/[\s-]/g, '').toUpperCase();
}
