import type { TrialBalanceEntry } from '@zarvo/native-contract/books/reports/financial/trial-balance';
import { type BooksDatabase, tuples } from '@zarvo/service/database';
import { accountSums } from '../../figures/account-sums';
import { ACCOUNTS_IN_ORDER } from '../../figures/accounts-in-order';
import { rupees } from '../../figures/amounts';
import type { Period } from '../../figures/year-bounds';

/** Only accounts without any figure stay out. */
export function trialBalance(database: BooksDatabase, period: Period): TrialBalanceEntry[] {
  const accounts = tuples<[id: string, name: string, type: string]>(
    database,
    `SELECT accounts_master.id, display_name, account_types.name ${ACCOUNTS_IN_ORDER}`,
  );
  const sums = accountSums(database, period);
  return accounts.flatMap(([account_id, account_name, account_type]) => {
    const { opening, debit, credit } = sums.get(account_id) ?? { opening: 0, debit: 0, credit: 0 };
    if (!opening && !debit && !credit) return [];
    const closing = opening + debit - credit;
    return {
      account_id,
      account_name,
      account_type,
      period_debit: rupees(debit),
      period_credit: rupees(credit),
      opening_balance: rupees(Math.abs(opening)),
      opening_balance_is_credit: opening < 0,
      closing_balance: rupees(Math.abs(closing)),
      closing_balance_is_credit: closing < 0,
    };
  });
}
