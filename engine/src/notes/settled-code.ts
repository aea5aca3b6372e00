/*
 * Finds the HSN code for a line of a note, going from the surest source to the remotest. A valid
 * code on the line wins, then that of its product, then that of the goods on the bill it names,
 * sought in these books and after that in last year's. If none has one, the line keeps what it
 * had.
 */
import type { NoteDocument, NoteLine } from '@zarvo/native-contract/books/notes/notes';
import { type BooksDatabase, value } from '@zarvo/service/database';
import { isHsnCode } from '@zarvo/values/hsn';
import { lineMasters } from '../bills/bill-masters';
import { settledHsn } from '../figures/settled-hsn';
import { fromLastYear } from '../other-books/last-year';
import { earlierRecords } from '../present-record';

/**
 * The arguments are pieces of SQL, not values; codeIn binds the @ names each time it runs the
 * query.
 */
const OF_NAMED_BILL = `SELECT ${settledHsn({
  // Which kind of note it is doesn't matter.
  type: "''",
  account: '@account',
  gstin: '@gstin',
  name: '@name',
  number: '@number',
  date: '@date',
  rate: '@rate',
})}`;

type CodedLine = Pick<
  NoteLine,
  'line_type' | 'hsn' | 'product_id' | 'original_invoice_number' | 'original_invoice_date' | 'tax_rate'
>;

/** A line without a code that can be filed takes that of the goods whose price it settles. */
export function codeOfLine(
  database: BooksDatabase,
  { party }: { party: Pick<NoteDocument['party'], 'account_id' | 'gstin' | 'name'> },
  line: CodedLine,
): string {
  const { line_type, hsn, product_id, original_invoice_number, original_invoice_date, tax_rate } = line;
  // Additions and deductions leave here with whatever they hold, valid or not.
  if (isHsnCode(hsn) || line_type === 'ADD' || line_type === 'LESS') return hsn;
  const item = product_id && lineMasters(database, [product_id]).get(product_id)?.hsn;
  if (item && isHsnCode(item)) return item;
  const number = original_invoice_number.trim();
  if (!number) return hsn;
  const { account_id, gstin, name } = party;
  const named = {
    gstin: gstin.trim(),
    name: name.trim(),
    number,
    date: original_invoice_date,
    rate: tax_rate,
  };
  // The account is passed separately because last year's books are searched under the party's
  // earlier accounts, while the other values stay the same.
  const codeIn = (books: BooksDatabase, account: string | null) =>
    value<string | null>(books, OF_NAMED_BILL, { ...named, account }) ?? '';
  // A party without an account still needs one search, by GSTIN and name. The single null gives
  // it; an empty list would search nothing.
  const earlier = account_id ? [...earlierRecords(database, 'account', [account_id]).keys()] : [null];
  const inLastYear = (books: BooksDatabase) => earlier.map(account => codeIn(books, account)).filter(Boolean);
  // Last year's books are asked only if these have no code.
  return codeIn(database, account_id || null) || fromLastYear(database, inLastYear).found[0] || hsn;
}
