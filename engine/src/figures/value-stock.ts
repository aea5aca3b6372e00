import { type BooksDatabase, rows } from '@zarvo/service/database';
import { groupBy } from '@zarvo/values/group-by';
import { worth } from './amounts';
import { keptFigure } from './kept-figures';

export type TaxMode = 'inclusive' | 'exclusive';

const COST = { inclusive: 'cost_inclusive', exclusive: 'cost_exclusive' } as const satisfies Record<
  TaxMode,
  string
>;

/** Units that cost the same, in thousandths, and their value in paise. */
export interface StockLayer {
  quantity: number;
  value: number;
  /** Where no cost is recorded, the units count at the item's purchase price. */
  isRecorded: boolean;
}

export interface StockValue {
  item: string;
  /** At the close of the day; at zero and below, the stock is worth nothing and has no layers. */
  quantity: number;
  layers: StockLayer[];
  value: number;
}

interface StockedItem {
  item: string;
  quantity: number;
  /** Opening stock with costs of its own, and the rest of it. */
  costed: number;
  cost: number;
  uncosted: number;
  opening_price: number;
  purchase_price: number;
  /** What comes on top of these prices, which are before GST; 0 where values are, too. */
  tax_rate: number;
}

interface Receipt {
  item: string;
  invoice: string | null;
  quantity: number;
  cost: number | null;
}

/**
 * What the stock at the close of a day is worth, for every item that had any or moved by then. What is there is taken
 * to have come last: it is covered by the newest purchases, less what went back to the supplier, and then by the
 * opening stock. With a rate of GST, only purchases billed at it count as recorded.
 */
export function valueStock(
  database: BooksDatabase,
  day: string,
  taxMode: TaxMode,
  billedRate?: number,
): readonly StockValue[] {
  return keptFigure(database, `stock ${day} ${taxMode} ${billedRate}`, () => {
    const receipts = readReceipts(database, day, taxMode, billedRate);
    const returned = returnedGoods(database, day);
    return stockedItems(database, day, taxMode).map(item =>
      stockValue(item, () => layersOf(item, receipts.get(item.item) ?? [], returned)),
    );
  });
}

/** The same stock, all at the purchase price that its items have now. */
export function valueStockAtPurchasePrice(
  database: BooksDatabase,
  day: string,
  taxMode: TaxMode,
): StockValue[] {
  return stockedItems(database, day, taxMode).map(item =>
    stockValue(item, () => [
      { quantity: item.quantity, value: atPurchasePrice(item, item.quantity), isRecorded: false },
    ]),
  );
}

function stockValue({ item, quantity }: StockedItem, layersOfStock: () => StockLayer[]): StockValue {
  const layers = quantity > 0 ? layersOfStock() : [];
  return { item, quantity, layers, value: layers.reduce((sum, layer) => sum + layer.value, 0) };
}

function atPurchasePrice(item: StockedItem, quantity: number): number {
  return worth(item.purchase_price, quantity, item.tax_rate);
}

function layersOf(item: StockedItem, receipts: readonly Receipt[], returned: ReturnedGoods): StockLayer[] {
  const layers: StockLayer[] = [];
  let left = item.quantity;
  const cover = (available: number, value: (quantity: number) => number, isRecorded: boolean) => {
    const quantity = Math.min(left, available);
    if (quantity <= 0) return;
    layers.push({ quantity, value: value(quantity), isRecorded });
    left -= quantity;
  };

  for (const { invoice, quantity, cost } of receipts) {
    if (left <= 0) break;
    const available = quantity - returned.take(invoice, item.item, quantity);
    if (cost === null) cover(available, taken => atPurchasePrice(item, taken), false);
    else cover(available, taken => Math.round((cost * taken) / quantity), true);
  }
  const opening = openingLayer(item);
  cover(opening.quantity, taken => Math.round((opening.value * taken) / opening.quantity), true);
  cover(left, taken => atPurchasePrice(item, taken), false);
  return layers;
}

/** All opening stock together, at its own cost or at the opening price; what has neither stays out. */
function openingLayer({ costed, cost, uncosted, opening_price, tax_rate }: StockedItem) {
  const priced = opening_price ? uncosted : 0;
  return { quantity: costed + priced, value: cost + worth(opening_price, priced, tax_rate) };
}

function stockedItems(database: BooksDatabase, day: string, taxMode: TaxMode): StockedItem[] {
  return rows<StockedItem>(
    database,
    `SELECT moved.item, moved.quantity, coalesce(opening.costed, 0) AS costed, coalesce(opening.cost, 0) AS cost,
       coalesce(opening.uncosted, 0) AS uncosted, item.price AS opening_price, item.purchase_price,
       iif(? = 'inclusive', product.gst_rate, 0) AS tax_rate
     FROM (SELECT item, sum(quantity) AS quantity FROM stock_moves INDEXED BY stock_moves_by_item
           WHERE date <= ? GROUP BY item) moved
     LEFT JOIN (SELECT item, total(${COST[taxMode]}) AS cost,
         total(quantity) FILTER (WHERE ${COST[taxMode]} IS NOT NULL) AS costed,
         total(quantity) FILTER (WHERE ${COST[taxMode]} IS NULL) AS uncosted
       FROM inventory_opening_lots GROUP BY item) opening ON opening.item = moved.item
     JOIN stock item ON item.id = moved.item JOIN stock_groups product ON product.id = item."group"
     ORDER BY moved.item`,
    taxMode,
    day,
  );
}

/** By item, newest first; purchases billed at another rate than the one asked for stand behind, without a cost. */
function readReceipts(
  database: BooksDatabase,
  day: string,
  taxMode: TaxMode,
  billedRate: number | undefined,
): ReadonlyMap<string, Receipt[]> {
  const isOther = `(SELECT tax_rate FROM invoice_items
    WHERE invoice = move.invoice AND product_id = move.item LIMIT 1) IS NOT @billedRate`;
  const found = rows<Receipt>(
    database,
    `SELECT item, invoice, quantity, iif(other, NULL, cost) AS cost
     FROM (SELECT *, ${COST[taxMode]} AS cost, @billedRate IS NOT NULL AND ${isOther} AS other
           FROM stock_moves move INDEXED BY stock_moves_by_item
           WHERE date <= @day AND kind = 'purchases')
     ORDER BY item, other, date DESC, entry DESC, n DESC`,
    { day, billedRate: billedRate ?? null },
  );
  return groupBy(found, receipt => receipt.item);
}

interface ReturnedGoods {
  /** How many of these units of a purchase went back; each returned unit is taken off once. */
  take(invoice: string | null, item: string, quantity: number): number;
}

interface StoredReturn {
  item: string;
  quantity: number;
  /** The purchases that it can mean: suppliers' numbers aren't always unique. */
  bills: string | null;
}

const RETURNS = `
  SELECT line.product_id AS item, sum(line.quantity) AS quantity,
    (SELECT group_concat(bill.id) FROM invoice_master bill
     WHERE bill.invoice_type = 'PIN' AND bill.invoice_date = line.original_invoice_date
       AND upper(trim(bill.invoice_number)) = upper(trim(line.original_invoice_number))
       AND (bill.party_account = back.party_account OR (back.party_account IS NULL AND bill.party_account IS NULL
         AND (SELECT name FROM invoice_party_details WHERE id = bill.party) = party.name COLLATE NOCASE))) AS bills
  FROM invoice_master back JOIN invoice_items line ON line.invoice = back.id
  JOIN invoice_party_details party ON party.id = back.party
  WHERE back.invoice_type = 'PR' AND back.date <= ? AND line.line_type = 'ITEM' AND line.calculation_mode <> 'amount'
    AND line.original_invoice_number <> ''
  GROUP BY line.product_id, line.original_invoice_date, upper(trim(line.original_invoice_number)),
    coalesce(back.party_account, party.name)`;

function returnedGoods(database: BooksDatabase, day: string): ReturnedGoods {
  const left = new Map<string, { quantity: number }>();
  for (const { item, quantity, bills } of rows<StoredReturn>(database, RETURNS, day)) {
    const shared = { quantity };
    for (const bill of bills?.split(',') ?? []) left.set(`${bill} ${item}`, shared);
  }
  return {
    take(invoice, item, quantity) {
      const returned = left.get(`${invoice} ${item}`);
      const taken = Math.min(returned?.quantity ?? 0, quantity);
      if (returned) returned.quantity -= taken;
      return taken;
    },
  };
}
