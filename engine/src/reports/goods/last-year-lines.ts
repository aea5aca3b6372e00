import type { SavedInvoice } from '@zarvo/native-contract/books/documents/saved-invoice';
import type { RateDifferenceRow } from '@zarvo/native-contract/books/reports/goods/rate-difference';
import { type BooksDatabase, rows, value } from '@zarvo/service/database';
import { Refusal } from '@zarvo/service/refusal';
import { readInvoice } from '../../documents/saved-invoice';
import { type Period, yearBounds } from '../../figures/year-bounds';
import { fromLastYear } from '../../other-books/last-year';
import { earlierRecords, presentRecord } from '../../present-record';

/** What this year's books know of a bill line that stands in last year's books. */
interface EarlierLine {
  id: string;
  /** The price that was agreed in this year; null for none. */
  price: number | null;
  /** The id of this year's credit note for the line; empty for none. */
  note: string;
}

export function earlierLines(database: BooksDatabase): ReadonlyMap<string, EarlierLine> {
  const known = rows<EarlierLine>(
    database,
    `SELECT earlier.id, earlier.agreed_unit_price AS price, coalesce(credit.invoice, '') AS note
     FROM earlier_lines earlier LEFT JOIN invoice_items credit ON credit.id = earlier.credited_by`,
  );
  return new Map(known.map(line => [line.id, line]));
}

/**
 * The bill lines of a period that begins in last year, by `rateDifference` or what tells more of each: shops settle their
 * prices after the season, which may lie in both years.
 */
export function lastYearLines<Line extends RateDifferenceRow>(
  database: BooksDatabase,
  period: Period,
  accounts: readonly string[],
  read: (books: BooksDatabase, period: Period, accounts: readonly string[]) => Line[],
): { lines: Line[]; notice: string } {
  if (period.start >= yearBounds(database).start) return { lines: [], notice: '' };
  const present = earlierRecords(database, 'account', accounts);
  const known = earlierLines(database);
  const { previous_year, notice, found } = fromLastYear(database, (books, year) =>
    read(books, period, [...present.keys()]).map(line => ({
      ...line,
      year,
      account_id: present.get(line.account_id) ?? line.account_id,
      agreed_rate: known.get(line.line_id)?.price ?? line.agreed_rate,
      credited_note_id: known.get(line.line_id)?.note || line.credited_note_id,
    })),
  );
  const missing = "Last year's books are not beside these: the rate differences of its bills are missing.";
  return { lines: found, notice: previous_year ? '' : notice || missing };
}

/**
 * A bill of this year or of last year, as it is now. A note for last year's bill can only name what this year's books
 * have.
 */
export function billOfEitherYear(database: BooksDatabase, id: string): SavedInvoice {
  if (value(database, 'SELECT 1 FROM invoice_master WHERE id = ?', id)) return readInvoice(database, id);
  const [bill] = fromLastYear(database, books => [readInvoice(books, id)]).found;
  if (!bill) throw new Refusal(404, 'This document was deleted meanwhile. Go back and refresh the list.');
  const { party_details, self_details, items } = bill;
  const isIn = (table: 'accounts_addresses' | 'invoice_party_details', record: string) =>
    value(database, `SELECT 1 FROM ${table} WHERE id = ?`, record) === 1;
  const known = earlierLines(database);
  return {
    ...bill,
    party_details: {
      ...party_details,
      account_id: presentRecord(database, 'account', party_details.account_id) ?? '',
      address_id: isIn('accounts_addresses', party_details.address_id) ? party_details.address_id : '',
    },
    self_details: self_details && isIn('invoice_party_details', self_details.id) ? self_details : null,
    items: items.map(line => ({
      ...line,
      product_id: presentRecord(database, 'item', line.product_id) ?? '',
      account: presentRecord(database, 'account', line.account) ?? '',
      agreed_unit_price: known.get(line.id)?.price ?? line.agreed_unit_price,
    })),
  };
}
