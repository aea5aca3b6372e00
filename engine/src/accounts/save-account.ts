/*
 * Creates and changes accounts. Both ways build the row with accountRow, which tidies the input
 * and refuses what can't be stored, before anything is written. A change also reads the saved row
 * first, because some rules compare the new values with the old ones. Addresses and the list of
 * places follow once the account itself is written.
 */
import type { AddressFields } from '@zarvo/native-contract/books/accounts/account-addresses';
import type { AccountFields } from '@zarvo/native-contract/books/accounts/accounts';
import { type BooksDatabase, row } from '@zarvo/service/database';
import { Refusal, wrongField } from '@zarvo/service/refusal';
import { singleSpaced } from '@zarvo/values/format';
import { builtLedgerName, normalizePlace } from '@zarvo/values/ledger-name';
import { paise } from '../figures/amounts';
import { updatePlacedAccount } from '../journals/place-account';
import { addPlace } from '../places/places';
import type { Change, Row } from '../writing/change';
import { knownGroup } from './account-group';
import { type Contact, createAddress, leadAddresses } from './save-address';

type SavedAccount = Pick<AccountFields, 'account_group' | 'financial_statement'>;

const LONGEST_NAME = 120;
const STATEMENTS = ['', 'trading', 'profit_loss', 'balance_sheet'];

export function createAccount(
  change: Change,
  { addresses, ...account }: AccountFields & { addresses: AddressFields[] },
): string {
  // The addresses need the id of the new account, so its row comes first.
  const id = change.insert('accounts_master', accountRow(change.database, account));
  for (const address of addresses) createAddress(change, id, address);
  addPlace(change, account.city);
  return id;
}

export function updateAccount(change: Change, id: string, account: AccountFields): void {
  // Must be read before the update overwrites it: leadAddresses gets the old phone and city next
  // to the new ones.
  const saved = row<SavedAccount & Contact>(
    change.database,
    'SELECT account_group, financial_statement, phone, city FROM accounts_master WHERE id = ?',
    id,
  );
  if (!saved) throw new Refusal(404, 'This account was deleted or merged meanwhile. Choose another.');
  updatePlacedAccount(change, id, accountRow(change.database, account, { id, ...saved }));
  leadAddresses(change, id, saved, account);
  // A place that was deleted from the list stays away while accounts that have it are changed otherwise.
  if (account.city !== saved.city) addPlace(change, account.city);
}

/**
 * The saved values let an account keep what it already has, and its id keeps it from clashing with
 * its own name. A new account has neither.
 */
function accountRow(
  database: BooksDatabase,
  account: AccountFields,
  saved: SavedAccount & { id: string } = { id: '', account_group: '', financial_statement: '' },
): Row {
  // A name of blanks only counts as none and is built from the other fields. The limit applies to
  // the result, so 120 characters pass and 121 don't.
  const display_name = singleSpaced(account.display_name) || builtLedgerName(account);
  if (display_name.length > LONGEST_NAME) {
    throw new Refusal(400, `A ledger name has at most ${LONGEST_NAME} characters. Type a shorter one.`);
  }
  refuseTakenName(database, display_name, saved.id);
  if (!row(database, 'SELECT 1 FROM account_types WHERE id = ?', account.account_type)) {
    throw new Refusal(400, 'Choose the type of this account.');
  }
  const { financial_statement } = account;
  // A statement outside the list passes only if the account already had it, so such an account can
  // still be saved with other changes.
  if (!STATEMENTS.includes(financial_statement) && financial_statement !== saved.financial_statement) {
    throw new Refusal(400, 'Choose the statement that shows this account.');
  }
  // The tidied values come after the spread, or the typed ones would replace them. The opening
  // balance arrives in rupees and is stored in paise.
  return {
    ...account,
    display_name,
    area: normalizePlace(account.area),
    representative: normalizePlace(account.representative),
    pan: account.pan.trim().toUpperCase(),
    account_group: knownGroup(database, account.account_group, saved.account_group),
    opening_balance: paise(account.opening_balance),
  };
}

/**
 * Ravi Traders and RAVI TRADERS are the same name here, though SQLite's NOCASE folds only the
 * letters A to Z.
 */
function refuseTakenName(database: BooksDatabase, name: string, own: string): void {
  const sql = 'SELECT 1 FROM accounts_master WHERE display_name = ? COLLATE NOCASE AND id <> ?';
  if (!row(database, sql, name, own)) return;
  throw wrongField('display_name', `Another account already has the ledger name ${name}.`);
}
