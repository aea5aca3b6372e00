import { roundQuantity } from '@zarvo/bill-model/bill-line';
import type { ReturnBillLine } from '@zarvo/native-contract/books/bills/bill-lookups';
import { type BooksDatabase, rows, tuples } from '@zarvo/service/database';
import { units } from '../figures/amounts';
import { type PartyQuery, partyCondition } from './bill-party';

interface ReturnQuery extends PartyQuery {
  type: 'PR' | 'SR';
  /** Item ids; none for all. */
  products: readonly string[];
  /** A return that doesn't count, since it is being changed. */
  exclude: string;
}

const ORIGINALS = { PR: 'PIN', SR: 'SIN' } as const;

type StoredReturnLine = Omit<ReturnBillLine, 'bill_quantity' | 'returned' | 'unit_price' | 'year'> & {
  bill: string;
  taxable_amount: number;
};

const GOODS = `line.line_type = 'ITEM' AND line.calculation_mode <> 'amount' AND line.quantity > 0
  AND (@products = '[]' OR line.product_id IN (SELECT value FROM json_each(@products)))`;

/** What the party was billed and may bring back, newest bill first, with what came back already. */
export function returnLines(database: BooksDatabase, query: ReturnQuery): ReturnBillLine[] {
  const { isParty, party } = partyCondition(query);
  const products = JSON.stringify(query.products);
  const lines = rows<StoredReturnLine>(
    database,
    `SELECT line.id AS key, line.product_id, bill.id AS bill, bill.invoice_number AS invoice_no, bill.invoice_date,
       line.batch_number AS batch, coalesce(line.batch_id, '') AS batch_id, line.manufactured, line.expiry,
       line.quantity, line.taxable_amount, line.tax_rate
     FROM invoice_master bill JOIN invoice_items line ON line.invoice = bill.id
     WHERE bill.invoice_type = @type AND ${isParty} AND ${GOODS}
     ORDER BY bill.date DESC, bill.entry DESC, line.position`,
    { type: ORIGINALS[query.type], party, products },
  );

  const billed = new Map<string, number>();
  for (const { bill, product_id, quantity } of lines) {
    const key = `${bill} ${product_id}`;
    billed.set(key, (billed.get(key) ?? 0) + quantity);
  }
  const returned = returnedUnits(database, query, products);
  return lines.map(({ bill, taxable_amount, ...line }) => ({
    ...line,
    quantity: units(line.quantity),
    bill_quantity: units(billed.get(`${bill} ${line.product_id}`) ?? 0),
    returned: returned.get(originalOf(line.product_id, line.invoice_no, line.invoice_date)) ?? 0,
    unit_price: unitPrice(taxable_amount, line.quantity),
    year: '',
  }));
}

/** A return names its original by number and date alone. */
function originalOf(product: string, number: string, date: string): string {
  return `${product} ${date} ${number.trim().toUpperCase()}`;
}

function returnedUnits(database: BooksDatabase, query: ReturnQuery, products: string): Map<string, number> {
  const { isParty, party } = partyCondition(query);
  const rows = tuples<[string, string, string, number]>(
    database,
    `SELECT line.product_id, line.original_invoice_number, line.original_invoice_date, line.quantity
     FROM invoice_master bill JOIN invoice_items line ON line.invoice = bill.id
     WHERE bill.invoice_type = @type AND bill.id <> @exclude AND ${isParty} AND ${GOODS}
       AND line.original_invoice_number <> ''`,
    { type: query.type, exclude: query.exclude, party, products },
  );
  const returned = new Map<string, number>();
  for (const [product, number, date, quantity] of rows) {
    const key = originalOf(product, number, date);
    returned.set(key, roundQuantity((returned.get(key) ?? 0) + units(quantity)));
  }
  return returned;
}

const MOST_DECIMALS = 10;

/** After discounts, with as many decimals as it takes for a full return to give back what was billed. */
function unitPrice(taxablePaise: number, quantityMilli: number): number {
  const exact = (taxablePaise * 10) / quantityMilli;
  for (let decimals = 2; decimals < MOST_DECIMALS; decimals++) {
    const price = Math.round(exact * 10 ** decimals) / 10 ** decimals;
    if (Math.abs(price * quantityMilli - taxablePaise * 10) < 4) return price;
  }
  return exact;
}
