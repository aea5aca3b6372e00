import type { BillReturn } from '@zarvo/native-contract/books/bills/bill-lookups';
import { type BooksDatabase, row, rows, values } from '@zarvo/service/database';
import { groupBy } from '@zarvo/values/group-by';
import { rupees, units } from '../figures/amounts';
import { isNamedBill, NAMING_LINES } from '../figures/bill-party';
import { fromNextYear } from '../other-books/last-year';
import { presentRecord } from '../present-record';

/** What returns know a bill by. */
interface NamedBill {
  id: string;
  type: string;
  number: string;
  date: string;
  account: string | null;
  party: string;
}

interface ReturnedLine extends Pick<BillReturn, 'id' | 'number' | 'date' | 'party' | 'amount'> {
  product_id: string;
  quantity: number;
}

const NAMED_BILL = `SELECT id, invoice_type AS type, invoice_number AS number, invoice_date AS date,
  party_account AS account, party FROM invoice_master WHERE id = ? AND invoice_type IN ('SIN', 'PIN')`;

/** The bill may be one of last year's, which these books don't have. */
const RETURNED = `
  SELECT back.id, back.series || back.series_number AS number, back.invoice_date AS date, party.name AS party, back.net_amount AS amount,
    line.product_id, line.quantity
  FROM (SELECT @type AS invoice_type, @number AS invoice_number, @date AS invoice_date, @account AS party_account,
    @party AS party) named CROSS JOIN ${NAMING_LINES}
  WHERE back.invoice_type IN ('SR', 'PR') AND ${isNamedBill()} AND line.product_id IS NOT NULL
    AND line.calculation_mode <> 'amount' ORDER BY back.date, back.entry, line.position`;

/** The returns that name a bill, in its own year and in the next one. */
export function billReturns(database: BooksDatabase, id: string): BillReturn[] {
  const bill = row<NamedBill>(database, NAMED_BILL, id);
  if (!bill) return [];
  return [...returnsIn(database, bill), ...returnsOfNextYear(database, bill)];
}

function returnsOfNextYear(database: BooksDatabase, bill: NamedBill): BillReturn[] {
  const items = values<string>(
    database,
    'SELECT DISTINCT product_id FROM invoice_items WHERE invoice = ?',
    bill.id,
  );
  return fromNextYear(database, (books, year) => {
    const account = bill.account && presentRecord(books, 'account', bill.account);
    // Items may have been merged there.
    const own = new Map(items.map(item => [presentRecord(books, 'item', item), item]));
    return returnsIn(books, { ...bill, account }).map(back => ({
      ...back,
      year,
      goods: back.goods.map(line => ({ ...line, product_id: own.get(line.product_id) ?? line.product_id })),
    }));
  });
}

function returnsIn(database: BooksDatabase, { id: _, ...bill }: NamedBill): BillReturn[] {
  const returned = groupBy(rows<ReturnedLine>(database, RETURNED, bill), line => line.id);
  return [...returned.values()].flatMap(lines => {
    const [first] = lines;
    if (!first) return [];
    const { id, number, date = '', party, amount } = first;
    const goods = lines.map(({ product_id, quantity }) => ({ product_id, quantity: units(quantity) }));
    return [{ id, number, date, year: '', party, amount: rupees(amount), goods }];
  });
}
