import { type BooksDatabase, rows } from '@zarvo/service/database';
import { groupBy } from '@zarvo/values/group-by';
import { keptFigure } from './kept-figures';
import { type CostedLine, lineCost, type TaxMode } from './line-cost';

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

type StoredLine = Omit<CostedLine, 'taxable_amount'> & Omit<PurchaseReceipt, 'cost'>;

const LINES = `
  SELECT line.product_id AS item, line.invoice, bill.date, line.quantity, line.tax_rate, line.net_amount,
    line.cgst_amount, line.sgst_amount, line.igst_amount, line.cgst_account, line.sgst_account, line.igst_account,
    line.added, line.added_tax, line.deducted
  FROM invoice_master bill CROSS JOIN invoice_items line ON line.invoice = bill.id
  WHERE bill.invoice_type = 'PIN' AND line.line_type = 'ITEM' AND line.calculation_mode <> 'amount'
    AND line.product_id IS NOT NULL AND line.quantity > 0
  ORDER BY bill.date DESC, bill.entry DESC, line.position DESC`;

/** All that the year's purchase bills brought, by item, the newest bill first. */
export function purchaseReceipts(
  database: BooksDatabase,
): ReadonlyMap<string, readonly Readonly<PurchaseReceipt>[]> {
  return keptFigure(database, 'purchase receipts', () =>
    groupBy(rows<StoredLine>(database, LINES).map(receiptOf), ({ item }) => item),
  );
}

function receiptOf(line: StoredLine): PurchaseReceipt {
  const { item, invoice, date, quantity, tax_rate } = line;
  const { cost_exclusive, cost_inclusive } = lineCost(line);
  return {
    ...{ item, invoice, date, quantity, tax_rate },
    cost: { exclusive: cost_exclusive, inclusive: cost_inclusive },
  };
}
