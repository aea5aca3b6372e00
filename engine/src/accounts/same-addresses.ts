import type { AccountAddress } from '@zarvo/native-contract/books/accounts/account-addresses';
import { type BooksDatabase, rows } from '@zarvo/service/database';
import { singleSpaced } from '@zarvo/values/format';
import { compareCodeOrder } from '@zarvo/values/text-order';
import type { AccountPair } from './mergeable-accounts';

type StoredAddress = Omit<AccountAddress, 'licenses'> & { licenses: string };

/** For each address of the account to remove the one of the kept account that says the same, or null. */
export function sameAddresses(
  database: BooksDatabase,
  { remove, keep }: AccountPair,
): Map<string, string | null> {
  const addresses = (account: string) =>
    rows<StoredAddress>(
      database,
      'SELECT * FROM accounts_addresses WHERE account = ? ORDER BY id DESC',
      account,
    );
  const kept = new Map(addresses(keep).map(address => [contentOf(address), address.id]));
  return new Map(addresses(remove).map(address => [address.id, kept.get(contentOf(address)) ?? null]));
}

/** Case and blanks don't tell two addresses apart, nor does a licence without a number. */
function contentOf({ id: _, account: __, licenses, ...address }: StoredAddress): string {
  const numbers = Object.entries(JSON.parse(licenses) as Record<string, string>).filter(
    ([, number]) => number,
  );
  const texts = [...Object.entries(address), ...numbers.sort(([a], [b]) => compareCodeOrder(a, b))];
  return JSON.stringify(texts.map(([name, text]) => [name, singleSpaced(text).toUpperCase()]));
}
