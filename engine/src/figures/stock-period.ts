import { type BooksDatabase, rows } from '@zarvo/service/database';
import type { BillLineChoice } from './bill-lines';
import { registeredParty } from './registered';
import type { Period } from './year-bounds';

/** In thousandths of a unit; closing = opening + purchases + sales_returns − sales − purchase_returns − leakage. */
export interface StockFigures {
  item: string;
  /** What the item's figures are divided by: the batch's id, the day, the month or the party's account. */
  part: string;
  opening: number;
  purchases: number;
  sales_returns: number;
  sales: number;
  purchase_returns: number;
  leakage: number;
  closing: number;
}

const PARTS = {
  item: "''",
  batch: 'batch',
  /** The opening stands on a row of its own, with no day. */
  day: "iif(date < @start, '', date)",
  month: "iif(date < @start, '', substr(date, 1, 7))",
  party: "coalesce(party_account, '')",
} as const;

/** The goods that moved with some parties or bills alone; what isn't billed yet has no such bill. */
export interface MoveChoice extends Pick<BillLineChoice, 'paymentMode' | 'isRegistered'> {
  /** Ids of the parties' accounts; none for all. */
  accounts?: readonly string[];
  /** The id of the items' category; none for all. */
  category?: string | undefined;
}

/** About the movements of one category's items alone; its id is bound to @category. */
export const OF_CATEGORY = `item IN (
  SELECT stock.id FROM stock_groups product JOIN stock ON stock."group" = product.id
  WHERE product.category = @category)`;

/** The stock of every item over a period, from one pass over the journal of goods. */
export function stockPeriod(
  database: BooksDatabase,
  period: Period,
  by: keyof typeof PARTS = 'item',
  choice: MoveChoice = {},
): StockFigures[] {
  const sum = (condition: string) => `coalesce(sum(quantity) FILTER (WHERE ${condition}), 0)`;
  const kind = (name: string) => sum(`kind = '${name}' AND date >= @start`);
  const opening = sum('date < @start');
  const [purchases, salesReturns] = [kind('purchases'), kind('sales_returns')];
  const [purchaseReturns, leakage] = [kind('purchase_returns'), kind('leakage')];
  // Undivided, the index gives the items in their groups; a constant beside them would have all rows sorted.
  const groups = by === 'item' ? 'item' : 'item, part';
  const figures = rows<StockFigures>(
    database,
    // Most of the journal is sales: what all else leaves is there sooner than their sum.
    `SELECT item, ${PARTS[by]} AS part, ${opening} AS opening, ${purchases} AS purchases,
       ${salesReturns} AS sales_returns, -${purchaseReturns} AS purchase_returns, -${leakage} AS leakage,
       ${opening} + ${purchases} + ${salesReturns} + ${purchaseReturns} + ${leakage} - sum(quantity) AS sales,
       sum(quantity) AS closing
     FROM stock_moves INDEXED BY stock_moves_by_item WHERE date <= @end ${chosenMoves(choice)}
     GROUP BY ${groups} ORDER BY ${groups}`,
    {
      ...period,
      accounts: JSON.stringify(choice.accounts ?? []),
      paymentMode: choice.paymentMode ?? '',
      category: choice.category ?? '',
    },
  );
  return by === 'day' ? carriedOn(figures) : figures;
}

function chosenMoves({ accounts = [], paymentMode, isRegistered, category }: MoveChoice): string {
  const ofBills = [
    paymentMode && 'payment_mode = @paymentMode',
    isRegistered !== undefined && registeredParty('gstin', isRegistered),
  ].filter(Boolean);
  const bills = `SELECT bill.id FROM invoice_master bill JOIN invoice_party_details party ON party.id = bill.party`;
  return [
    category && `AND ${OF_CATEGORY}`,
    accounts.length > 0 && 'AND party_account IN (SELECT value FROM json_each(@accounts))',
    ofBills.length > 0 && `AND invoice IN (${bills} WHERE ${ofBills.join(' AND ')})`,
  ]
    .filter(Boolean)
    .join(' ');
}

/** Each day opens with what the day before left. */
function carriedOn(days: StockFigures[]): StockFigures[] {
  let last: StockFigures | undefined;
  for (const day of days) {
    const left = last?.item === day.item ? last.closing : 0;
    day.opening += left;
    day.closing += left;
    last = day;
  }
  return days;
}

export interface BatchInStock {
  item: string;
  /** Empty for the item's stock without a batch, which has no dates. */
  number: string;
  manufactured: string;
  expiry: string;
  quantity: number;
}

/** What there is of each batch by now, every saved document counted; batches that are used up are left out. */
export function batchesInStock(database: BooksDatabase): BatchInStock[] {
  return rows<BatchInStock>(
    database,
    `SELECT item, number, manufacturing_date AS manufactured, expiry_date AS expiry, held.quantity
     FROM (SELECT batch, sum(quantity) AS quantity FROM stock_moves GROUP BY batch HAVING sum(quantity) <> 0) held
     JOIN stock_batches ON stock_batches.id = held.batch
     ORDER BY item, expiry_date = '', expiry_date, number`,
  );
}
