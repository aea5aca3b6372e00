import type { EnteredBill } from '@zarvo/native-contract/books/bills/bill-lookups';
import { type BooksDatabase, rows } from '@zarvo/service/database';
import { BILLED_PARTY, type PartyQuery, partyCondition } from './bill-party';

interface EnteredQuery extends PartyQuery {
  /** A bill that doesn't count, since it is being changed. */
  exclude: string;
}

/** By which a supplier's bill is known that somebody enters twice. */
export function enteredBills(database: BooksDatabase, query: EnteredQuery): EnteredBill[] {
  const { isParty, party } = partyCondition(query);
  return rows<EnteredBill>(
    database,
    `SELECT bill.invoice_number AS number, bill.invoice_date AS date FROM invoice_master bill ${BILLED_PARTY}
     WHERE +bill.invoice_type = 'PIN' AND bill.id <> @exclude AND ${isParty} ORDER BY bill.entry`,
    { party, exclude: query.exclude },
  );
}
