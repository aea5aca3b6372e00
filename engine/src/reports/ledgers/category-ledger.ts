import type { PartLedger } from '@zarvo/native-contract/books/reports/ledgers/part-ledgers';
import type { BooksDatabase } from '@zarvo/service/database';
import { categoryShares } from '../../figures/category-shares';
import { type Period, yearBounds } from '../../figures/year-bounds';
import { ledgerEntry, ledgerOf, ledgerTotals, withBalance } from './ledger-entry';

/** What of each posting belongs to the category; what the period began with belongs to none. */
export function categoryLedger(
  database: BooksDatabase,
  period: Period,
  { account, category }: { account: string; category: string },
): PartLedger {
  // A payment may settle a bill from before the period.
  const { name, type, statement } = ledgerOf(database, account, {
    ...period,
    start: yearBounds(database).start,
  });
  // What we owe a supplier stands in credit.
  const [divided] = categoryShares(database, [statement], type === 'Supplier' ? 'credit' : 'debit');
  let balance = 0;
  const totals = { account, opening: 0, debit: 0, credit: 0 };
  const entries = statement.rows.flatMap(row => {
    const share = divided?.shares.get(row)?.get(category);
    if (!share || row.date < period.start) return [];
    const part = { debit: row.debit && share, credit: row.credit && share };
    totals.debit += part.debit;
    totals.credit += part.credit;
    balance += part.debit - part.credit;
    return { ...withBalance(ledgerEntry(row), { ...part, balance }), invoice_no: row.book_reference };
  });
  return { ...ledgerTotals(name, { ...totals, closing: balance }), entries };
}
