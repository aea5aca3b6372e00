/*
 * Works out which accounts a report over several ledgers offers and which ledgers it shows. Type
 * and representative narrow the options, and accounts picked one by one take precedence over all
 * that the two would give. The result depends on the arguments alone.
 */
import type { AccountType } from '@zarvo/native-contract/books/accounts/account-types';
import type { Account } from '@zarvo/native-contract/books/accounts/accounts';
import { CUSTOMER_TYPES } from '@zarvo/values/party-types';
import { distinctNames } from '~/kit/report/report-view';
import type { AccountOption } from '~/masters/account-lookup';
import { type MultiLedgerSearch, OTHER_ACCOUNTS } from './route';

type Choice = Pick<MultiLedgerSearch, 'type' | 'rep' | 'accounts'>;

interface ChosenAccounts {
  /** The accounts that can be picked one by one. */
  options: readonly AccountOption[];
  representatives: string[];
  /** The ids of the accounts whose ledgers are shown. */
  accounts: readonly string[];
}

/**
 * These are names of types, while a choice otherwise holds a type's id; typeNames leads from one
 * to the other.
 */
const OTHER_TYPES: ReadonlySet<string> = new Set([
  'Sales',
  'Sales Returns',
  'Purchases',
  'Purchase Returns',
  'Opening Stock',
  'Cash',
  'Bank',
  'Bank(L)',
  'Closing Stock',
]);

export function chooseAccounts(
  options: readonly AccountOption[],
  accounts: readonly Account[],
  types: readonly Pick<AccountType, 'id' | 'name'>[],
  { type, rep, accounts: picked }: Choice,
): ChosenAccounts {
  const typeNames = new Map(types.map(({ id, name }) => [id, name]));
  const representatives = new Map(accounts.map(account => [account.id, representativeOf(account)]));
  const isOfType = ({ typeId }: AccountOption) =>
    !type || (type === OTHER_ACCOUNTS ? OTHER_TYPES.has(typeNames.get(typeId) ?? '') : typeId === type);
  // An option whose value is no account's id has no representative here, and so fits none that is
  // chosen.
  const isOfRepresentative = ({ value }: AccountOption) =>
    !rep || representatives.get(value) === rep.toUpperCase();
  const offered = options.filter(option => isOfType(option) && isOfRepresentative(option));
  // With neither type nor representative chosen nothing is shown, rather than every ledger.
  const all = type || rep ? offered.map(({ value }) => value) : [];
  // Taken from all accounts, not from those offered, so choosing one representative doesn't
  // shorten the list of them.
  const represented = accounts.filter(account =>
    CUSTOMER_TYPES.includes(typeNames.get(account.account_type) ?? ''),
  );
  return {
    options: offered,
    representatives: distinctNames(represented.map(representativeOf)),
    accounts: picked.length ? picked : all,
  };
}

function representativeOf({ representative }: Account): string {
  return representative.trim().toUpperCase();
}
