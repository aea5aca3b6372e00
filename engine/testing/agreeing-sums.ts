/*
 * Compares five stored tables with queries that work the same figures out again from ledger,
 * invoice, journal and stock move rows. Each pair in KEPT is run on the same database, the stored
 * side first, and the two lists of rows have to be equal. Nothing is written, so a test can call
 * it after any change to the books.
 */
import { type BooksDatabase, tuples } from '@zarvo/service/database';
import { expect } from 'vitest';

/** What is kept beside the records is what they add up to, and where each is found. */
export function expectKeptSumsToAgree(database: BooksDatabase): void {
  // Rows are compared by place, so both queries of a pair need the same columns in the same order
  // and the same sorting.
  for (const [kept, records] of KEPT) expect(tuples(database, kept)).toEqual(tuples(database, records));
}

/**
 * Days and months without any debit or credit have no stored row, hence HAVING. An allocation
 * takes its sign from its moves: 3 units placed against moves of -5 in all count as -3.
 */
const KEPT = [
  [
    'SELECT * FROM ledger_days ORDER BY date, account',
    `SELECT date, account, sum(debit), sum(credit) FROM ledger GROUP BY date, account
     HAVING sum(debit + credit) > 0 ORDER BY date, account`,
  ],
  [
    'SELECT * FROM ledger_months ORDER BY account, month',
    `SELECT account, substr(date, 1, 7), sum(debit), sum(credit) FROM ledger GROUP BY 1, 2
     HAVING sum(debit + credit) > 0 ORDER BY 1, 2`,
  ],
  [
    'SELECT * FROM series_documents WHERE documents <> 0 ORDER BY series',
    `SELECT document_series, count(*) FROM (
       SELECT document_series FROM invoice_master
       UNION ALL SELECT document_series FROM journal_master WHERE invoice IS NULL)
     GROUP BY document_series ORDER BY document_series`,
  ],
  [
    'SELECT line, item, invoice_type, date, entry, position, price, value FROM item_lines ORDER BY line',
    `SELECT line.id, product_id, invoice_type, date, entry, position, iif(quantity > 0, included_unit_price, 0),
       iif(quantity, line.net_amount + added - deducted, 0)
     FROM invoice_items line JOIN invoice_master bill ON bill.id = invoice
     WHERE line_type = 'ITEM' AND calculation_mode <> 'amount' AND product_id IS NOT NULL ORDER BY line.id`,
  ],
  [
    'SELECT id, item, date, moved, way FROM inventory_stock_allocations ORDER BY id',
    `SELECT placed.id, move.item, move.date, placed.quantity * sign(sum(move.quantity)),
       iif(placed.source_type = 'invoice_item', move.entry * sign(move.quantity), 0)
     FROM inventory_stock_allocations placed JOIN stock_moves move USING (source_id, source_type)
     GROUP BY placed.id ORDER BY placed.id`,
  ],
] as const;
