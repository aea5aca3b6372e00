import type { MergedDetails } from '@zarvo/native-contract/books/accounts/account-merge';
import { type BooksDatabase, row } from '@zarvo/service/database';
import type { AccountPair } from './mergeable-accounts';

/** Its statement isn't among them: empty, it is that of the account's type. */
const DETAILS = [
  'trade_name',
  'city',
  'area',
  'phone',
  'email',
  'pan',
  'account_group',
  'representative',
] as const satisfies readonly (keyof MergedDetails)[];

type Details = Record<(typeof DETAILS)[number], string>;

/** What the account to remove has and the kept one lacks. */
export function lackingDetails(database: BooksDatabase, { remove, keep }: AccountPair): MergedDetails {
  const read = (id: string) =>
    row<Details>(database, `SELECT ${DETAILS.join(', ')} FROM accounts_master WHERE id = ?`, id);
  const [removed, kept] = [read(remove), read(keep)];
  const lacking = DETAILS.filter(field => removed?.[field].trim() && !kept?.[field].trim());
  return Object.fromEntries(lacking.map(field => [field, removed?.[field]]));
}
