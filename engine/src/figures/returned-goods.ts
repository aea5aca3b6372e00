import { namedBillKey } from '@zarvo/bill-model/original-bills';
import { type BooksDatabase, rows } from '@zarvo/service/database';
import { groupBy } from '@zarvo/values/group-by';
import { isNamedBill, NAMING_LINES } from './bill-party';
import { billedCost, type TaxMode } from './line-cost';
import type { PurchaseReceipt, Receipts } from './purchase-receipts';
import { type PurchaseLastYear, purchasesLastYear } from './purchases-last-year';
import type { TaxAccounts, TaxAmounts } from './taxed-line';
import { yearBounds } from './year-bounds';

/** What went back of one purchase's line. */
export interface ReturnedUnits {
  quantity: number;
  /** How many returns took from it. */
  parts: number;
  /** In paise: what the line was billed at for these units, less what was credited, as far as that comes from rounding. */
  rounded: Record<TaxMode, number>;
}

/** What went back of an item's opening stock, with what it had cost in paise. */
export type ReturnedOpening = { quantity: number } & Record<TaxMode, number>;

interface ReturnedGoods {
  /** Of this year's purchases, by their lines. */
  bought: ReadonlyMap<string, ReturnedUnits>;
  /** Of last year's, by item. */
  opened: ReadonlyMap<string, ReturnedOpening>;
}

/** Units that came together at one cost: a purchase's line, or an opening lot. */
type GoodsSource = Pick<PurchaseReceipt, 'line' | 'batch' | 'quantity' | 'billed'>;

interface StoredReturn extends TaxAmounts, TaxAccounts {
  item: string;
  batch: string | null;
  date: string;
  quantity: number;
  net_amount: number;
  /** The purchases that it can mean: suppliers' numbers aren't always unique. */
  bills: string | null;
  /** The bill that it names. */
  number: string;
  billed: string;
}

const RETURNS = `
  SELECT line.product_id AS item, line.batch_id AS batch, back.date, line.quantity, line.net_amount,
    line.cgst_amount, line.sgst_amount, line.igst_amount, line.cgst_account, line.sgst_account, line.igst_account,
    line.original_invoice_number AS number, line.original_invoice_date AS billed,
    (SELECT group_concat(named.id) FROM invoice_master named WHERE ${isNamedBill()}) AS bills
  FROM ${NAMING_LINES}
  WHERE back.invoice_type = 'PR' AND back.date <= ? AND line.line_type = 'ITEM' AND line.calculation_mode <> 'amount'
    AND line.product_id IS NOT NULL AND line.quantity > 0
  ORDER BY back.date, back.entry, line.position`;

const AT_PRICE = 'coalesce(nullif(item.price, 0), item.purchase_price) * lot.quantity / 10';
const OPENING_LOTS = `
  SELECT lot.id AS line, lot.batch, lot.quantity, coalesce(lot.cost_exclusive, ${AT_PRICE}) AS exclusive,
    coalesce(lot.cost_inclusive, ${AT_PRICE} * (100 + coalesce(item.opening_gst_rate, product.gst_rate)) / 100) AS inclusive
  FROM inventory_opening_lots lot JOIN stock item ON item.id = lot.item
  JOIN stock_groups product ON product.id = item."group"
  WHERE lot.quantity > 0 AND lot.batch IN (SELECT value FROM json_each(?))`;

/** Each paper rounds its taxable value and two taxes: the purchase's own does, and that of each return. */
const ROUNDED_PAISE = 2;
const NOTHING_RETURNED: ReturnedUnits = { quantity: 0, parts: 0, rounded: { exclusive: 0, inclusive: 0 } };

/** What had gone back by the close of a day, of these purchases and of what was there before them. */
export function returnedGoods(database: BooksDatabase, day: string, bought: Receipts): ReturnedGoods {
  const { start } = yearBounds(database);
  const found = rows<StoredReturn>(database, RETURNS, day);
  const isOpened = ({ bills, billed }: StoredReturn) => !bills && billed !== '' && billed < start;
  const all = found.filter(back => !isOpened(back));
  // Those that name their bill come first: the others leave them what only these can have taken.
  const backs = [...all.filter(({ bills }) => bills), ...all.filter(({ bills }) => !bills)];
  const opened = openedGoods(
    database,
    backs.flatMap(({ bills, batch }) => (bills || !batch ? [] : batch)),
  );
  const returned = new Map<string, ReturnedUnits>();
  for (const back of backs) {
    const receipts = bought.get(back.item) ?? [];
    let left = back.quantity;
    for (const source of likeliestFirst(back, receipts, opened.get(back.batch) ?? [])) {
      const before = returned.get(source.line) ?? NOTHING_RETURNED;
      const taken = Math.min(left, source.quantity - before.quantity);
      if (taken <= 0) continue;
      returned.set(source.line, withReturned(before, source, back, taken));
      left -= taken;
    }
  }
  return { bought: returned, opened: returnedOpenings(database, found.filter(isOpened)) };
}

/** What is in no purchase that last year's stock was valued by costs what the opening stock does: it stays out. */
function returnedOpenings(
  database: BooksDatabase,
  backs: readonly StoredReturn[],
): ReadonlyMap<string, ReturnedOpening> {
  const returned = new Map<string, ReturnedOpening>();
  if (!backs.length) return returned;
  const purchases = purchasesLastYear(database);
  const left = new Map(purchases.map(purchase => [purchase, purchase.quantity]));
  const ofBills = groupBy(purchases, ({ item, bill }) => `${item} ${bill}`);
  for (const back of backs) {
    const credited = billedCost(back);
    const distance = ({ exclusive, quantity }: PurchaseLastYear) =>
      Math.abs(exclusive / quantity - credited.exclusive / back.quantity);
    const named = ofBills.get(`${back.item} ${namedBillKey(back.number, back.billed)}`) ?? [];
    let units = back.quantity;
    for (const purchase of named.toSorted((one, two) => distance(one) - distance(two))) {
      const open = left.get(purchase) ?? 0;
      const taken = Math.min(units, open);
      const before = returned.get(back.item) ?? { quantity: 0, exclusive: 0, inclusive: 0 };
      const cost = (taxMode: TaxMode) => {
        const [own, paid] = [purchase[taxMode] / purchase.quantity, credited[taxMode] / back.quantity];
        // What was only rounded on the return stays with the goods that are left.
        return before[taxMode] + taken * (Math.abs(own - paid) * taken <= 2 * ROUNDED_PAISE ? paid : own);
      };
      left.set(purchase, open - taken);
      returned.set(back.item, {
        quantity: before.quantity + taken,
        exclusive: cost('exclusive'),
        inclusive: cost('inclusive'),
      });
      units -= taken;
    }
  }
  return returned;
}

/** What of these batches was there when the year began. */
function openedGoods(
  database: BooksDatabase,
  batches: readonly string[],
): ReadonlyMap<string | null, GoodsSource[]> {
  const lots = rows<Omit<GoodsSource, 'billed'> & Record<TaxMode, number>>(
    database,
    OPENING_LOTS,
    JSON.stringify(batches),
  );
  return groupBy(
    lots.map(({ exclusive, inclusive, ...lot }) => ({ ...lot, billed: { exclusive, inclusive } })),
    ({ batch }) => batch,
  );
}

function withReturned(
  before: ReturnedUnits,
  source: GoodsSource,
  back: StoredReturn,
  taken: number,
): ReturnedUnits {
  const parts = before.parts + 1;
  const credited = billedCost(back);
  const rounded = (taxMode: TaxMode) => {
    const more = (source.billed[taxMode] / source.quantity - credited[taxMode] / back.quantity) * taken;
    return before.rounded[taxMode] + (Math.abs(more) <= (parts + 1) * ROUNDED_PAISE ? more : 0);
  };
  return {
    quantity: before.quantity + taken,
    parts,
    rounded: { exclusive: rounded('exclusive'), inclusive: rounded('inclusive') },
  };
}

/**
 * What the returned goods can have come with: the bill that they name, its units of their own batch first; or else all
 * that the batch had by then. What cost the most alike goes back first, and of what cost the same the newest, so that
 * nobody sends free goods back for money.
 */
function likeliestFirst(
  back: StoredReturn,
  receipts: readonly PurchaseReceipt[],
  opened: readonly GoodsSource[],
): readonly GoodsSource[] {
  const { batch, date } = back;
  const named = back.bills?.split(',');
  const sources = named
    ? receipts.filter(({ invoice }) => named.includes(invoice))
    : [...receipts.filter(receipt => receipt.batch === batch && receipt.date <= date), ...opened];
  const unitPaise = (paise: number, quantity: number) => (paise * 1000) / quantity;
  const credited = unitPaise(billedCost(back).exclusive, back.quantity);
  const distance = ({ billed, quantity }: GoodsSource) =>
    Math.round(Math.abs(unitPaise(billed.exclusive, quantity) - credited));
  const isOther = (source: GoodsSource) => Number(source.batch !== batch);
  return sources.toSorted((one, two) => isOther(one) - isOther(two) || distance(one) - distance(two));
}
