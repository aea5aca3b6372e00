import type { Account } from '@zarvo/native-contract/books/accounts/accounts';
import { onceEach } from '@zarvo/values/once-each';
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
  addresses?: readonly { id: string; place: string }[];
}

/** Options over accounts or over other records that have addresses. */
export function recordPickerOptions(records: readonly PickableRecord[]): PickOption[] {
  return records.map(record => {
    const { id, display_name, trade_name, name, code, gstin, place, addresses = [] } = record;
    const own = addresses.find(address => address.id === record.default_address_id);
    return {
      value: id,
      label: display_name || trade_name || name || id,
      description: place || own?.place,
      keywords: joined(trade_name, name, code, gstin, place, ...addresses.map(address => address.place)),
    };
  });
}

function joined(...texts: (string | undefined)[]): string {
  return texts.filter(Boolean).join(' ');
}
