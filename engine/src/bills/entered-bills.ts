import type {
  CreditedReturn,
  EnteredBill,
  SupplierPaper,
} from '@zarvo/native-contract/books/bills/bill-lookups';
import { type BooksDatabase, rows } from '@zarvo/service/database';
import { cleanGstin } from '@zarvo/values/gstin';
import { rupees } from '../figures/amounts';
import { BILLED_PARTY, type PartyQuery, partyCondition } from '../figures/bill-party';
import { fromLastYear, fromNextYear } from '../other-books/last-year';
import { inLastYear, inNextYear } from '../present-record';

interface EnteredQuery extends PartyQuery {
  /** A bill that isn't given. */
  paper?: SupplierPaper;
  /** The bill type of the paper that is typed. */
  transaction_type?: string;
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

/** What went back to a supplier, this year and last: whoever enters his credit note for it counts it once more. */
export function creditedReturns(database: BooksDatabase, query: EnteredQuery): CreditedReturn[] {
  const { previous_year: year, found } = fromLastYear(database, books =>
    returnsIn(books, inLastYear(database, query)),
  );
  return [...returnsIn(database, query), ...found.map(back => ({ ...back, year }))];
}

function returnsIn(database: BooksDatabase, query: EnteredQuery): CreditedReturn[] {
  const { papers, given } = papersOf(query, ['PR']);
  const found = rows<{ number: string; amount: number; bills: string }>(
    database,
    `SELECT invoice_number AS number, net_amount AS amount,
       (SELECT json_group_array(DISTINCT original_invoice_number) FROM invoice_items
        WHERE invoice = paper.id AND original_invoice_number <> '') AS bills
     FROM (${papers}) paper ORDER BY entry`,
    given,
  );
  return found.map(({ number, amount, bills }) => ({
    number,
    amount: rupees(amount),
    bills: JSON.parse(bills),
  }));
}

function papersIn(database: BooksDatabase, { paper = 'PIN', ...query }: EnteredQuery): EnteredBill[] {
  const types = SAME_PAPERS[paper];
  const { papers, given } = papersOf(query, types);
  return rows<EnteredBill>(
    database,
    `SELECT invoice_number AS number, invoice_date AS date
     FROM (SELECT entry, invoice_number, invoice_date FROM (${papers}) UNION ${FINANCIAL_NOTES}) ORDER BY entry`,
    { ...given, accounts: JSON.stringify([query.account, ...(query.merged ?? [])]) },
  );
}

/** A paper with goods of two categories is entered on a bill of each, unless the shop has a type for all goods. */
const HAS_OTHER_GOODS = `EXISTS (
  SELECT 1 FROM document_series series JOIN transaction_types own ON own.id = series.transaction_type
  JOIN transaction_types typed ON typed.id = @transaction_type
  WHERE series.id = bill.document_series AND '[]' NOT IN (own.item_categories, typed.item_categories)
    AND NOT EXISTS (SELECT 1 FROM json_each(own.item_categories) category
      WHERE category.value IN (SELECT value FROM json_each(typed.item_categories))))`;

/** A supplier may have two accounts, and two people enter his bill on one each. */
function papersOf({ exclude, transaction_type = '', ...query }: EnteredQuery, types: readonly string[]) {
  const { isParty, party } = partyCondition(query);
  const papers = (condition: string) => `
    SELECT bill.entry, bill.id, bill.invoice_number, bill.invoice_date, bill.net_amount
    FROM invoice_master bill ${BILLED_PARTY}
    WHERE +bill.invoice_type IN (SELECT value FROM json_each(@types)) AND bill.id <> @exclude AND ${condition}
      AND NOT ${HAS_OTHER_GOODS}`;
  return {
    papers: `${papers(isParty)} UNION ${papers("billed.gstin = @gstin AND billed.gstin <> ''")}`,
    given: { types: JSON.stringify(types), party, exclude, transaction_type, gstin: cleanGstin(query.gstin) },
  };
}

/** A note outside GST is a voucher; one person may take a paper for such a note, and another for one with GST. */
const FINANCIAL_NOTES = `
  SELECT voucher.entry, external_reference, coalesce(nullif(external_reference_date, ''), voucher.date)
  FROM ledger posting INDEXED BY ledger_by_account
  CROSS JOIN journal_master voucher ON voucher.entry = posting.entry
  WHERE posting.account IN (SELECT value FROM json_each(@accounts)) AND voucher.invoice IS NULL
    AND voucher.adjustment_type IN (SELECT value FROM json_each(@types)) AND voucher.id <> @exclude`;
