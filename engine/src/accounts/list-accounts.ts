import type { AccountAddress } from '@zarvo/native-contract/books/accounts/account-addresses';
import type { Account } from '@zarvo/native-contract/books/accounts/accounts';
import { type BooksDatabase, tuples, value } from '@zarvo/service/database';
import { Refusal } from '@zarvo/service/refusal';
import { keptFigure } from '../figures/kept-figures';
import { fillGaps, GAP } from '../figures/written-json';

// The database writes these answers as JSON itself: every save makes every tab ask for all accounts again, and
// 10,000 records of JavaScript would take four times as long. What most saves leave as it is, all but the sums, is kept.

/** Each field with its SQL. */
const ADDRESS_FIELDS: Record<keyof AccountAddress, string> = {
  id: 'id',
  account: 'account',
  address_1: 'address_1',
  address_2: 'address_2',
  place: 'place',
  mandal: 'mandal',
  district: 'district',
  state: 'state',
  state_code: 'state_code',
  pincode: 'pincode',
  phone: 'phone',
  alternate_phone: 'alternate_phone',
  contact_person: 'contact_person',
  default_transport: 'default_transport',
  email: 'email',
  gstin: 'gstin',
  aadhaar: 'aadhaar',
  pan: 'pan',
  licenses: 'json(licenses)',
};

const ADDRESSES = `
  SELECT json_group_array(${jsonObject(ADDRESS_FIELDS)})
  FROM accounts_addresses WHERE account = owner.id`;

type Sum = 'total_debit' | 'total_credit';

const ACCOUNT_FIELDS: Record<Exclude<keyof Account, Sum>, string> = {
  id: 'id',
  salutation: 'salutation',
  legal_name: 'legal_name',
  trade_name: 'trade_name',
  display_name: 'display_name',
  alias: 'alias',
  city: 'city',
  area: 'area',
  phone: 'phone',
  email: 'email',
  pan: 'pan',
  account_type: 'account_type',
  account_group: 'account_group',
  representative: 'representative',
  financial_statement: 'financial_statement',
  opening_balance_type: 'opening_balance_type',
  opening_balance: 'opening_balance / 100.0',
  addresses: `(${ADDRESSES})`,
  default_address_id: "coalesce(default_address_id, '')",
};

const ACCOUNT_OBJECT = jsonObject(ACCOUNT_FIELDS);

const SUMS = `'"total_debit":' || (total(debit) / 100) || ',"total_credit":' || (total(credit) / 100)`;

const NO_SUMS = '"total_debit":0,"total_credit":0';

const SUMS_BY_ACCOUNT = `SELECT account, ${SUMS} FROM ledger_months GROUP BY account`;

const withSums = (sums: string) => `'{' || ${sums} || ',' || substr(${ACCOUNT_OBJECT}, 2)`;

const ACCOUNT = withSums(`(SELECT ${SUMS} FROM ledger_months WHERE account = owner.id)`);

const WITHOUT_SUMS = `
  SELECT CAST('[' || coalesce(group_concat(account, ','), '') || ']' AS BLOB), json_group_array(id)
  FROM (SELECT id, ${withSums(GAP)} AS account FROM accounts_master owner ORDER BY display_name COLLATE NOCASE)`;

/** Every account by name, as the JSON text of the answer. */
export function listAccounts(database: BooksDatabase): Uint8Array {
  const { json, ids } = keptFigure(database, 'accounts without their sums', () => readAccounts(database));
  const sums = new Map(tuples<[account: string, sums: string]>(database, SUMS_BY_ACCOUNT));
  return fillGaps(
    json,
    ids.map(id => sums.get(id) ?? NO_SUMS),
  );
}

/** JSON with a gap for the sums of each of these accounts. */
function readAccounts(database: BooksDatabase): { json: Uint8Array; ids: string[] } {
  const [found] = tuples<[json: Uint8Array, ids: string]>(database, WITHOUT_SUMS);
  return found ? { json: found[0], ids: JSON.parse(found[1]) } : { json: Buffer.from('[]'), ids: [] };
}

/** One account in the same form. */
export function findAccount(database: BooksDatabase, id: string): Uint8Array {
  const sql = `SELECT CAST(${ACCOUNT} AS BLOB) FROM accounts_master owner WHERE id = ?`;
  const account = value<Uint8Array>(database, sql, id);
  if (!account) throw new Refusal(404, 'This account was deleted or merged meanwhile. Choose another.');
  return account;
}

function jsonObject(fields: Record<string, string>): string {
  const parts = Object.entries(fields).map(([name, sql]) => `'${name}', ${sql}`);
  return `json_object(${parts.join(', ')})`;
}
