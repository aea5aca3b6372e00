/*
 * Works out which bills the old year leaves unpaid and keys them by the party's account for the
 * new year's opening. The year's movements become one statement per party or trade debtor,
 * `settleLedgers` sets payments against bills, and what remains of each bill is joined with the
 * details of its document.
 */
import { type BooksDatabase, rows } from '@zarvo/service/database';
import { PARTY_TYPES } from '@zarvo/values/party-types';
import { type AccountMove, accountMoves, LEDGER_ENTRY } from '../figures/account-rows';
import { OPEN_BILLS, type OpenBill, settleLedgers } from '../figures/open-bills';
import { yearBounds } from '../figures/year-bounds';
import { presentRecord } from '../present-record';
import { isTradeDebtor, namedAccounts } from '../reports/outstanding/outstanding-accounts';
import { carriedKind } from './carried-kind';

/** The unpaid bills behind each party's opening: a debt is as old as its bill, whichever year it came from. */
export const carriedBills = carriedKind<readonly OpenBill[]>({
  name: OPEN_BILLS,
  closed: ({ database }) => closedBills(database),
  // Earlier versions brought no unpaid bills over.
  opened: () => new Map(),
  // Writes no rows: a changed list only has its account filled in from the new year's books, and
  // one that is already set stays.
  carry(carried, { change: { database } }) {
    for (const bills of carried) {
      if (bills.isChanged) bills.account ??= presentRecord(database, 'account', bills.record);
    }
  },
});

/** What the year leaves unpaid, by party; that of each adds up to the balance with which it closes. */
export function closedBills(old: BooksDatabase): Map<string, OpenBill[]> {
  const year = yearBounds(old);
  const aged = namedAccounts(old).filter(
    account => PARTY_TYPES.includes(account.account_type) || isTradeDebtor(account),
  );
  const statements = accountMoves(
    old,
    aged.map(({ account_id }) => account_id),
    year,
  );
  // A closing above zero is settled as debit and one below zero as credit, so a statement falls on
  // one side at most, and a party that closes at zero has no list.
  const unpaid = (['debit', 'credit'] as const).flatMap(side => {
    const owing = statements.filter(({ closing }) => (side === 'debit' ? closing > 0 : closing < 0));
    // Only the unpaid rest goes on: a debit bill of 1,000 with 400 still owed becomes debit 400,
    // credit 0.
    return settleLedgers(old, owing, side).map(({ statement, owed }) => ({
      account: statement.account,
      bills: owed
        .filter(({ rest }) => rest > 0)
        .map(({ row, rest }) => ({ ...row, debit: 0, credit: 0, [side]: rest })),
    }));
  });
  const documents = documentsOf(
    old,
    unpaid.flatMap(({ bills }) => bills),
  );
  return new Map(unpaid.map(({ account, bills }) => [account, bills.map(bill => openBill(bill, documents))]));
}

type Document = Omit<OpenBill, 'date' | 'debit' | 'credit'>;

/**
 * Rows without `entry` are open bills already and pass unchanged. The others are postings of this
 * year, and one without a document stops the work, since its bill could not be named.
 */
function openBill(bill: AccountMove | OpenBill, documents: ReadonlyMap<number, Document>): OpenBill {
  if (!('entry' in bill)) return bill;
  const { date, debit, credit, entry } = bill;
  const document = documents.get(entry);
  if (!document) throw new Error(`The posting ${entry} has no document.`);
  return { date, debit, credit, ...document };
}

function documentsOf(
  old: BooksDatabase,
  bills: readonly (AccountMove | OpenBill)[],
): ReadonlyMap<number, Document> {
  const { document_type, voucher_reference, book_reference } = LEDGER_ENTRY;
  // The left join keeps vouchers that have no invoice; their date then comes from the external
  // reference and their due date is empty. The entries go in as one JSON parameter, however many
  // there are.
  const found = rows<Document & { entry: number }>(
    old,
    `SELECT voucher.entry, ${document_type} AS document_type, ${voucher_reference} AS voucher_reference,
       ${book_reference} AS book_reference, coalesce(bill.invoice_date, voucher.external_reference_date) AS invoice_date,
       coalesce(bill.due_date, '') AS due_date
     FROM journal_master voucher LEFT JOIN invoice_master bill ON bill.entry = voucher.entry
     WHERE voucher.entry IN (SELECT value FROM json_each(?))`,
    JSON.stringify(bills.flatMap(bill => ('entry' in bill ? bill.entry : []))),
  );
  return new Map(found.map(({ entry, ...document }) => [entry, document]));
}
