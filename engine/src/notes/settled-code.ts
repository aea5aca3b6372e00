import type { NoteDocument, NoteLine } from '@zarvo/native-contract/books/notes/notes';
import { type BooksDatabase, value } from '@zarvo/service/database';
import { isHsnCode } from '@zarvo/values/hsn';
import { lineMasters } from '../bills/bill-masters';
import { settledHsn } from '../figures/settled-hsn';
import { fromLastYear } from '../other-books/last-year';

const OF_NAMED_BILL = `SELECT ${settledHsn({
  account: '@account',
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
  { party }: { party: Pick<NoteDocument['party'], 'account_id'> },
  line: CodedLine,
): string {
  const { line_type, hsn, product_id, original_invoice_number, original_invoice_date, tax_rate } = line;
  if (isHsnCode(hsn) || line_type === 'ADD' || line_type === 'LESS') return hsn;
  const item = product_id && lineMasters(database, [product_id]).get(product_id)?.hsn;
  if (item && isHsnCode(item)) return item;
  const number = original_invoice_number.trim();
  if (!number) return hsn;
  const named = { account: party.account_id || null, number, date: original_invoice_date, rate: tax_rate };
  const codeIn = (books: BooksDatabase) => value<string | null>(books, OF_NAMED_BILL, named) ?? '';
  return codeIn(database) || fromLastYear(database, books => [codeIn(books)]).found[0] || hsn;
}
