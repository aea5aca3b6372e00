import type { AccountType } from '@zarvo/native-contract/books/accounts/account-types';
import type { Account } from '@zarvo/native-contract/books/accounts/accounts';
import { BANK_TYPES, CASH_TYPES } from '@zarvo/values/money-types';
import { onceEach } from '@zarvo/values/once-each';
import { CUSTOMER_TYPES, isTypeAmong, PARTY_TYPES, SUPPLIER_TYPES } from '@zarvo/values/party-types';
import type { CloseRanks, PickOption } from '~/kit/choose/fuzzy-search';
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

/** What an account is chosen for: a document's customer, supplier or either, or the rows of a voucher. */
type AccountUse = 'Customer' | 'Supplier' | 'party' | 'receipt' | 'payment' | 'journal';

/** No document is made out to one of the shop's own accounts, even where its whole name is typed. */
const PARTY_RANKS = { usual: [0, 0, 0], other: [1, 1, 1], own: [2, 2, 2] } as const;
/**
 * In a row, an own account that is seldom meant gives way to those parties alone whose name was begun. By a later word a
 * bank is found before all others, but a partner's capital counts no more than a customer of the same name.
 */
const ROW_RANKS = {
  usual: [0, 0, 3],
  other: [0, 1, 4],
  money: [0, 0, 1],
  own: [0, 0, 3],
  seldom: [0, 2, 4],
} as const;

const RANKS: Readonly<Record<AccountUse, (typeName: string) => CloseRanks | undefined>> = {
  Customer: name => PARTY_RANKS[standing(name, CUSTOMER_TYPES)],
  Supplier: name => PARTY_RANKS[standing(name, SUPPLIER_TYPES)],
  party: name => PARTY_RANKS[standing(name, PARTY_TYPES)],
  receipt: name => ROW_RANKS[standingInRow(name, CUSTOMER_TYPES, [...TRADE_TYPES, 'Expense'])],
  payment: name => ROW_RANKS[standingInRow(name, SUPPLIER_TYPES, TRADE_TYPES)],
  journal: () => undefined,
};

function standing(typeName: string, usual: readonly string[]): 'usual' | 'other' | 'own' {
  if (isTypeAmong(usual, typeName)) return 'usual';
  return isTypeAmong(PARTY_TYPES, typeName) ? 'other' : 'own';
}

function standingInRow(
  typeName: string,
  usual: readonly string[],
  seldom: readonly string[],
): keyof typeof ROW_RANKS {
  if (isTypeAmong(seldom, typeName)) return 'seldom';
  return isTypeAmong([...CASH_TYPES, ...BANK_TYPES], typeName) ? 'money' : standing(typeName, usual);
}

/** The ranks that accounts have among the close matches, by the ids of their types. */
export function ranksByType(
  types: readonly Pick<AccountType, 'id' | 'name'>[],
  use: AccountUse,
): ReadonlyMap<string, CloseRanks | undefined> {
  return new Map(types.map(({ id, name }) => [id, RANKS[use](name)]));
}

const withRanks = onceEach((ranks: CloseRanks) =>
  onceEach((option: AccountOption): AccountOption => ({ ...option, ranks })),
);

/** The same list, in which a typed "sal" means Salim in place of Sales. */
export function accountOptionsFor(
  use: AccountUse,
  options: readonly AccountOption[],
  types: readonly Pick<AccountType, 'id' | 'name'>[],
): AccountOption[] {
  const byType = ranksByType(types, use);
  return options.map(option => {
    const ranks = byType.get(option.typeId);
    return ranks ? withRanks(ranks)(option) : option;
  });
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

/** Options over accounts or over other records that have addresses. */
export function recordPickerOptions(
  records: readonly PickableRecord[],
  ranks?: ReturnType<typeof ranksByType>,
): PickOption[] {
  return records.map(record => {
    const { id, display_name, trade_name, name, code, gstin, place, addresses = [] } = record;
    const own = addresses.find(address => address.id === record.default_address_id);
    return {
      value: id,
      label: display_name || trade_name || name || id,
      description: place || own?.place,
      keywords: joined(trade_name, name, code, gstin, place, ...addresses.map(address => address.place)),
      ranks: ranks?.get(record.account_type ?? ''),
    };
  });
}

function joined(...texts: (string | undefined)[]): string {
  return texts.filter(Boolean).join(' ');
}
