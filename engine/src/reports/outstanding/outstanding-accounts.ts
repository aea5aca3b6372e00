import type { OutstandingAccount } from '@zarvo/native-contract/books/reports/outstanding/outstanding-account';
import { type BooksDatabase, rows } from '@zarvo/service/database';
import { areaLabel } from '@zarvo/values/area-label';
import type { AccountSums } from '../../figures/account-sums';
import { rupees } from '../../figures/amounts';
import { keptFigure } from '../../figures/kept-figures';

/** What a statement says of an account beside its figures. */
export interface NamedAccount
  extends Pick<
    OutstandingAccount,
    'account_id' | 'account_name' | 'phone' | 'account_type' | 'account_group'
  > {
  representative: string;
  area: string;
}

const ACCOUNTS = `
  SELECT accounts_master.id AS account_id, display_name AS account_name, phone,
    account_types.name AS account_type, account_group, trim(representative) AS representative, area, city
  FROM accounts_master JOIN account_types ON account_types.id = account_type
  ORDER BY display_name COLLATE NOCASE`;

/** By name, of these types or all; an area is the label under which reports list a party. */
export function namedAccounts(database: BooksDatabase, types?: readonly string[]): Readonly<NamedAccount>[] {
  const accounts = keptFigure(database, 'accounts by name', () =>
    rows<NamedAccount & { city: string }>(database, ACCOUNTS).map(({ city, ...account }) => ({
      ...account,
      area: areaLabel({ area: account.area, city }),
    })),
  );
  return accounts.filter(({ account_type }) => !types || types.includes(account_type));
}

export function isTradeDebtor({ account_group }: NamedAccount): boolean {
  return account_group.trim().toUpperCase() === 'TRADE DEBTORS';
}

interface MovedAccount extends AccountSums {
  account: NamedAccount;
  closing: number;
}

/** The accounts with their figures in paise; those without opening and movement only if wanted. */
export function movedAccounts(
  accounts: readonly NamedAccount[],
  sums: ReadonlyMap<string, AccountSums>,
  { include_zero }: { include_zero: boolean },
): MovedAccount[] {
  return accounts.flatMap(account => {
    const { opening, debit, credit } = sums.get(account.account_id) ?? { opening: 0, debit: 0, credit: 0 };
    if (!include_zero && !opening && !debit && !credit) return [];
    return { account, opening, debit, credit, closing: opening + debit - credit };
  });
}

/** The account as the statements answer it, with its balances in rupees. */
export function outstandingAccount(
  { representative, area, ...account }: NamedAccount,
  group_name: string,
  balances: { opening: number; closing: number },
): OutstandingAccount {
  return {
    ...account,
    group_name,
    opening: rupees(balances.opening),
    closing: rupees(balances.closing),
  };
}
