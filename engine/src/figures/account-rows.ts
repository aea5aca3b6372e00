import { type BooksDatabase, rows } from '@zarvo/service/database';
import type { Period } from './year-bounds';

/** One posting with what its voucher tells, in paise. */
export interface LedgerEntry {
  id: string;
  account: string;
  date: string;
  entry: number;
  position: number;
  debit: number;
  credit: number;
  narration: string;
  subaccount_name: string;
  category_id: string | null;
  company_name: string;
  voucher: string;
  voucher_type: string;
  voucher_number: string;
  adjustment_type: string;
  external_reference: string;
  cheque_number: string;
  cheque_date: string;
  /** The bill or note that posted it; none for typed vouchers. */
  invoice: string | null;
}

export interface AccountStatement {
  account: string;
  /** Balances are above zero in debit. */
  opening: number;
  rows: (LedgerEntry & { balance: number })[];
  debit: number;
  credit: number;
  closing: number;
}

const ENTRY = `row.id, row.account, row.date, row.entry, row.position, row.debit, row.credit,
  iif(row.narration = '', voucher.narration, row.narration) AS narration, row.subaccount_name, row.category_id,
  row.company_name, voucher.id AS voucher, voucher.voucher_type, voucher.voucher_number, voucher.adjustment_type,
  voucher.external_reference, voucher.cheque_number, voucher.cheque_date, voucher.invoice`;

/** The ledgers of these accounts, in their order: opening, postings with running balance, totals, closing. */
export function accountRows(
  database: BooksDatabase,
  accounts: readonly string[],
  period: Period,
): AccountStatement[] {
  const chosen = { ...period, accounts: JSON.stringify(accounts) };
  const openings = rows<{ account: string; opening: number }>(
    database,
    `SELECT id AS account, iif(opening_balance_type = 'debit', opening_balance, -opening_balance)
       + (SELECT coalesce(sum(debit) - sum(credit), 0) FROM ledger WHERE account = accounts_master.id AND date < @start)
       AS opening
     FROM accounts_master WHERE id IN (SELECT value FROM json_each(@accounts))`,
    { start: period.start, accounts: chosen.accounts },
  );
  const statements = new Map(
    openings.map(({ account, opening }) => [
      account,
      { account, opening, rows: [], debit: 0, credit: 0, closing: opening } as AccountStatement,
    ]),
  );
  const found = rows<LedgerEntry>(
    database,
    `SELECT ${ENTRY} FROM ledger row INDEXED BY ledger_by_account
     JOIN journal_master voucher ON voucher.entry = row.entry
     WHERE row.account IN (SELECT value FROM json_each(@accounts)) AND row.date BETWEEN @start AND @end
     ORDER BY row.account, row.date, row.entry, row.position`,
    chosen,
  );
  for (const row of found) {
    const statement = statements.get(row.account);
    if (!statement) continue;
    statement.debit += row.debit;
    statement.credit += row.credit;
    statement.closing += row.debit - row.credit;
    statement.rows.push({ ...row, balance: statement.closing });
  }
  return accounts.flatMap(account => statements.get(account) ?? []);
}

/**
 * The rows of the other accounts in every entry that moves this one: they name a ledger's row, and are the lines
 * of a cash or bank book.
 */
export function otherSide(database: BooksDatabase, account: string, period: Period): LedgerEntry[] {
  return rows<LedgerEntry>(
    database,
    `SELECT ${ENTRY} FROM
       (SELECT DISTINCT date, entry FROM ledger INDEXED BY ledger_by_account
        WHERE account = @account AND date BETWEEN @start AND @end) moved
     CROSS JOIN ledger row ON row.entry = moved.entry AND row.account <> @account
     JOIN journal_master voucher ON voucher.entry = row.entry
     ORDER BY row.date, row.entry, row.position`,
    { ...period, account },
  );
}
