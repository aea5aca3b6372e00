/*
 * Finds and adds accounts in the control database and checks passwords against their hashes.
 * Lookups, inserts and the count of tries by email all use the address as emailKey gives it, so
 * one person can't have two accounts or two counts by typing capitals.
 */
import { row, run } from '@zarvo/service/database';
import { matchesPassword, NOBODYS_HASH } from '@zarvo/service/passwords';
import { wrongField } from '@zarvo/service/refusal';
import { type Control, timeText } from './control';
import { newId } from './secrets';

export interface Account {
  id: string;
  email: string;
  name: string;
}

export function hasAccount(control: Control, email: string): boolean {
  return findByEmail(control, email) !== undefined;
}

interface PasswordTry {
  email: string;
  password: string;
  /** Where it comes from. */
  network: string;
}

export async function accountByPassword(
  control: Control,
  { email, password, network }: PasswordTry,
  refusal = 'The email or password is wrong.',
): Promise<Account> {
  const { byNetwork, byEmail } = control.passwordTries;
  // Both tries are counted before the slow check of the password, so that guesses sent at the same
  // moment can't all slip through before the first one fails.
  byNetwork.begin(network);
  byEmail.begin(emailKey(email));
  const found = findByEmail(control, email);
  // An unknown email is checked against a hash too, and gets the same refusal, so neither the work
  // nor the answer tells whether the account exists.
  const matches = await matchesPassword(password, found?.password_hash ?? NOBODYS_HASH);
  if (!found || !matches) throw wrongField('password', refusal);
  // The network's other tries stay: one's own password mustn't buy more guesses at somebody else's.
  byNetwork.takeBack(network);
  byEmail.forget(emailKey(email));
  return { id: found.id, email: found.email, name: found.name };
}

export function addAccount(
  control: Control,
  account: { email: string; name: string; passwordHash: string },
): Account {
  const added = { id: newId(), email: emailKey(account.email), name: account.name };
  run(
    control.database,
    'INSERT INTO accounts (id, email, name, password_hash, created_at) VALUES (?, ?, ?, ?, ?)',
    added.id,
    added.email,
    added.name,
    account.passwordHash,
    timeText(control),
  );
  return added;
}

function findByEmail(control: Control, email: string) {
  return row<Account & { password_hash: string }>(
    control.database,
    'SELECT id, email, name, password_hash FROM accounts WHERE email = ?',
    emailKey(email),
  );
}

/** People type the same address with and without capitals. */
function emailKey(email: string): string {
  return email.trim().toLowerCase();
}
