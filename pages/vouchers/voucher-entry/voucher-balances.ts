import type { AccountingVoucherBody, JournalEntry } from '@zarvo/native-contract/books/vouchers/vouchers';
import { toPaise } from '@zarvo/values/rounding';
import type { AccountOption } from '~/masters/account-lookup';
import { entriesOf, type VoucherDraftValue } from './voucher-draft-value';

/**
 * What an account's balance will be once the entry is in the books, debit above zero: by all its rows, in place of
 * what the saved voucher moves already. Null when the account isn't known.
 */
export function balancesAfter(
  value: VoucherDraftValue,
  saved: AccountingVoucherBody | undefined,
  accounts: ReadonlyMap<string, Pick<AccountOption, 'balance'>>,
): (account: string) => number | null {
  return account => {
    const known = accounts.get(account);
    if (!known) return null;
    const moved = movedPaise(entriesOf(value), account) - movedPaise(saved?.journal_entries ?? [], account);
    return (toPaise(known.balance) + moved) / 100;
  };
}

function movedPaise(entries: readonly JournalEntry[], account: string): number {
  return entries
    .filter(entry => entry.account === account)
    .reduce((sum, entry) => sum + toPaise(entry.debit) - toPaise(entry.credit), 0);
}
