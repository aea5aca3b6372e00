import { standoutRow } from '~/kit/grid/standout-row';

/**
 * The look of a line that is no single account, such as the closing stock or the profit: it stands out among the
 * accounts.
 */
export function statementRowClass({ accountId }: { accountId: string }): string | undefined {
  return accountId ? undefined : standoutRow;
}
