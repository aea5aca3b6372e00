import type { AccountAddress } from '@zarvo/native-contract/books/accounts/account-addresses';
import { type BooksDatabase, rows, value } from '@zarvo/service/database';
import { singleSpaced } from '@zarvo/values/format';
import { groupBy } from '@zarvo/values/group-by';
import { compareCodeOrder } from '@zarvo/values/text-order';
import type { AccountPair } from './mergeable-accounts';

type StoredAddress = Omit<AccountAddress, 'licenses'> & { licenses: string };

/** For each address of the account to remove the one of the kept account that says the same, or null. */
export function sameAddresses(
  database: BooksDatabase,
  { remove, keep }: AccountPair,
): Map<string, string | null> {
  const removedPhone = accountPhone(database, remove);
  const addresses = (account: string, phone: string) =>
    rows<StoredAddress>(
      database,
      'SELECT * FROM accounts_addresses WHERE account = ? ORDER BY id DESC',
      account,
    ).map(address => ({ ...address, phone: address.phone || phone }));
  // The kept account gets the removed one's phone where it has none.
  const ofKept = addresses(keep, accountPhone(database, keep) || removedPhone);
  const kept = groupBy(ofKept, contentOf);
  const ofRemoved = addresses(remove, removedPhone).map(address => {
    // One that says no phone at all says nothing else than the kept one does.
    const same = kept.get(contentOf(address))?.find(({ phone }) => !address.phone || phone === address.phone);
    return [address.id, same?.id ?? null] as const;
  });
  return new Map(ofRemoved);
}

/** An address without a phone of its own has that of its account. */
export function accountPhone(database: BooksDatabase, account: string): string {
  return (value<string>(database, 'SELECT phone FROM accounts_master WHERE id = ?', account) ?? '').trim();
}

/** All but the phone. Case and blanks don't tell two addresses apart, nor does a licence without a number. */
function contentOf({ id: _, account: __, phone: ___, licenses, ...address }: StoredAddress): string {
  const numbers = Object.entries(JSON.parse(licenses) as Record<string, string>).filter(
    ([, number]) => number,
  );
  const texts = [...Object.entries(address), ...numbers.sort(([a], [b]) => compareCodeOrder(a, b))];
  return JSON.stringify(texts.map(([name, text]) => [name, singleSpaced(text).toUpperCase()]));
}
