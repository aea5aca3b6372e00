import { type BooksDatabase, values } from '@zarvo/service/database';

/** In SQL over accounts and their types: an account's own field "Statement" goes before that of its type. */
export const STATEMENT = `
  iif(financial_statement IN ('trading', 'profit_loss', 'balance_sheet'), financial_statement, statement)`;

/** Those of some accounts, by their ids, that stand in the balance sheet. */
export function balanceSheetAccounts(
  database: BooksDatabase,
  accounts: readonly (string | null)[],
): ReadonlySet<string> {
  const found = values<string>(
    database,
    `SELECT account.id FROM accounts_master account JOIN account_types type ON type.id = account_type
     WHERE account.id IN (SELECT value FROM json_each(?)) AND ${STATEMENT} = 'balance_sheet'`,
    JSON.stringify(accounts),
  );
  return new Set(found);
}
