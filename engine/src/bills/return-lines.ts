import { namedBillKey } from '@zarvo/bill-model/original-bills';
import { isDiscountCharge } from '@zarvo/bill-model/taken-off';
import type { ReturnBillLine } from '@zarvo/native-contract/books/bills/bill-lookups';
import { type BooksDatabase, rows } from '@zarvo/service/database';
import { groupBy } from '@zarvo/values/group-by';
import { isRegistered } from '@zarvo/values/gstin';
import { rupees, units } from '../figures/amounts';
import { BILLED_PARTY, type PartyQuery, partyCondition } from '../figures/bill-party';
import { IS_CHARGED } from '../figures/gst-lines';
import { fromLastYear, fromNextYear } from '../other-books/last-year';
import { earlierRecords, inLastYear, inNextYear, presentRecord } from '../present-record';
import { enteredBills } from './entered-bills';
import { type BilledGoods, type OriginalGoods, withReturnPrices } from './return-prices';

interface ReturnQuery extends PartyQuery {
  type: 'PR' | 'SR';
  /** Item ids; none for all. */
  products: readonly string[];
  /** The type of a purchase that may be entered already. */
  transaction_type?: string;
  /** A return that doesn't count, since it is being changed. */
  exclude: string;
}

const ORIGINALS = { PR: 'PIN', SR: 'SIN' } as const;

const GOODS = `line.line_type = 'ITEM' AND line.calculation_mode <> 'amount' AND line.quantity > 0
  AND (@products = '[]' OR line.product_id IN (SELECT value FROM json_each(@products)))`;
/**
 * Goods of a supplier without a GSTIN go back without tax once he has one: none was charged, nor claimed. Until then
 * both papers have the rate of the goods, and so they still agree where he is chosen again on both with his GSTIN.
 */
function chargedLine({ gstin }: PartyQuery) {
  const isCharged = isRegistered(gstin) ? IS_CHARGED : 'true';
  return {
    rate: `iif(${isCharged}, line.tax_rate, 0) AS tax_rate`,
    figures: `coalesce(line.batch_id, '') AS batch_id, line.quantity,
      iif(${isCharged}, line.taxable_amount, line.net_amount) AS taxable_amount, line.net_amount`,
  };
}

/** A return names its original by number and date alone. */
interface Original {
  product_id: string;
  invoice_no: string;
  invoice_date: string;
}

type OriginalLine = Pick<
  ReturnBillLine,
  'key' | 'batch' | 'manufactured' | 'expiry' | 'billed_rate' | 'state_code'
> &
  Original &
  OriginalGoods;
type ReturnedLine = Original & BilledGoods;

/** What the party was billed and may bring back, newest bill first, with what came back already. */
export function returnLines(database: BooksDatabase, query: ReturnQuery) {
  const last = fromLastYear(database, (books, year) => {
    const items = earlierRecords(database, 'item', query.products);
    const asked = {
      ...inLastYear(database, query),
      products: query.products.length ? [...items.keys()] : [],
    };
    const [billed, returned] = [billedLines(books, asked), returnedGoods(books, asked)];
    for (const line of [...billed, ...returned]) {
      line.product_id = items.get(line.product_id) ?? line.product_id;
    }
    return [{ year, billed, returned, takenOff: takenOffBills(books, asked) }];
  });
  const [earlier] = last.found;
  const billed = billedLines(database, query);
  // Goods may have come back in the year of their bill or in the next one.
  const returned = groupBy(
    [
      ...(earlier?.returned ?? []),
      ...returnedGoods(database, query),
      ...returnedNextYear(database, query, billed),
    ],
    originalOf,
  );
  const tell = (lines: readonly OriginalLine[], takenOff: ReadonlyMap<string, number>, year = '') =>
    [...groupBy(lines, originalOf)].flatMap(([original, billed]) =>
      toldLines(billed, returned.get(original) ?? [], takenOff, year),
    );
  return {
    previous_year: last.previous_year,
    notice: last.notice,
    lines: [
      ...tell(billed, takenOffBills(database, query)),
      ...(earlier ? tell(earlier.billed, earlier.takenOff, earlier.year) : []),
    ],
    entered: query.type === 'PR' ? enteredBills(database, query) : [],
  };
}

function billedLines(database: BooksDatabase, query: ReturnQuery): OriginalLine[] {
  const { isParty, party } = partyCondition(query);
  const { rate, figures } = chargedLine(query);
  return rows<OriginalLine>(
    database,
    `SELECT line.id AS key, line.product_id, bill.invoice_number AS invoice_no, bill.invoice_date,
       line.batch_number AS batch, line.manufactured, line.expiry, line.price AS billed_rate,
       ${rate}, bill.is_igst, ${figures},
       coalesce(nullif(billed.state_code, ''), (SELECT value FROM company_info WHERE key = 'state_code'), '')
         AS state_code
     FROM invoice_master bill ${BILLED_PARTY} CROSS JOIN invoice_items line ON line.invoice = bill.id
     WHERE +bill.invoice_type = @type AND ${isParty} AND ${GOODS}
     ORDER BY bill.date DESC, bill.entry DESC, line.position`,
    { type: ORIGINALS[query.type], party, products: JSON.stringify(query.products) },
  );
}

function returnedGoods(database: BooksDatabase, query: ReturnQuery): ReturnedLine[] {
  // What was sold to one may be brought back by another. Their type finds sales returns without a look at all bills.
  const { isParty, party } =
    query.type === 'SR' ? { isParty: "bill.invoice_type = 'SR'", party: '' } : partyCondition(query);
  return rows<ReturnedLine>(
    database,
    `SELECT line.product_id, line.original_invoice_number AS invoice_no,
       line.original_invoice_date AS invoice_date, ${chargedLine(query).figures}
     FROM invoice_master bill ${BILLED_PARTY} CROSS JOIN invoice_items line ON line.invoice = bill.id
     WHERE +bill.invoice_type = @type AND bill.id <> @exclude AND ${isParty} AND ${GOODS}
       AND line.original_invoice_number <> ''
     ORDER BY bill.entry, line.position`,
    { type: query.type, exclude: query.exclude, party, products: JSON.stringify(query.products) },
  );
}

/** What came back of these bills in the next year, whose books may call the party and the items otherwise. */
function returnedNextYear(
  database: BooksDatabase,
  query: ReturnQuery,
  billed: readonly OriginalLine[],
): ReturnedLine[] {
  if (!billed.length) return [];
  return fromNextYear(database, books => {
    const items = new Set(billed.map(({ product_id }) => product_id));
    const present = new Map([...items].map(item => [item, presentRecord(books, 'item', item) ?? item]));
    const own = new Map(
      billed.map(line => {
        const product_id = present.get(line.product_id) ?? line.product_id;
        return [originalOf({ ...line, product_id }), line.product_id];
      }),
    );
    const asked = { ...inNextYear(books, query), products: [...new Set(present.values())] };
    return returnedGoods(books, asked).flatMap(back => {
      const product_id = own.get(originalOf(back));
      return product_id ? { ...back, product_id } : [];
    });
  });
}

/** What the party's bills took off as a whole, in paise: their round off is no discount. */
function takenOffBills(database: BooksDatabase, query: ReturnQuery): ReadonlyMap<string, number> {
  const { isParty, party } = partyCondition(query);
  const deductions = rows<{ number: string; date: string; name: string; amount: number }>(
    database,
    `SELECT bill.invoice_number AS number, bill.invoice_date AS date, line.name, line.net_amount AS amount
     FROM invoice_master bill ${BILLED_PARTY} CROSS JOIN invoice_items line ON line.invoice = bill.id
     WHERE +bill.invoice_type = @type AND ${isParty} AND bill.other_deductions > 0 AND line.line_type = 'LESS'`,
    { type: ORIGINALS[query.type], party },
  );
  const takenOff = new Map<string, number>();
  for (const { number, date, name, amount } of deductions) {
    const bill = namedBillKey(number, date);
    if (isDiscountCharge(name, rupees(amount))) takenOff.set(bill, (takenOff.get(bill) ?? 0) + amount);
  }
  return takenOff;
}

function toldLines(
  billed: readonly OriginalLine[],
  back: readonly ReturnedLine[],
  takenOff: ReadonlyMap<string, number>,
  year: string,
): ReturnBillLine[] {
  const [bill_quantity, returned] = [allUnits(billed), allUnits(back)];
  return withReturnPrices(billed, back).map(line => ({
    key: line.key,
    product_id: line.product_id,
    invoice_no: line.invoice_no,
    invoice_date: line.invoice_date,
    // The batch may have sold out before the year began.
    batch_id: year ? '' : line.batch_id,
    batch: line.batch,
    manufactured: line.manufactured,
    expiry: line.expiry,
    tax_rate: line.tax_rate,
    state_code: line.state_code,
    quantity: units(line.quantity),
    billed_rate: line.billed_rate,
    unit_price: line.unit_price,
    included_unit_price: line.included_unit_price,
    bill_quantity,
    returned,
    left: line.left,
    taken_off: rupees(takenOff.get(namedBillKey(line.invoice_no, line.invoice_date)) ?? 0),
    year,
  }));
}

function originalOf({ product_id, invoice_no, invoice_date }: Original): string {
  return `${product_id}|${namedBillKey(invoice_no, invoice_date)}`;
}

function allUnits(lines: readonly BilledGoods[]): number {
  return units(lines.reduce((sum, { quantity }) => sum + quantity, 0));
}
