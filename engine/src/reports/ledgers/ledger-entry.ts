/*
 * Turns what the books hold of an account into the pieces that ledgers are written of: its name
 * and type beside its statement, a posting as an entry, and balances and totals in rupees.
 * Balances come in signed, above zero where they stand in debit, and leave without a sign beside a
 * flag for credit, so a reader needs both. The lookup throws for an account that it can't find;
 * the functions after it only reshape what they are given.
 */
import type {
  BalancedEntry,
  LedgerEntry,
  LedgerTotals,
} from '@zarvo/native-contract/books/reports/ledgers/ledger-entry';
import { type BooksDatabase, row } from '@zarvo/service/database';
import { Refusal } from '@zarvo/service/refusal';
import { type AccountRow, type AccountStatement, accountRows } from '../../figures/account-rows';
import { rupees } from '../../figures/amounts';
import type { Period } from '../../figures/year-bounds';

interface NamedLedger<Row> {
  name: string;
  type: string;
  statement: AccountStatement<Row>;
}

/** The ledger of one account that has to be there. */
export function ledgerOf(database: BooksDatabase, account: string, period: Period): NamedLedger<AccountRow> {
  return namedLedger(database, account, accountRows(database, [account], period));
}

/** The same of postings that were read already. */
export function namedLedger<Row>(
  database: BooksDatabase,
  account: string,
  [statement]: readonly AccountStatement<Row>[],
): NamedLedger<Row> {
  // An inner join: an account whose type has no row is not found, either.
  const found = row<{ name: string; type: string }>(
    database,
    `SELECT display_name AS name, account_types.name AS type
     FROM accounts_master JOIN account_types ON account_types.id = account_type WHERE accounts_master.id = ?`,
    account,
  );
  // An empty list of statements is refused like a missing account, so whoever gets an answer has
  // both the name and the figures.
  if (!found || !statement)
    throw new Refusal(404, 'This account was deleted or merged meanwhile. Choose another.');
  return { ...found, statement };
}

/**
 * A posting with an invoice leads there and leaves `cash_book_id` empty; one without leads to
 * itself by its own id.
 */
export function ledgerEntry(row: AccountRow): LedgerEntry {
  return {
    date: row.date,
    voucher_type: row.document_type,
    voucher_reference: row.voucher_reference,
    particulars: row.particulars,
    narration: row.narration,
    invoice_id: row.invoice ?? '',
    cash_book_id: row.invoice ? '' : row.id,
  };
}

export function withBalance<Entry extends LedgerEntry>(
  entry: Entry,
  { debit, credit, balance }: Pick<AccountRow, 'debit' | 'credit' | 'balance'>,
): Entry & BalancedEntry {
  // A balance of -3000 paise becomes 30 with the flag set; zero counts as debit.
  return {
    ...entry,
    debit: rupees(debit),
    credit: rupees(credit),
    running_balance: rupees(Math.abs(balance)),
    running_balance_is_credit: balance < 0,
  };
}

export function ledgerTotals(name: string, statement: Omit<AccountStatement<unknown>, 'rows'>): LedgerTotals {
  const { account, opening, debit, credit, closing } = statement;
  return {
    account_id: account,
    account_name: name,
    opening_balance: rupees(Math.abs(opening)),
    opening_balance_is_credit: opening < 0,
    total_debit: rupees(debit),
    total_credit: rupees(credit),
    closing_balance: rupees(Math.abs(closing)),
    closing_balance_is_credit: closing < 0,
  };
}
