import { type BooksDatabase, tuples, value } from '@zarvo/service/database';
import { groupBy } from '@zarvo/values/group-by';
import { PARTY_TYPES } from '@zarvo/values/party-types';
import { accountsOfTypes } from '../../figures/accounts-of-types';
import { thousandths, worth } from '../../figures/amounts';
import { billLines } from '../../figures/bill-lines';
import { type Period, yearBounds } from '../../figures/year-bounds';
import { fromLastYear } from '../../other-books/last-year';
import { earlierRecords, presentRecord } from '../../present-record';
import { type InvoiceType, partyIsDebited } from '../../schema/invoice-type';
import { lastYearLines } from '../goods/last-year-lines';
import { type BilledLine, linesBilled } from '../goods/rate-difference';
import { type NamedBill, type NamingPaper, namedBills } from './named-bills';
import { openOnBill } from './open-on-bill';

/** What a bill line says beyond its agreed price; paise above zero stand in debit. */
export interface RateDifference {
  date: string;
  paise: number;
  line: BilledLine;
}

/** What a note says of a bill that it names. */
interface BillNote extends NamingPaper {
  kind: InvoiceType;
  date: string;
  net: number;
}

const NOTES: readonly InvoiceType[] = ['CNI', 'CNR', 'DNI', 'DNR'];
/** Only a line of its own agreed price, or one that names the bill that has it, can differ. */
const MAY_DIFFER = "(agreed_unit_price <> 0 OR original_invoice_number <> '')";
/** Before any books. */
const FIRST_DAY = '1900-01-01';

/**
 * The lines of an account whose agreed price differs from the billed one, until a note credits them: this year's and last
 * year's, as they stood on a day.
 */
export function rateDifferences(
  database: BooksDatabase,
  account: string,
  day: string,
): { open: RateDifference[]; notice: string } {
  const ever = { start: FIRST_DAY, end: day };
  const ownYear = { start: yearBounds(database).start, end: day };
  const { lines: earlier, ...last } = lastYearLines(database, ever, [account], linesBilled);
  const notice = mayLack(database, account) ? last.notice : '';
  const ownLines = linesBilled(database, ownYear, [account], MAY_DIFFER);
  const lines = [...earlier, ...ownLines];
  // A return may have come to this account, and the agreed price stand on a bill of another one.
  if (!lines.some(line => line.agreed_rate || line.original_invoice_number)) return { open: [], notice };

  const accounts = [...earlierRecords(database, 'account', [account]).keys()];
  const earlierNotes = fromLastYear(database, books => billNotes(books, ever, accounts)).found;
  const ownNotes = billNotes(database, ownYear, [account]);
  const bills = namedBills<NamingPaper>(database, account, {
    papers: [...ownLines, ...ownNotes],
    earlier: [...earlier, ...earlierNotes],
  });
  const credited = creditedByThen(database, lines, day);
  const differences = lines.flatMap((line): (RateDifference & { bill: string })[] => {
    const named = bills.get(line);
    const agreed = line.agreed_rate || (named ? priceGivenBack(database, named, line) : 0);
    if (agreed <= 0 || credited.has(line.credited_note_id)) return [];
    const beyond = line.net - worth(agreed, thousandths(line.quantity));
    // A purchase billed too dear is owed to the shop; a return gives the difference back.
    const paise = line.kind === 'PIN' || line.kind === 'SR' ? beyond : -beyond;
    return paise ? [{ date: line.date, paise, line, bill: named?.id ?? line.invoice_id }] : [];
  });
  const notesOf = groupBy([...earlierNotes, ...ownNotes], note => bills.get(note)?.id);
  const open = [...groupBy(differences, ({ bill }) => bill)].flatMap(([bill, ofBill]) =>
    openOnBill(
      ofBill,
      (notesOf.get(bill) ?? []).map(({ date, kind, net }) => ({
        date,
        paise: partyIsDebited(kind) ? net : -net,
      })),
    ),
  );
  return { open, notice };
}

/** The parties with whom last year agreed prices that were open when it came over last, by its own ids. */
export interface AgreedPrices {
  accounts: readonly string[];
}

/** The name by which the books keep them. */
export const AGREED_PRICES = 'agreed prices';

/** Whether anything of an account can be missing where last year's books aren't beside these. */
function mayLack(database: BooksDatabase, account: string): boolean {
  const kept = value<string>(
    database,
    `SELECT closed FROM carried_records WHERE kind = '${AGREED_PRICES}'
       AND NOT EXISTS (SELECT 1 FROM earlier_lines WHERE agreed_unit_price > 0 AND credited_by IS NULL)`,
  );
  // This year has agreed prices for bills of parties that it doesn't know, or was made by an earlier version.
  if (kept === undefined) return isPartySinceLastYear(database, account);
  const { accounts }: AgreedPrices = JSON.parse(kept);
  return [...earlierRecords(database, 'account', [account]).keys()].some(id => accounts.includes(id));
}

function isPartySinceLastYear(database: BooksDatabase, account: string): boolean {
  const found = value(
    database,
    `SELECT 1 FROM carried_records WHERE kind = 'account' AND account = ?
     AND account IN (${accountsOfTypes(...PARTY_TYPES)})`,
    account,
  );
  return found === 1;
}

/**
 * What notes say of the bills that they name, but for lines that F9 has made of the Rate Difference Statement. Nearly no
 * line has a source: the plus keeps the database from beginning with all the others.
 */
function billNotes(books: BooksDatabase, period: Period, accounts: readonly string[]): BillNote[] {
  return billLines<BillNote>(
    books,
    { types: NOTES, period },
    `invoice_type AS kind, date, original_invoice_number, original_invoice_date,
     sum(iif(line_type = 'LESS', -abs(net_amount), net_amount)) AS net`,
    `AND party_account IN (SELECT value FROM json_each(@accounts)) AND original_invoice_number <> ''
     AND +rate_difference_source IS NULL
     AND id NOT IN (SELECT credited_by FROM earlier_lines WHERE credited_by IS NOT NULL)
     GROUP BY entry, upper(trim(original_invoice_number)), original_invoice_date ORDER BY date, entry`,
    { accounts: JSON.stringify(accounts) },
  );
}

/** Those notes out of the statement that there were on the day. Last year's all were. */
function creditedByThen(
  database: BooksDatabase,
  lines: readonly BilledLine[],
  day: string,
): ReadonlySet<string> {
  const notes = new Set(lines.flatMap(line => line.credited_note_id || []));
  const later = tuples<[note: string]>(
    database,
    'SELECT id FROM invoice_master WHERE id IN (SELECT value FROM json_each(?)) AND date > ?',
    JSON.stringify([...notes]),
    day,
  );
  for (const [note] of later) notes.delete(note);
  return notes;
}

/** The agreed price of the line that goods came back from: the likeliest is of their batch and was billed as they are. */
function priceGivenBack(database: BooksDatabase, { lines }: NamedBill, back: BilledLine): number {
  const returned = presentRecord(database, 'item', back.product_id);
  const distance = (line: NamedBill['lines'][number]) =>
    Math.abs(line.net / line.quantity - back.net / thousandths(back.quantity));
  const [line] = lines
    .filter(({ item }) => item === returned)
    .sort(
      (a, b) => Number(a.batch !== back.batch) - Number(b.batch !== back.batch) || distance(a) - distance(b),
    );
  return line?.agreed ?? 0;
}
