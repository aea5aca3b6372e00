/*
 * Builds a complete account from a blank one; changes are spread last and so win over the fixed
 * values.
 */
import type { Account } from '@zarvo/native-contract/books/accounts/accounts';
import { blankAccount } from '../account-entry/account-patch';

export function sampleAccount(changes: Partial<Account> = {}): Account {
  return {
    ...blankAccount,
    id: 'account00000001',
    total_debit: 0,
    total_credit: 0,
    addresses: [],
    default_address_id: '',
    ...changes,
  };
}
