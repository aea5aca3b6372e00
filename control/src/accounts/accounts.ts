import { row, rows, run, value } from '@zarvo/service/database';
import { matchesPassword, NOBODYS_HASH } from '@zarvo/service/passwords';
import { Refusal, wrongField } from '@zarvo/service/refusal';
import { type Control, type ControlRecords, inOneStep, timeText } from '../control';
import { newId } from '../secrets';

export interface Account {
  id: string;
  email: string;
  name: string;
}

/** An account whose password was given: the one that it had then, as its hash tells. */
export interface ProvedAccount extends Account {
  passwordHash: string;
}

export function hasAccount(control: ControlRecords, email: string): boolean {
  return findByEmail(control, email) !== undefined;
}

const NO_ACCOUNTS =
  'Zarvo’s service here knows no account at all. A new shop begins with “Create a new store”. A second computer opens the books of the first through a service that both reach: whoever looks after your Zarvo finds in docs/service.md how to set it up.';
const WRONG_PASSWORD = 'The email or password is wrong.';

interface PasswordTry {
  email: string;
  password: string;
  /** The network that the call comes from. */
  network: string;
}

export async function accountByPassword(
  control: Control,
  { email, password, network }: PasswordTry,
  refusal = WRONG_PASSWORD,
): Promise<ProvedAccount> {
  if (!value(control.database, 'SELECT 1 FROM accounts')) throw new Refusal(404, NO_ACCOUNTS);
  const { byNetwork, byNetworkAndEmail } = control.passwordTries;
  // Wrong tries count by network, too: if they did by e-mail alone, anybody who knows an owner's address could keep him
  // out.
  const tried = `${network} ${emailKey(email)}`;
  byNetwork.begin(network);
  byNetworkAndEmail.begin(tried);
  const found = findByEmail(control, email);
  const matches = await matchesPassword(password, found?.password_hash ?? NOBODYS_HASH);
  if (!found || !matches) throw wrongField('password', refusal);
  // The network's other wrong tries still count: one's own password mustn't buy more guesses at somebody else's.
  byNetwork.takeBack(network);
  byNetworkAndEmail.forget(tried);
  return { id: found.id, email: found.email, name: found.name, passwordHash: found.password_hash };
}

/**
 * Refuses whoever has given a password that was changed since: to find out that it matches takes a while. It belongs
 * into the same step as what the password is good for.
 */
export function requireSamePassword(
  control: ControlRecords,
  { id, passwordHash }: ProvedAccount,
  refusal = WRONG_PASSWORD,
): void {
  const now = value<string>(control.database, 'SELECT password_hash FROM accounts WHERE id = ?', id);
  if (now !== passwordHash) throw wrongField('password', refusal);
}

export function addAccount(
  control: ControlRecords,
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

interface ListedDevice {
  label: string;
  trade_name: string;
  place: string;
}

/** Sign-ins that still belong to a device. */
export const WITH_DEVICE = `
  SELECT sign_in FROM device_sign_ins JOIN devices ON devices.id = device
  WHERE revoked = 0 AND (sign_in, store) NOT IN (SELECT sign_in, store FROM lost_stores)`;

/**
 * Sets a new password, and answers the devices of the account's companies: they stay signed in, and open the backups
 * also without that. Whoever knew the old password has nothing else left of it. A device that is to stay out is removed
 * afterwards: before, it could still sign in and register anew.
 */
export function changePassword(control: ControlRecords, email: string, passwordHash: string): ListedDevice[] {
  return inOneStep(control, () => {
    const account = setPassword(control, email, passwordHash);
    run(control.database, `DELETE FROM sign_ins WHERE account = ? AND id NOT IN (${WITH_DEVICE})`, account);
    run(control.database, 'UPDATE sign_ins SET needs_device = 1 WHERE account = ?', account);
    return rows<ListedDevice>(
      control.database,
      `SELECT label, trade_name, place
         FROM devices JOIN stores ON stores.id = devices.store JOIN members ON members.store = stores.id
         WHERE account = ? AND revoked = 0 ORDER BY trade_name, stores.id, label`,
      account,
    );
  });
}

/** Answers the account's id. */
export function setPassword(control: ControlRecords, email: string, passwordHash: string): string {
  const changed = 'UPDATE accounts SET password_hash = ? WHERE email = ? RETURNING id';
  return value<string>(control.database, changed, passwordHash, emailKey(email)) ?? '';
}

export function findByEmail(control: ControlRecords, email: string) {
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
