import type { AccountType } from '@zarvo/native-contract/books/accounts/account-types';
import type { Account } from '@zarvo/native-contract/books/accounts/accounts';
import { onceEach } from '@zarvo/values/once-each';
import { isTypeAmong, PARTY_TYPES } from '@zarvo/values/party-types';
import type { PickOption } from '~/kit/choose/fuzzy-search';
import type { LookupColumn } from '~/kit/choose/lookup-rows';
import { optionsByLabel } from '~/kit/choose/option-order';
import { accountName, debitBalance, formatAccountBalance } from './account-rules';

export interface AccountOption extends PickOption {
  /** The account's balance, above zero in debit. */
  balance: number;
  typeId: string;
}

const accountOption = onceEach(
  (account: Account): AccountOption => ({
    value: account.id,
    label: accountName(account),
    description: account.city,
    keywords: joined(account.trade_name, account.legal_name, account.alias, account.city, account.phone),
    balance: debitBalance(account),
    typeId: account.account_type,
  }),
);

/** What a `Lookup` over accounts offers, by name. */
export function accountLookupOptions(accounts: readonly Account[]): AccountOption[] {
  return optionsByLabel(accounts.map(accountOption));
}

/** The types of accounts that bills post to by themselves, and that are seldom chosen by hand. */
const TRADE_TYPES: readonly string[] = [
  'Sales',
  'Sales Returns',
  'Purchases',
  'Purchase Returns',
  'Opening Stock',
  'Closing Stock',
  'Income',
];

/** What an account is chosen for: whom a document is for, or the rows of a voucher. */
type AccountUse = 'party' | 'receipt' | 'payment' | 'journal';

const IS_SELDOM_MEANT: Readonly<Record<AccountUse, (typeName: string) => boolean>> = {
  party: name => !isTypeAmong(PARTY_TYPES, name),
  receipt: name => isTypeAmong([...TRADE_TYPES, 'Expense'], name),
  payment: name => isTypeAmong(TRADE_TYPES, name),
  journal: () => false,
};

/** The ids of those types whose accounts come last of what begins as the typed text does. */
export function typesComingLast(
  types: readonly Pick<AccountType, 'id' | 'name'>[],
  use: AccountUse,
): ReadonlySet<string> {
  return new Set(types.filter(({ name }) => IS_SELDOM_MEANT[use](name)).map(({ id }) => id));
}

const comingLast = onceEach((option: AccountOption): AccountOption => ({ ...option, comesLast: true }));

/** The same list, in which a typed "sal" means Salim in place of Sales. */
export function accountOptionsFor(
  use: AccountUse,
  options: readonly AccountOption[],
  types: readonly Pick<AccountType, 'id' | 'name'>[],
): AccountOption[] {
  const last = typesComingLast(types, use);
  return options.map(option => (last.has(option.typeId) ? comingLast(option) : option));
}

export const accountLookupColumns: readonly LookupColumn<AccountOption>[] = [
  { key: 'account', title: 'Account', width: 'minmax(0, 1fr)', render: option => option.label },
  { key: 'place', title: 'Place', width: '9rem', render: option => option.description },
  {
    key: 'balance',
    title: 'Balance',
    width: '8.5rem',
    align: 'right',
    render: option => option.balance !== 0 && formatAccountBalance(option.balance),
  },
];

/** Says of a name that nobody has where accounts are added, for lookups that add none themselves. */
export const ACCOUNTS_ADDED_IN = 'Head of Accounts (menu 2 A)';

interface PickableRecord {
  id: string;
  display_name?: string;
  trade_name?: string;
  name?: string;
  code?: string;
  gstin?: string;
  place?: string;
  default_address_id?: string;
  account_type?: string;
  addresses?: readonly { id: string; place: string }[];
}

/** Options over accounts or over other records that have addresses; the accounts of some types come last. */
export function recordPickerOptions(
  records: readonly PickableRecord[],
  lastTypes?: ReadonlySet<string>,
): PickOption[] {
  return records.map(record => {
    const { id, display_name, trade_name, name, code, gstin, place, addresses = [] } = record;
    const own = addresses.find(address => address.id === record.default_address_id);
    return {
      value: id,
      label: display_name || trade_name || name || id,
      description: place || own?.place,
      keywords: joined(trade_name, name, code, gstin, place, ...addresses.map(address => address.place)),
      comesLast: lastTypes?.has(record.account_type ?? ''),
    };
  });
}

function joined(...texts: (string | undefined)[]): string {
  return texts.filter(Boolean).join(' ');
}
