import type {
  OpeningsMended,
  UnbalancedDocument,
} from '@zarvo/native-contract/books/reports/financial/unbalanced-documents';
import { type BooksDatabase, row, rows } from '@zarvo/service/database';
import { DOCUMENT_TYPE } from '../../figures/account-rows';
import { paise, rupees } from '../../figures/amounts';
import { type Period, yearBounds } from '../../figures/year-bounds';
import { stockBasis } from '../../stock-basis';
import { closeBooks } from './closed-books';
import { unbookedOpeningStock } from './final-accounts';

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

const CAPITAL = `
  SELECT account.id AS account_id, display_name AS account_name,
    iif(opening_balance_type = 'credit', -opening_balance, opening_balance) AS opening
  FROM accounts_master account JOIN account_types type ON type.id = account_type
  WHERE type.name = 'Capital' ORDER BY opening_balance = 0, display_name COLLATE NOCASE LIMIT 1`;

/**
 * What makes the opening balances agree. Stock that was entered by item alone comes first: whoever evened that out on
 * the capital would have to change it once more.
 */
export function mendedOpenings(
  database: BooksDatabase,
  documents: readonly UnbalancedDocument[],
): OpeningsMended | undefined {
  const openings = documents.find(({ voucher_type }) => voucher_type === 'OB');
  if (!openings) return undefined;
  const basis = stockBasis(database);
  const opened = closeBooks(database, { as_on_date: openings.date, closing_stock: 0, tax_mode: basis });
  const capital = row<{ account_id: string; account_name: string; opening: number }>(database, CAPITAL);
  const balance = (capital?.opening ?? 0) - paise(openings.difference);
  return {
    unbooked_opening_stock: unbookedOpeningStock(database, opened, basis),
    capital:
      capital && balance < 0
        ? {
            account_id: capital.account_id,
            account_name: capital.account_name,
            opening_balance: rupees(balance),
          }
        : undefined,
  };
}
