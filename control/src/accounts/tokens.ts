/*
 * Signs accounts in and recognises them again by tokens, of which the database keeps only the
 * hash. A sign-in can hold several tokens, since issuing another leaves the earlier ones valid
 * until they expire. A lookup goes from the token's hash through its sign-in to the account.
 */
import type { SignedIn } from '@zarvo/native-contract/control/accounts';
import { row, run } from '@zarvo/service/database';
import { type Control, inOneStep, timeText } from '../control';
import { newId, newSecret, secretHash } from '../secrets';
import { type Account, type ProvedAccount, requireSamePassword } from './accounts';

/** Pages renew a token in its last 48 hours; much less than this, and they would renew it all the time. */
export const TOKEN_LIFE_MS = 14 * 24 * 3_600_000;

/** Expired tokens open nothing, but count again once a clock that ran ahead is put right. */
const EXPIRED_TOKENS_STAY_MS = 30 * 24 * 3_600_000;

export interface SignIn {
  id: string;
  account: Account;
}

export function beginSignIn(control: Control, account: ProvedAccount): SignedIn {
  return inOneStep(control, () => {
    // Checked in the same step as the insert, so a password changed since it was matched cannot
    // still yield a sign-in.
    requireSamePassword(control, account);
    const id = newId();
    run(control.database, 'INSERT INTO sign_ins (id, account) VALUES (?, ?)', id, account.id);
    return issueToken(control, { id, account });
  });
}

export function issueToken(control: Control, signIn: SignIn): SignedIn {
  const expiresAt = timeText(control, TOKEN_LIFE_MS);
  // Shaped like a JWT, but with a secret in the signature's place: findSignIn hashes the whole
  // string and never reads the claims. The exp claim is rounded down to whole seconds, so 10.9
  // becomes 10 and is never later than expires_at.
  const token = [
    encode({ typ: 'zarvo' }),
    encode({ sub: signIn.account.id, exp: Math.floor(Date.parse(expiresAt) / 1000) }),
    newSecret(),
  ].join('.');
  run(
    control.database,
    'INSERT INTO tokens (hash, sign_in, expires_at) VALUES (?, ?, ?)',
    secretHash(token),
    signIn.id,
    expiresAt,
  );
  return { token, record: { id: signIn.account.id, email: signIn.account.email } };
}

export function findSignIn(control: Control, token: string): SignIn | null {
  const found = row<Account & { sign_in: string }>(
    control.database,
    `SELECT a.id, a.email, a.name, s.id AS sign_in
       FROM tokens t JOIN sign_ins s ON s.id = t.sign_in JOIN accounts a ON a.id = s.account
       WHERE t.hash = ? AND t.expires_at > ?`,
    secretHash(token),
    timeText(control),
  );
  if (!found) return null;
  const { sign_in: id, ...account } = found;
  return { id, account };
}

export function forgetExpired(control: Control): void {
  inOneStep(control, () => {
    run(
      control.database,
      'DELETE FROM tokens WHERE expires_at <= ?',
      timeText(control, -EXPIRED_TOKENS_STAY_MS),
    );
    // Runs after the tokens are deleted, so a sign-in goes together with its last one.
    run(
      control.database,
      'DELETE FROM sign_ins WHERE NOT EXISTS (SELECT 1 FROM tokens WHERE sign_in = sign_ins.id)',
    );
  });
}

function encode(value: unknown): string {
  return Buffer.from(JSON.stringify(value)).toString('base64url');
}
