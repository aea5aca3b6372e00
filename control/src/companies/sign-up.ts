/*
 * Signs up a company: it finds or adds the account, then writes the store, its first year with a
 * backup of empty books, and the key of the request in one step. Everything that waits, such as
 * hashing and checking a password, comes before that step, and what was learnt about the account
 * earlier is asked again afterwards. A request repeated under its key gets the first answer back
 * instead of a second company.
 */
import { makeEmptyBooks } from '@zarvo/engine/new-books';
import { GSTIN_KNOWN, type NewAccount, type SignedUp } from '@zarvo/native-contract/control/accounts';
import { row, run } from '@zarvo/service/database';
import { hashPassword } from '@zarvo/service/passwords';
import { Refusal, wrongField } from '@zarvo/service/refusal';
import { financialYearProblem } from '@zarvo/values/months';
import {
  type Account,
  accountByPassword,
  addAccount,
  hasAccount,
  requireSamePassword,
} from '../accounts/accounts';
import { type Control, type ControlRecords, inOneStep, timeText } from '../control';
import { settlePortalLogins } from '../gst-portal/gst-portal';
import { newId } from '../secrets';
import { addYear } from './years';

const WRONG_PASSWORD = 'This e-mail has an account already. Give its password to add the company to it.';

interface SignUp {
  /**
   * Marks repeats of one request; it is looked up per account, so two accounts may use the same
   * key.
   */
  key: string;
  /** The network that the sign-up comes from. */
  network: string;
  wanted: NewAccount;
}

export async function signUp(control: Control, { key, network, wanted }: SignUp): Promise<SignedUp> {
  const yearProblem = financialYearProblem(wanted.financial_year);
  // Refused before a password is hashed or the network's count is touched.
  if (yearProblem) throw wrongField('financial_year.end', yearProblem);
  await settlePortalLogins(control);
  const passwordHash = hasAccount(control, wanted.email)
    ? ''
    : await newPasswordHash(control, network, wanted);
  // Whether there is an account is asked again, since the same sign-up, sent twice, may have made it meanwhile.
  const known = hasAccount(control, wanted.email)
    ? await accountByPassword(control, { ...wanted, network }, WRONG_PASSWORD)
    : null;
  // From here on nothing waits, so that nobody else's sign-up comes in between.
  const earlier = known && findSignUp(control, known, key);
  // Has to come before the GSTIN question: a repeated sign-up would otherwise find the very
  // company it made and be refused for it.
  if (earlier) return earlier;
  if (known && wanted.asks_about_gstin) refuseKnownGstin(control, known, wanted.store.gstin);
  // Made ahead of the step, so that books that can't be made leave no account or store behind.
  const books = makeFirstBooks(wanted);
  return inOneStep(control, () => {
    if (known) requireSamePassword(control, known, WRONG_PASSWORD);
    const account = known ?? addAccount(control, { ...wanted, passwordHash });
    const store = addStore(control, account, wanted.store);
    const ledger = addYear(control, store, wanted.financial_year, books);
    // Written in the same step as the company, so a key is known only if its company exists. The
    // ledger is enough, as it leads back to the store.
    run(
      control.database,
      'INSERT INTO sign_ups (account, key, ledger) VALUES (?, ?, ?)',
      account.id,
      key,
      ledger,
    );
    return { store_id: store, ledger_id: ledger, verification_status: 'verified' };
  });
}

function newPasswordHash(control: Control, network: string, { password }: NewAccount): Promise<string> {
  // Counted before the hashing, so a network over its limit is turned away without that work.
  control.newAccounts.begin(network);
  return hashPassword(password);
}

function findSignUp(control: Control, account: Account, key: string): SignedUp | null {
  const found = row<{ id: string; store: string }>(
    control.database,
    'SELECT id, store FROM ledgers WHERE id = (SELECT ledger FROM sign_ups WHERE account = ? AND key = ?)',
    account.id,
    key,
  );
  return found ? { store_id: found.store, ledger_id: found.id, verification_status: 'verified' } : null;
}

/** Companies can't be taken away, and whoever signs up with his own GSTIN may have wanted to sign in. */
function refuseKnownGstin({ database }: Control, { id }: Account, gstin: string): void {
  // Goes by membership and not by ownership, so a company in which the account has another role
  // counts too. The oldest comes first.
  const company = row<{ trade_name: string; place: string }>(
    database,
    `SELECT trade_name, place FROM stores JOIN members ON store = stores.id
     WHERE account = ? AND gstin = ? ORDER BY created_at`,
    id,
    gstin,
  );
  if (!company) return;
  const message = `This account has ${company.trade_name}, ${company.place}, with this GSTIN already: sign in to open it. Save again to create a second company.`;
  // The code lets a page tell this question from other refusals, and the same sentence goes to the
  // GSTIN field. A request without asks_about_gstin skips the question, which is how a second
  // company gets made.
  throw new Refusal(409, message, GSTIN_KNOWN, { 'store.gstin': { message } });
}

function makeFirstBooks({ store, financial_year }: NewAccount): Buffer {
  return makeEmptyBooks({
    name: store.trade_name,
    legalName: store.legal_name,
    place: store.place,
    gstin: store.gstin,
    fyStart: financial_year.start,
    fyEnd: financial_year.end,
  });
}

/**
 * Call this within a step, since its three inserts belong together. The last one needs DISTINCT: a
 * sign-in put out of two companies has two rows, but gets one for the new store.
 */
export function addStore(
  control: ControlRecords,
  owner: Account,
  store: NewAccount['store'],
  id = newId(),
): string {
  run(
    control.database,
    `INSERT INTO stores (id, owner, trade_name, legal_name, place, gstin, created_at)
       VALUES (?, ?, ?, ?, ?, ?, ?)`,
    id,
    owner.id,
    store.trade_name,
    store.legal_name,
    store.place,
    store.gstin,
    timeText(control),
  );
  run(control.database, "INSERT INTO members (account, store, role) VALUES (?, ?, 'owner')", owner.id, id);
  // A sign-in that was put out of one company doesn't open the new one, either: its user has to sign in anew.
  run(
    control.database,
    `INSERT INTO lost_stores (sign_in, store)
       SELECT DISTINCT sign_in, ? FROM lost_stores JOIN sign_ins ON id = sign_in WHERE account = ?`,
    id,
    owner.id,
  );
  return id;
}
