import { type BooksDatabase, tuples } from '@zarvo/service/database';
import { groupBy } from '@zarvo/values/group-by';
import { keptFigure } from './kept-figures';
import { lineCost, type TaxMode } from './line-cost';

/** What a purchase bill says of one item's goods. */
export interface PurchaseReceipt {
  item: string;
  invoice: string;
  /** The bill's: goods that came before it cost nothing until then. */
  date: string;
  /** In thousandths of a unit. */
  quantity: number;
  tax_rate: number;
  /** In paise, with the bill's charges. */
  cost: Record<TaxMode, number>;
}

type StoredLine = [
  ...receipt: [item: string, invoice: string, date: string, quantity: number, tax_rate: number],
  ...amounts: [net: number, cgst: number, sgst: number, igst: number],
  ...accounts: [cgst: string | null, sgst: string | null, igst: string | null],
  ...charges: [added: number, added_tax: number, deducted: number],
];

const LINES = `
  SELECT line.product_id, line.invoice, bill.date, line.quantity, line.tax_rate,
    line.net_amount, line.cgst_amount, line.sgst_amount, line.igst_amount,
    line.cgst_account, line.sgst_account, line.igst_account, line.added, line.added_tax, line.deducted
  FROM invoice_master bill CROSS JOIN invoice_items line ON line.invoice = bill.id
  WHERE bill.invoice_type = 'PIN' AND line.line_type = 'ITEM' AND line.calculation_mode <> 'amount'
    AND line.product_id IS NOT NULL AND line.quantity > 0
  ORDER BY bill.date DESC, bill.entry DESC, line.position DESC`;

/** All that the year's purchase bills brought, by item, the newest bill first. */
export function purchaseReceipts(
  database: BooksDatabase,
): ReadonlyMap<string, readonly Readonly<PurchaseReceipt>[]> {
  return keptFigure(database, 'purchase receipts', () =>
    groupBy(tuples<StoredLine>(database, LINES).map(receiptOf), ({ item }) => item),
  );
}

/** What so many units come to at the cost of the first of these purchases; null where none cost anything. */
export function firstCost(
  receipts: readonly Readonly<PurchaseReceipt>[],
  taxMode: TaxMode,
  quantity: number,
): number | null {
  const first = receipts.findLast(({ cost }) => cost[taxMode] > 0);
  return first ? Math.round((first.cost[taxMode] * quantity) / first.quantity) : null;
}

function receiptOf(line: StoredLine): PurchaseReceipt {
  const [
    item,
    invoice,
    date,
    quantity,
    tax_rate,
    net_amount,
    cgst_amount,
    sgst_amount,
    igst_amount,
    ...more
  ] = line;
  const [cgst_account, sgst_account, igst_account, added, added_tax, deducted] = more;
  const { cost_exclusive: exclusive, cost_inclusive: inclusive } = lineCost({
    net_amount,
    cgst_amount,
    sgst_amount,
    igst_amount,
    cgst_account,
    sgst_account,
    igst_account,
    added,
    added_tax,
    deducted,
  });
  return { item, invoice, date, quantity, tax_rate, cost: { exclusive, inclusive } };
}
