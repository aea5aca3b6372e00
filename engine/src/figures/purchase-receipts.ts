import { type BooksDatabase, tuples } from '@zarvo/service/database';
import { groupBy } from '@zarvo/values/group-by';
import { worth } from './amounts';
import { keptFigure } from './kept-figures';
import { BILLED_EXCLUSIVE, chargedCost, type TaxMode } from './line-cost';

/** What a purchase bill says of one item's goods. */
export interface PurchaseReceipt {
  item: string;
  invoice: string;
  line: string;
  /** None: the item's stock without a batch. */
  batch: string | null;
  /** The bill's: goods that came before it cost nothing until then. */
  date: string;
  /** In thousandths of a unit. */
  quantity: number;
  tax_rate: number;
  /** In paise, without the bill's charges and with them. */
  billed: Record<TaxMode, number>;
  cost: Record<TaxMode, number>;
}

type StoredLine = [
  ...source: [item: string, invoice: string, line: string, batch: string | null],
  ...receipt: [date: string, quantity: number, tax_rate: number],
  ...billed: [inclusive: number, exclusive: number],
  ...charges: [added: number, added_tax: number, deducted: number],
];

const OF_ALL = 'invoice_master bill CROSS JOIN invoice_items line ON line.invoice = bill.id';
/** `item_lines` has what is asked of the bill, too: no other item's line is read. */
const OF_ITEMS = `item_lines bill CROSS JOIN invoice_items line
  ON line.id = bill.line AND bill.item IN (SELECT value FROM json_each(@items))`;

const linesOf = (bills: string) => `
  SELECT line.product_id, line.invoice, line.id, line.batch_id, bill.date, line.quantity, line.tax_rate,
    line.net_amount, ${BILLED_EXCLUSIVE}, line.added, line.added_tax, line.deducted
  FROM ${bills}
  WHERE bill.invoice_type = 'PIN' AND line.line_type = 'ITEM' AND line.calculation_mode <> 'amount'
    AND line.product_id IS NOT NULL AND line.quantity > 0
  ORDER BY bill.date DESC, bill.entry DESC, line.position DESC`;

export type Receipts = ReadonlyMap<string, readonly Readonly<PurchaseReceipt>[]>;

/** All that the year's purchase bills brought, by item, the newest bill first; with ids, of these items alone. */
export function purchaseReceipts(database: BooksDatabase, items?: readonly string[]): Receipts {
  const byItem = (lines: StoredLine[]) => groupBy(lines.map(receiptOf), ({ item }) => item);
  if (items) return byItem(tuples(database, linesOf(OF_ITEMS), { items: JSON.stringify(items) }));
  return keptFigure(database, 'purchase receipts', () => byItem(tuples(database, linesOf(OF_ALL))));
}

/** What so many units come to at a price before GST; without any, at the item's first purchase. Null where none tells. */
export function worthAt(
  { price, gst_rate }: { price: number; gst_rate: number },
  receipts: readonly Readonly<PurchaseReceipt>[],
  taxMode: TaxMode,
  quantity: number,
): number | null {
  if (price) return worth(price, quantity, taxMode === 'inclusive' ? gst_rate : 0);
  return firstCost(receipts, taxMode, quantity);
}

/** What so many units come to at the cost of the first of these purchases; null where none cost anything. */
function firstCost(
  receipts: readonly Readonly<PurchaseReceipt>[],
  taxMode: TaxMode,
  quantity: number,
): number | null {
  const first = receipts.findLast(({ cost }) => cost[taxMode] > 0);
  return first ? Math.round((first.cost[taxMode] * quantity) / first.quantity) : null;
}

/** Each name stands alone: collecting the rest of a list, or spreading a record, takes several times as long. */
function receiptOf([
  item,
  invoice,
  line,
  batch,
  date,
  quantity,
  tax_rate,
  inclusive,
  exclusive,
  added,
  added_tax,
  deducted,
]: StoredLine): PurchaseReceipt {
  const billed = { exclusive, inclusive };
  const cost = chargedCost(billed, { added, added_tax, deducted });
  return { item, invoice, line, batch, date, quantity, tax_rate, billed, cost };
}
