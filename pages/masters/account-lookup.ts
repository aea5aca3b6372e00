import type { AccountType } from '@zarvo/native-contract/books/accounts/account-types';
import type { Account } from '@zarvo/native-contract/books/accounts/accounts';
import { BANK_TYPES, CASH_TYPES } from '@zarvo/values/money-types';
import { onceEach } from '@zarvo/values/once-each';
import { CUSTOMER_TYPES, isTypeAmong, PARTY_TYPES, SUPPLIER_TYPES } from '@zarvo/values/party-types';
import type { CloseRanks, Fit, PickOption } from '~/kit/choose/fuzzy-search';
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

/** What an account is to a row of a receipt or payment: one of the usual ones, another party, or the shop's own. */
type Standing = 'usual' | 'party' | 'money' | 'own' | 'seldom';

/** In such a row, typed letters mean the first of these that they find. */
const ROW_ORDER: readonly (readonly [fit: Fit, ...accounts: Standing[]])[] = [
  ['whole', 'usual', 'money', 'own'],
  ['whole', 'party', 'seldom'],
  ['begun', 'usual', 'money', 'own'],
  ['begun', 'party'],
  ['later', 'money'],
  ['begun', 'seldom'],
  ['later', 'usual', 'party'],
  // A partner's capital is often called as a customer is.
  ['later', 'own', 'seldom'],
];

const RANKS: Readonly<Record<AccountUse, (type: Pick<AccountType, 'name'>) => CloseRanks | undefined>> = {
  Customer: onceEach(({ name }) => ranksOfParty(name, CUSTOMER_TYPES)),
  Supplier: onceEach(({ name }) => ranksOfParty(name, SUPPLIER_TYPES)),
  party: onceEach(({ name }) => ranksOfParty(name, PARTY_TYPES)),
  receipt: onceEach(({ name }) => ranksInRow(name, CUSTOMER_TYPES, [...TRADE_TYPES, 'Expense'])),
  payment: onceEach(({ name }) => ranksInRow(name, [...SUPPLIER_TYPES, 'Expense'], TRADE_TYPES)),
  journal: () => undefined,
};

/** No document is made out to one of the shop's own accounts, even where its whole name is typed. */
function ranksOfParty(typeName: string, usual: readonly string[]): CloseRanks {
  const rank = isTypeAmong(usual, typeName) ? 0 : isTypeAmong(PARTY_TYPES, typeName) ? 1 : 2;
  return { whole: rank, begun: rank, later: rank };
}

function ranksInRow(typeName: string, usual: readonly string[], seldom: readonly string[]): CloseRanks {
  const standings: readonly (readonly [Standing, readonly string[]])[] = [
    ['usual', usual],
    ['party', PARTY_TYPES],
    ['money', [...CASH_TYPES, ...BANK_TYPES]],
    ['seldom', seldom],
  ];
  const [standing] = standings.find(([, types]) => isTypeAmong(types, typeName)) ?? ['own'];
  const rank = (wanted: Fit) =>
    ROW_ORDER.findIndex(([fit, ...accounts]) => fit === wanted && accounts.includes(standing));
  return { whole: rank('whole'), begun: rank('begun'), later: rank('later') };
}

/** The ranks that accounts have among the close matches, by the ids of their types. */
export function ranksByType(
  types: readonly Pick<AccountType, 'id' | 'name'>[],
  use: AccountUse,
): ReadonlyMap<string, CloseRanks | undefined> {
  return new Map(types.map(type => [type.id, RANKS[use](type)]));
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
