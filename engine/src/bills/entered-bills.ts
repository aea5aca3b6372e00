import type { EnteredBill, SupplierPaper } from '@zarvo/native-contract/books/bills/bill-lookups';
import { type BooksDatabase, rows } from '@zarvo/service/database';
import { BILLED_PARTY, type PartyQuery, partyCondition } from '../figures/bill-party';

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

/** By which a supplier's paper is known that somebody enters twice. */
export function enteredBills(
  database: BooksDatabase,
  { paper = 'PIN', exclude, ...query }: EnteredQuery,
): EnteredBill[] {
  const { isParty, party } = partyCondition(query);
  return rows<EnteredBill>(
    database,
    `SELECT bill.invoice_number AS number, bill.invoice_date AS date FROM invoice_master bill ${BILLED_PARTY}
     WHERE +bill.invoice_type IN (SELECT value FROM json_each(@types)) AND bill.id <> @exclude AND ${isParty}
     ORDER BY bill.entry`,
    { types: JSON.stringify(SAME_PAPERS[paper]), party, exclude },
  );
}
