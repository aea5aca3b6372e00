import type { EnteredBill, SupplierPaper } from '@zarvo/native-contract/books/bills/bill-lookups';
import { type BooksDatabase, rows } from '@zarvo/service/database';
import { cleanGstin } from '@zarvo/values/gstin';
import { BILLED_PARTY, type PartyQuery, partyCondition } from '../figures/bill-party';
import { fromLastYear, fromNextYear } from '../other-books/last-year';
import { inLastYear, inNextYear } from '../present-record';

interface EnteredQuery extends PartyQuery {
  /** A bill that isn't given. */
  paper?: SupplierPaper;
  /** A paper that doesn't count, since it is being changed. */
  exclude: string;
}

/** A bill may have been entered with its goods or without, but a supplier's notes have numbers of their own. */
const SAME_PAPERS: Record<SupplierPaper, readonly SupplierPaper[]> = {
  PIN: ['PIN', 'OPN'],
  OPN: ['PIN', 'OPN'],
  CNR: ['CNR'],
  DNR: ['DNR'],
};

/**
 * By which a supplier's paper is known that somebody enters twice. One of March comes in April: then either year may have
 * it.
 */
export function enteredBills(database: BooksDatabase, query: EnteredQuery): EnteredBill[] {
  const { previous_year: year, found } = fromLastYear(database, books =>
    papersIn(books, inLastYear(database, query)),
  );
  return [
    ...papersIn(database, query),
    ...found.map(paper => ({ ...paper, year })),
    ...papersOfNextYear(database, query),
  ];
}

function papersOfNextYear(database: BooksDatabase, query: EnteredQuery): EnteredBill[] {
  return fromNextYear(database, (books, year) =>
    papersIn(books, inNextYear(books, query)).map(paper => ({ ...paper, year })),
  );
}

function papersIn(
  database: BooksDatabase,
  { paper = 'PIN', exclude, ...query }: EnteredQuery,
): EnteredBill[] {
  const { isParty, party } = partyCondition(query);
  const papers = (condition: string) => `
    SELECT bill.entry, bill.invoice_number, bill.invoice_date FROM invoice_master bill ${BILLED_PARTY}
    WHERE +bill.invoice_type IN (SELECT value FROM json_each(@types)) AND bill.id <> @exclude AND ${condition}`;
  // A supplier may have two accounts, and two people enter his bill on one each.
  return rows<EnteredBill>(
    database,
    `SELECT invoice_number AS number, invoice_date AS date
     FROM (${papers(isParty)} UNION ${papers("billed.gstin = @gstin AND billed.gstin <> ''")}
       UNION ${FINANCIAL_NOTES}) ORDER BY entry`,
    {
      types: JSON.stringify(SAME_PAPERS[paper]),
      party,
      exclude,
      gstin: cleanGstin(query.gstin),
      accounts: JSON.stringify([query.account, ...(query.merged ?? [])]),
    },
  );
}

/** A note outside GST is a voucher; one person may take a paper for such a note, and another for one with GST. */
const FINANCIAL_NOTES = `
  SELECT voucher.entry, external_reference, coalesce(nullif(external_reference_date, ''), voucher.date)
  FROM ledger posting INDEXED BY ledger_by_account
  CROSS JOIN journal_master voucher ON voucher.entry = posting.entry
  WHERE posting.account IN (SELECT value FROM json_each(@accounts)) AND voucher.invoice IS NULL
    AND voucher.adjustment_type IN (SELECT value FROM json_each(@types)) AND voucher.id <> @exclude`;
