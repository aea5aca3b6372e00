import type { UnbalancedDocument } from '@zarvo/native-contract/books/reports/financial/unbalanced-documents';
import { type BooksDatabase, row, rows } from '@zarvo/service/database';
import { DOCUMENT_TYPE } from '../../figures/account-rows';
import { rupees } from '../../figures/amounts';
import { type Period, yearBounds } from '../../figures/year-bounds';

type FoundDocument = Omit<UnbalancedDocument, 'difference'>;

/**
 * Documents whose postings don't balance in the ledger. Saving lets no such document in: this check is for books that
 * were damaged or brought from elsewhere. A posting without its voucher counts, too.
 */
const DOCUMENTS = `
  WITH wrong (entry) AS (
    -- The "+" keeps the ledger's own order: by the index of dates, a whole year would have to be sorted.
    SELECT entry FROM ledger WHERE +date BETWEEN @start AND @end
    GROUP BY entry HAVING sum(debit) <> sum(credit)
    UNION
    SELECT entry FROM ledger INDEXED BY ledger_by_account
    WHERE account NOT IN (SELECT id FROM accounts_master) AND date BETWEEN @start AND @end
  )
  SELECT row.date, coalesce(${DOCUMENT_TYPE}, '') AS voucher_type,
    coalesce(nullif(voucher.voucher_number, ''), voucher.series || coalesce(voucher.series_number, ''), '') AS reference,
    coalesce(voucher.invoice, '') AS invoice_id,
    iif(voucher.invoice IS NULL, (SELECT id FROM ledger WHERE entry = row.entry ORDER BY position LIMIT 1), '')
      AS voucher_entry_id,
    sum(row.debit) AS debit, sum(row.credit) AS credit,
    sum(row.account NOT IN (SELECT id FROM accounts_master)) AS missing_accounts
  FROM wrong CROSS JOIN ledger row ON row.entry = wrong.entry AND row.date BETWEEN @start AND @end
  LEFT JOIN journal_master voucher ON voucher.entry = row.entry
  GROUP BY row.entry ORDER BY row.date, row.entry`;

const OPENINGS = `
  SELECT total(opening_balance) FILTER (WHERE opening_balance_type = 'debit') AS debit,
    total(opening_balance) FILTER (WHERE opening_balance_type = 'credit') AS credit
  FROM accounts_master`;

export function unbalancedDocuments(database: BooksDatabase, period: Period): UnbalancedDocument[] {
  const documents = rows<FoundDocument>(database, DOCUMENTS, period);
  return [...unequalOpenings(database), ...documents].map(({ debit, credit, ...document }) => ({
    ...document,
    debit: rupees(debit),
    credit: rupees(credit),
    difference: rupees(debit - credit),
  }));
}

/**
 * The openings as one document, if they don't balance. They belong to every period, since its trial balance begins with
 * them.
 */
function unequalOpenings(database: BooksDatabase): FoundDocument[] {
  const sums = row<{ debit: number; credit: number }>(database, OPENINGS);
  if (!sums || sums.debit === sums.credit) return [];
  return [
    {
      date: yearBounds(database).start,
      voucher_type: 'OB',
      reference: '',
      invoice_id: '',
      voucher_entry_id: '',
      missing_accounts: 0,
      ...sums,
    },
  ];
}
