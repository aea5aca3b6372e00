import { randomInt } from 'node:crypto';
import { ADMIN_PIN_PATTERN } from '@zarvo/native-contract/books/admin-lock/admin-lock';
import type { BooksDatabase } from '@zarvo/service/database';
import { hashPassword, matchesPassword } from '@zarvo/service/passwords';
import { Refusal } from '@zarvo/service/refusal';
import { readSetting, writeSetting } from '../settings';
import type { Change } from '../writing/change';
import type { PinTries } from '../writing/pin-tries';

const SETTING = 'admin_lock';

/** Without the letters and digits that look alike on paper. */
const CODE_ALPHABET = 'ABCDEFGHJKMNPQRSTUVWXYZ23456789';
const CODE_GROUPS = 3;
const CODE_GROUP_LENGTH = 4;

interface KeptPin {
  pin: string;
  recovery: string;
}

export function isPinSet(database: BooksDatabase): boolean {
  return readPin(database) !== null;
}

/** Takes the PIN or the recovery code, which tell themselves apart by their form. */
export async function checkPin(
  database: BooksDatabase,
  typed: string,
  tries: PinTries,
  now: Date,
): Promise<void> {
  const kept = readPin(database);
  if (!kept) return;
  tries.begin(now);
  const matches = ADMIN_PIN_PATTERN.test(typed)
    ? await matchesPassword(typed, kept.pin)
    : await matchesPassword(plainCode(typed), kept.recovery);
  if (!matches) throw new Refusal(403, 'This is not the admin PIN.', 'admin_pin_wrong');
  tries.succeeded();
}

/** The recovery code goes to the user once and is kept as a hash only. */
export async function newPin(pin: string): Promise<{ kept: KeptPin; recoveryCode: string }> {
  const recoveryCode = Array.from({ length: CODE_GROUPS }, randomGroup).join('-');
  const [pinHash, recovery] = await Promise.all([hashPassword(pin), hashPassword(plainCode(recoveryCode))]);
  return { kept: { pin: pinHash, recovery }, recoveryCode };
}

export function keepPin(change: Change, kept: KeptPin | null): void {
  writeSetting(change, SETTING, kept);
}

function readPin(database: BooksDatabase): KeptPin | null {
  return readSetting<KeptPin>(database, SETTING);
}

function randomGroup(): string {
  return Array.from({ length: CODE_GROUP_LENGTH }, () => CODE_ALPHABET[randomInt(CODE_ALPHABET.length)]).join(
    '',
  );
}

function plainCode(typed: string): string {
  return typed.replace(/[\s-]/g, '').toUpperCase();
}
