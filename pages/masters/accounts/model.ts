import type { Account } from '@zarvo/native-contract/books/accounts/accounts';
import { rowMatcher } from '~/kit/choose/fuzzy-search';
import { formatDrCr } from '~/kit/figures/formats';
import type { ColumnTable } from '~/kit/report/list-columns';
import type { ReportLine } from '~/kit/report/report-view';
import { buildVariantView } from '~/kit/report/variant-view';
import { accountName, creditBalance } from '../account-rules';
import { type AccountsSearch, accountsSortKeys } from './route';

export interface AccountRow extends ReportLine {
  account: Account;
  /** The GSTINs of the account's addresses; their places are in `text`. */
  gstins: string;
  findTexts: readonly string[];
}

/** The rows that accounts stand in, here and wherever they are listed whole; without types until these are known. */
export function accountListRows(
  accounts: readonly Account[],
  typeNames: ReadonlyMap<string, string>,
): AccountRow[] {
  return accounts.map(account => {
    const { id, city, account_type, account_group, representative, addresses } = account;
    const name = accountName(account);
    const places = [...new Set(addresses.map(({ place }) => place).filter(Boolean))];
    const gstins = addresses.map(({ gstin }) => gstin).filter(Boolean);
    const found = [id, account.trade_name, account.legal_name, account.phone, account.email, account.alias];
    return {
      kind: 'line',
      id,
      item: '',
      name,
      text: {
        name,
        place: places.join(', ') || city,
        type: typeNames.get(account_type) ?? (typeNames.size ? account_type : ''),
        group: account_group,
        rep: representative,
      },
      figures: { balance: creditBalance(account) },
      account,
      gstins: gstins.join(', '),
      findTexts: [name, ...found, city, account_group, representative, ...gstins, ...places],
    };
  });
}

export function sortAccountRows(
  rows: readonly AccountRow[],
  sort: string,
  table: ColumnTable<AccountRow>,
): AccountRow[] {
  return buildVariantView(rows, { sort, sortKeys: accountsSortKeys, table }).lines;
}

const matchAccounts = rowMatcher(({ findTexts }: AccountRow) => findTexts);

/** The rows that the choices leave. They keep their order, so that typing in Find sorts nothing. */
export function chooseAccountRows(
  sorted: readonly AccountRow[],
  { type, q }: Pick<AccountsSearch, 'type' | 'q'>,
): AccountRow[] {
  return sorted.filter(row => !type || row.account.account_type === type).filter(matchAccounts(q));
}

/** A balance as 250.00 Cr above zero and 250.00 Dr below it; 0.00 alone. */
export function balanceText(balance: number): string {
  return formatDrCr(balance, balance > 0) || '0.00';
}

/** The opening balance, below zero in debit, as balances stand in this list. */
export function creditOpening({ opening_balance, opening_balance_type }: Account): number {
  return opening_balance_type === 'debit' ? -opening_balance : opening_balance;
}
