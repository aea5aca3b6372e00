import type { Account } from '@zarvo/native-contract/books/accounts/accounts';
import type { StockItem } from '@zarvo/native-contract/books/items/items';
import type { TrialBalanceEntry } from '@zarvo/native-contract/books/reports/financial/trial-balance';

/** Reads an answer below `/api/zarvo/`. */
export type ReadBooks = <Answer>(path: string) => Promise<Answer>;

/**
 * Reads the units on hand of a shop's only item, what the parties named owe (below zero what the shop owes them), and
 * by how much the trial balance fails to balance.
 */
export async function shopFigures<Party extends string>(read: ReadBooks, parties: Record<Party, string>) {
  const [[item], accounts, trial] = await Promise.all([
    read<StockItem[]>('items'),
    read<Account[]>('accounts'),
    read<{ data: { entries: TrialBalanceEntry[] } }>(
      'financial-reports/trial-balance?start_date=2026-04-01&end_date=2027-03-31',
    ),
  ]);
  const paise = trial.data.entries.map(
    ({ closing_balance, closing_balance_is_credit }) =>
      Math.round(closing_balance * 100) * (closing_balance_is_credit ? -1 : 1),
  );
  const owed = Object.entries<string>(parties).map(([party, name]) => {
    const account = accounts.find(({ legal_name }) => legal_name === name);
    return [party, Math.round(((account?.total_debit ?? 0) - (account?.total_credit ?? 0)) * 100) / 100];
  });
  return {
    stock: item?.quantity_on_hand,
    ...Object.fromEntries(owed),
    difference: paise.reduce((sum, amount) => sum + amount, 0),
  };
}
