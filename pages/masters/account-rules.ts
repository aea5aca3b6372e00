import type { AccountType } from '@zarvo/native-contract/books/accounts/account-types';
import type { Account } from '@zarvo/native-contract/books/accounts/accounts';
import { formatMoney } from '@zarvo/values/format';
import { isTypeAmong } from '@zarvo/values/party-types';
import { roundToPaise } from '@zarvo/values/rounding';
import type { PickOption } from '~/kit/choose/fuzzy-search';
import { optionsOf } from '~/kit/choose/options-of';

type NamedAccount = Pick<Account, 'id' | 'display_name' | 'trade_name' | 'legal_name'>;
type AccountTotals = Pick<
  Account,
  'opening_balance' | 'opening_balance_type' | 'total_debit' | 'total_credit'
>;

export const statementLabels: Readonly<Record<string, string>> = {
  trading: 'Trading account',
  profit_loss: 'Profit & Loss',
  balance_sheet: 'Balance sheet',
};

/** What an account is called in every list. */
export function accountName({ display_name, trade_name, legal_name, id }: NamedAccount): string {
  return display_name || trade_name || legal_name || id;
}

/** An account's balance, above zero in credit. It is worked out here alone, whichever sign a screen needs. */
export function creditBalance(account: AccountTotals): number {
  const opening = Number(account.opening_balance) || 0;
  const side = account.opening_balance_type === 'debit' ? -1 : 1;
  return roundToPaise(account.total_credit - account.total_debit + side * opening) || 0;
}

/** An account's balance, above zero in debit, as pickers, the merge and the day's status count it. */
export function debitBalance(account: AccountTotals): number {
  return -creditBalance(account) || 0;
}

/** A balance as ₹1,23,456.50 Dr above zero, with Cr below it; a dash when it isn't known. */
export function formatAccountBalance(balance: number | null | undefined): string {
  if (balance === null || balance === undefined) return '—';
  return balance ? `${formatMoney(Math.abs(balance))} ${balance > 0 ? 'Dr' : 'Cr'}` : formatMoney(0);
}

/** An account's balance as `formatAccountBalance` writes it; nothing as long as the account isn't there. */
export function accountBalanceText(account: AccountTotals | null | undefined): string {
  return account ? formatAccountBalance(debitBalance(account)) : '';
}

/** Whether accounts of this type usually have an address. */
export function isPartyLikeType(typeName: string): boolean {
  return /customer|supplier|farmer|bank/i.test(typeName);
}

/**
 * The types to choose from, customers first, since most accounts are. A saved type that is no longer listed stays
 * selected.
 */
export function accountTypeOptions(
  types: readonly Pick<AccountType, 'id' | 'name'>[],
  current: string,
): PickOption[] {
  const isUsual = ({ name }: { name: string }) => isTypeAmong(['Customer'], name);
  const options = optionsOf([...types.filter(isUsual), ...types.filter(type => !isUsual(type))]);
  const known = !current || options.some(({ value }) => value === current);
  return known ? options : [{ value: current, label: current }, ...options];
}
