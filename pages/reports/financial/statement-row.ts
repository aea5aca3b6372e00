import styles from './statement-row.module.css';

/** What is no single account, such as the closing stock or the profit, stands out among the accounts. */
export function statementRowClass({ accountId }: { accountId: string }): string | undefined {
  return accountId ? undefined : styles.result;
}
