import { type BooksDatabase, tuples } from '@zarvo/service/database';
import { keptFigure } from './kept-figures';
import type { TaxMode } from './line-cost';
import { type PurchaseReceipt, purchaseReceipts, type Receipts, worthAt } from './purchase-receipts';
import { type ReturnedOpening, type ReturnedUnits, returnedGoods } from './returned-goods';
import { type WaitingGoods, waitingGoods } from './waiting-goods';

/** Units that cost the same, in thousandths, and their value in paise. */
export interface StockLayer {
  quantity: number;
  value: number;
  /** Units without any price, and those that wait for their bill, are worth nothing. */
  kind: 'valued' | 'unpriced' | 'unbilled';
  /** The purchase of this year that brought them. */
  invoice?: string;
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
  /** Another one than now where the rate has changed since. */
  opening_gst_rate: number;
}

type StoredItem = [
  ...moved: [item: string, quantity: number | null, hasEntries: 0 | 1],
  ...opening: [costed: number, cost: number, uncosted: number, costless: number],
  ...prices: [opening_price: number, purchase_price: number, gst_rate: number, opening_gst_rate: number],
];

interface ValuedItem extends StockedItem {
  goods: Omit<WaitingGoods, 'item'>;
  /** What of the opening stock was free. */
  free: number;
  /** Those that count by the day, in the order in which they cover the stock. */
  receipts: readonly Readonly<PurchaseReceipt>[];
  /** What so many units cost at a price; without any, at the item's first purchase. */
  layerAt(price: number, gst_rate: number, quantity: number): StockLayer;
}

/**
 * What the stock at the close of a day is worth, for every item that had any or moved by then. It is valued as the
 * accounts know it: goods count from the day of their bill. What is there is taken to have come last: it is covered by
 * the newest purchases, less what went back to the supplier, and then by the opening stock.
 */
export function valueStock(database: BooksDatabase, day: string, taxMode: TaxMode): readonly StockValue[] {
  return keptFigure(database, `stock ${day} ${taxMode}`, () => valueAsBilled(database, day, taxMode));
}

/** The same for these items alone, without going through the moves of all others. */
export function valueStockOf(
  database: BooksDatabase,
  items: readonly string[],
  day: string,
  taxMode: TaxMode,
): StockValue[] {
  return valueAsBilled(database, day, taxMode, items);
}

function valueAsBilled(
  database: BooksDatabase,
  day: string,
  taxMode: TaxMode,
  items?: readonly string[],
): StockValue[] {
  const bought = purchaseReceipts(database, items);
  const returned = returnedGoods(database, day, bought);
  return valuedItems(database, day, taxMode, bought, items).map(item =>
    stockValue(item, quantity =>
      layersOf(item, quantity, openingLeft(item, returned.opened.get(item.item), taxMode), receipt =>
        leftOf(receipt, returned.bought.get(receipt.line), taxMode),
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
    stockValue(item, quantity => [
      item.layerAt(item.purchase_price || item.opening_price, item.gst_rate, quantity),
    ]),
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

/** What was only rounded on a return stays with the goods that are left: so these cost what the accounts have. */
function leftOf(
  { invoice, quantity, cost }: Readonly<PurchaseReceipt>,
  returned: ReturnedUnits | undefined,
  taxMode: TaxMode,
): StockLayer {
  const left = quantity - (returned?.quantity ?? 0);
  const value = returned
    ? Math.max(0, (cost[taxMode] * left) / quantity + returned.rounded[taxMode])
    : cost[taxMode];
  return { quantity: left, value, kind: 'valued', invoice };
}

function layersOf(
  item: ValuedItem,
  stock: number,
  opening: StockLayer,
  leftOfReceipt: (receipt: Readonly<PurchaseReceipt>) => StockLayer,
): StockLayer[] {
  const layers: StockLayer[] = [];
  let left = stock;
  const cover = (whole: StockLayer) => {
    const quantity = Math.min(left, whole.quantity);
    if (quantity <= 0) return;
    layers.push({ ...whole, quantity, value: Math.round((whole.value * quantity) / whole.quantity) });
    left -= quantity;
  };
  for (const receipt of item.receipts) {
    if (left <= 0) break;
    cover(leftOfReceipt(receipt));
  }
  cover(opening);
  // Goods of an earlier year's sales have come back, or were found: they cost what the opening stock does.
  if (left > 0) layers.push(atOpeningPrice(item, left));
  return layers;
}

/** What went back of last year's purchases takes along what it had cost: so nobody has a profit by sending goods back. */
function openingLeft(item: ValuedItem, returned: ReturnedOpening | undefined, taxMode: TaxMode): StockLayer {
  const opening = openingLayer(item);
  if (!returned) return opening;
  const quantity = Math.max(0, opening.quantity - returned.quantity);
  return { ...opening, quantity, value: Math.max(0, opening.value - returned[taxMode]) };
}

/** All opening stock together, whichever part has a cost of its own; what has no price at all stays out. */
function openingLayer(item: ValuedItem): StockLayer {
  const { costed, cost, uncosted, free } = item;
  const left = costed + uncosted;
  // A merged duplicate that opened below zero had sold some of these goods: they went at what they cost.
  if (uncosted < 0)
    return { quantity: left + free, value: left > 0 ? (cost * left) / costed : 0, kind: 'valued' };
  const rest = atOpeningPrice(item, uncosted);
  return {
    quantity: costed + free + (rest.kind === 'valued' ? uncosted : 0),
    value: cost + rest.value,
    kind: 'valued',
  };
}

/** A purchase price that is typed later counts for later purchases alone. */
function atOpeningPrice(item: ValuedItem, quantity: number): StockLayer {
  return item.layerAt(item.opening_price || item.purchase_price, item.opening_gst_rate, quantity);
}

const NOTHING_WAITS = { waiting: 0, carried: 0, carriedIn: 0, carriedOut: 0 };

function valuedItems(
  database: BooksDatabase,
  day: string,
  taxMode: TaxMode,
  bought: Receipts,
  items?: readonly string[],
): ValuedItem[] {
  const waiting = waitingGoods(database, day);
  return stockedItems(database, day, taxMode, items).map(item => {
    const receipts = bought.get(item.item) ?? [];
    const goods = waiting.get(item.item) ?? NOTHING_WAITS;
    // These are fields of the item itself: copies of all items would take as long as the rest.
    return Object.assign(item, {
      goods,
      free: Math.max(0, item.costless - goods.carried),
      receipts: receipts.filter(({ date }) => date <= day),
      layerAt(price: number, gst_rate: number, quantity: number): StockLayer {
        // Bought later or not: the opening costs the same on every day.
        const value = worthAt({ price, gst_rate }, receipts, taxMode, quantity);
        return { quantity, value: value ?? 0, kind: value === null ? 'unpriced' : 'valued' };
      },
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
       item.price, item.purchase_price, product.gst_rate, coalesce(item.opening_gst_rate, product.gst_rate)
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
    ([
      item,
      moved,
      hasEntries,
      costed,
      cost,
      uncosted,
      costless,
      opening_price,
      purchase_price,
      gst_rate,
      opening_gst_rate,
    ]) =>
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
            opening_gst_rate,
          },
  );
}
