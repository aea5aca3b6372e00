import { standoutRow } from '~/kit/grid/standout-row';

/** What is no single account, such as the closing stock or the profit, stands out among the accounts. */
export function statementRowClass({ accountId }: { accountId: string }): string | undefined {
  return accountId ? undefined : standoutRow;
}
