import { type BooksDatabase, tuples } from '@zarvo/service/database';
import { keptFigure } from './kept-figures';
import type { TaxMode } from './line-cost';
import { type PurchaseReceipt, purchaseReceipts, type Receipts, worthAt } from './purchase-receipts';
import { type ReturnedUnits, returnedGoods } from './returned-goods';
import { type WaitingGoods, waitingGoods } from './waiting-goods';

/** Units that cost the same, in thousandths, and their value in paise. */
export interface StockLayer {
  quantity: number;
  value: number;
  /**
   * What the value rests on: a bill, the cost of an opening lot or the opening price; or else the item's purchase price
   * or first purchase. Units without any price, and those that wait for their bill, are worth nothing.
   */
  kind: 'recorded' | 'estimated' | 'unpriced' | 'unbilled';
}

export interface StockValue {
  item: string;
  /** At the close of the day; at zero and below, the stock is worth nothing. */
  quantity: number;
  /** Goods that went without a bill are still among them, since nobody owes anything for them yet. */
  layers: StockLayer[];
  value: number;
  /** Units that were sold before their bill came, or was entered: what they cost isn't known yet. */
  soldUnbilled: number;
}

interface ValueChoice {
  billedRate?: number | undefined;
  /** Ids of the only items that are asked for. */
  items?: readonly string[];
}

interface StockedItem {
  item: string;
  quantity: number;
  /** Opening stock with costs of its own, without, and at no cost: it was free, or came over without its bill. */
  costed: number;
  cost: number;
  uncosted: number;
  costless: number;
  opening_price: number;
  purchase_price: number;
  gst_rate: number;
}

type StoredItem = [
  ...moved: [item: string, quantity: number | null, hasEntries: 0 | 1],
  ...opening: [costed: number, cost: number, uncosted: number, costless: number],
  ...prices: [opening_price: number, purchase_price: number, gst_rate: number],
];

interface ValuedItem extends StockedItem {
  goods: Omit<WaitingGoods, 'item'>;
  /** What of the opening stock was free. */
  free: number;
  /** Those that count by the day, in the order in which they cover the stock. */
  receipts: readonly Readonly<PurchaseReceipt>[];
  /** Null where a receipt counts as if no cost were recorded. */
  costOf(receipt: Readonly<PurchaseReceipt>): number | null;
  /** Without a price, at the item's first purchase; null where there is none. */
  worthAt(price: number, quantity: number): number | null;
}

/**
 * What the stock at the close of a day is worth, for every item that had any or moved by then. It is valued as the
 * accounts know it: goods count from the day of their bill. What is there is taken to have come last: it is covered by
 * the newest purchases, less what went back to the supplier, and then by the opening stock. With a rate of GST, only
 * purchases billed at it count as recorded.
 */
export function valueStock(
  database: BooksDatabase,
  day: string,
  taxMode: TaxMode,
  billedRate?: number,
): readonly StockValue[] {
  return keptFigure(database, `stock ${day} ${taxMode} ${billedRate}`, () =>
    valueAsBilled(database, day, taxMode, { billedRate }),
  );
}

/** The same for these items alone, without going through the moves of all others. */
export function valueStockOf(
  database: BooksDatabase,
  items: readonly string[],
  day: string,
  taxMode: TaxMode,
): StockValue[] {
  return valueAsBilled(database, day, taxMode, { items });
}

function valueAsBilled(
  database: BooksDatabase,
  day: string,
  taxMode: TaxMode,
  choice: ValueChoice,
): StockValue[] {
  const bought = purchaseReceipts(database, choice.items);
  const returned = returnedGoods(database, day, bought);
  return valuedItems(database, day, taxMode, bought, choice).map(item =>
    stockValue(item, quantity =>
      layersOf(item, quantity, receipt =>
        leftOf(receipt.quantity, item.costOf(receipt), returned.get(receipt.line), taxMode),
      ),
    ),
  );
}

export function stockWorth(stock: readonly StockValue[]): number {
  return stock.reduce((sum, { value }) => sum + value, 0);
}

/** The same stock, all at the purchase price that its items have now. */
export function valueStockAtPurchasePrice(
  database: BooksDatabase,
  day: string,
  taxMode: TaxMode,
): StockValue[] {
  return valuedItems(database, day, taxMode, purchaseReceipts(database)).map(item =>
    stockValue(item, quantity => [atCurrentCost(item, quantity)]),
  );
}

function stockValue(
  { item, quantity, costless, free, goods }: ValuedItem,
  layersOfStock: (quantity: number) => StockLayer[],
): StockValue {
  const booked = quantity - goods.waiting - carriedUnbilled(costless - free, goods);
  const layers = booked > 0 ? layersOfStock(booked) : [];
  const unbilled = quantity - Math.max(booked, 0);
  if (unbilled > 0) layers.unshift({ quantity: unbilled, value: 0, kind: 'unbilled' });
  return {
    item,
    quantity,
    layers,
    value: layers.reduce((sum, layer) => sum + layer.value, 0),
    soldUnbilled: Math.max(0, -booked),
  };
}

/** Bills take no more than there is: the opening stock may have been corrected, or both years have billed the goods. */
function carriedUnbilled(
  opened: number,
  { carried, carriedIn, carriedOut }: Omit<WaitingGoods, 'item'>,
): number {
  const billed = carried - carriedIn - carriedOut;
  const [least, most] = [Math.min(0, opened, carriedOut), Math.max(0, opened, carriedIn)];
  return Math.min(Math.max(opened - billed, least), most);
}

interface CountedUnits {
  quantity: number;
  cost: number | null;
}

/** What was only rounded on a return stays with the goods that are left: so these cost what the accounts have. */
function leftOf(
  quantity: number,
  cost: number | null,
  returned: ReturnedUnits | undefined,
  taxMode: TaxMode,
): CountedUnits {
  if (!returned) return { quantity, cost };
  const left = quantity - returned.quantity;
  return {
    quantity: left,
    cost: cost === null ? null : Math.max(0, (cost * left) / quantity + returned.rounded[taxMode]),
  };
}

function layersOf(
  item: ValuedItem,
  stock: number,
  leftOfReceipt: (receipt: Readonly<PurchaseReceipt>) => CountedUnits,
): StockLayer[] {
  const layers: StockLayer[] = [];
  let left = stock;
  const cover = (available: number, layerOf: (quantity: number) => StockLayer) => {
    const quantity = Math.min(left, available);
    if (quantity <= 0) return;
    layers.push(layerOf(quantity));
    left -= quantity;
  };
  const part = (whole: StockLayer) => (quantity: number) => ({
    ...whole,
    quantity,
    value: Math.round((whole.value * quantity) / whole.quantity),
  });

  for (const receipt of item.receipts) {
    if (left <= 0) break;
    const { quantity, cost } = leftOfReceipt(receipt);
    cover(
      quantity,
      cost === null ? taken => atCurrentCost(item, taken) : part({ quantity, value: cost, kind: 'recorded' }),
    );
  }
  const opening = openingLayer(item);
  cover(opening.quantity, part(opening));
  cover(left, taken => atCurrentCost(item, taken));
  return layers;
}

/** All opening stock together, whichever part has a cost of its own; what has no price at all stays out. */
function openingLayer({
  costed,
  cost,
  uncosted,
  free,
  opening_price,
  purchase_price,
  worthAt,
}: ValuedItem): StockLayer {
  const value = uncosted ? worthAt(opening_price || purchase_price, uncosted) : 0;
  return {
    quantity: costed + free + (value === null ? 0 : uncosted),
    value: cost + (value ?? 0),
    kind: uncosted && !opening_price ? 'estimated' : 'recorded',
  };
}

function atCurrentCost({ purchase_price, opening_price, worthAt }: ValuedItem, quantity: number): StockLayer {
  const value = worthAt(purchase_price || opening_price, quantity);
  return value === null ? { quantity, value: 0, kind: 'unpriced' } : { quantity, value, kind: 'estimated' };
}

const NOTHING_WAITS = { waiting: 0, carried: 0, carriedIn: 0, carriedOut: 0 };

function valuedItems(
  database: BooksDatabase,
  day: string,
  taxMode: TaxMode,
  bought: Receipts,
  { billedRate, items }: ValueChoice = {},
): ValuedItem[] {
  const waiting = waitingGoods(database, day);
  // Purchases billed at another rate than the one asked for stand behind, without a cost.
  const isOther = ({ tax_rate }: Readonly<PurchaseReceipt>) =>
    billedRate !== undefined && tax_rate !== billedRate;
  const costOf = (receipt: Readonly<PurchaseReceipt>) => (isOther(receipt) ? null : receipt.cost[taxMode]);
  return stockedItems(database, day, taxMode, items).map(item => {
    const receipts = bought.get(item.item) ?? [];
    const goods = waiting.get(item.item) ?? NOTHING_WAITS;
    const counted = receipts.filter(({ date }) => date <= day);
    // These are fields of the item itself: copies of all items would take as long as the rest.
    return Object.assign(item, {
      goods,
      free: Math.max(0, item.costless - goods.carried),
      receipts:
        billedRate === undefined
          ? counted
          : [...counted.filter(receipt => !isOther(receipt)), ...counted.filter(isOther)],
      costOf,
      // Bought later or not: the opening costs the same on every day.
      worthAt: (price: number, quantity: number) =>
        worthAt({ price, gst_rate: item.gst_rate }, receipts, taxMode, quantity),
    });
  });
}

function stockedItems(
  database: BooksDatabase,
  day: string,
  taxMode: TaxMode,
  chosen: readonly string[] | undefined,
): StockedItem[] {
  const cost = taxMode === 'inclusive' ? 'cost_inclusive' : 'cost_exclusive';
  const items = tuples<StoredItem>(
    database,
    `SELECT item.id, (SELECT sum(quantity) FROM stock_moves move WHERE move.item = item.id AND date <= @day),
       item.id IN (SELECT product FROM inventory_movements), coalesce(opening.costed, 0),
       coalesce(opening.cost, 0), coalesce(opening.uncosted, 0), coalesce(opening.costless, 0),
       item.price, item.purchase_price, product.gst_rate
     FROM stock item JOIN stock_groups product ON product.id = item."group"
     LEFT JOIN (SELECT item, total(${cost}) AS cost,
         total(quantity) FILTER (WHERE ${cost} <> 0) AS costed,
         total(quantity) FILTER (WHERE ${cost} IS NULL) AS uncosted,
         total(quantity) FILTER (WHERE ${cost} = 0) AS costless
       FROM inventory_opening_lots GROUP BY item) opening ON opening.item = item.id
     ${chosen ? 'WHERE item.id IN (SELECT value FROM json_each(@chosen))' : ''}
     ORDER BY item.id`,
    { day, ...(chosen && { chosen: JSON.stringify(chosen) }) },
  );
  return items.flatMap(
    ([item, moved, hasEntries, costed, cost, uncosted, costless, opening_price, purchase_price, gst_rate]) =>
      // A bill may be of an earlier day than its goods.
      moved === null && !hasEntries
        ? []
        : {
            item,
            quantity: moved ?? 0,
            costed,
            cost,
            uncosted,
            costless,
            opening_price,
            purchase_price,
            gst_rate,
          },
  );
}
