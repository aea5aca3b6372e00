import type { SavedInvoiceLine } from '@zarvo/native-contract/books/documents/saved-invoice';
import { type BooksDatabase, value, values } from '@zarvo/service/database';
import { Refusal } from '@zarvo/service/refusal';
import type { TaxAccounts } from '../figures/taxed-line';
import type { Change } from '../writing/change';
import { newRecordId } from '../writing/record-id';

type Reference =
  'product_id' | 'category_id' | 'batch_id' | 'account' | 'rate_difference_source' | keyof TaxAccounts;

/** What is told of a line, but kept elsewhere or worked out when it is read. */
type Told =
  | 'category'
  | 'position'
  | 'allocated_charge_amount'
  | 'allocated_unit_cost'
  | 'goods_allocations'
  | 'stock_locations';

/** A line as it is stored: money in paise, quantities in thousandths. */
export interface StoredLine
  extends Omit<SavedInvoiceLine, Reference | Told | 'discounts'>,
    Record<Reference, string | null> {
  /** A list of stages as JSON. */
  discounts: string;
  added: number;
  added_tax: number;
  deducted: number;
}

/** What a document doesn't give keeps its value on a saved line and starts empty on a new one. */
export type LineToSave = Partial<StoredLine> & Pick<StoredLine, 'line_type'>;

/**
 * Writes a document's lines in their order. A line with the id of a saved one takes its place; saved lines that are
 * not named go. Returns the ids of all lines.
 */
export function saveLines(change: Change, invoice: string, lines: readonly LineToSave[]): string[] {
  const saved = new Set(lineIds(change.database, invoice));
  const kept = new Set<string>();
  for (const [index, { id }] of lines.entries()) {
    if (!id) continue;
    if (!saved.has(id) || kept.has(id)) {
      throw new Refusal(400, `Line ${index + 1} is not on the saved document any more. Open it again.`);
    }
    kept.add(id);
  }
  for (const id of saved) if (!kept.has(id)) removeLine(change, id);
  return lines.map((line, index) => {
    const position = index + 1;
    // One copy of each: a long bill has hundreds of lines with sixty columns.
    if (!line.id) return change.insert('invoice_items', { ...line, id: newRecordId(), invoice, position });
    const { id, ...row } = line;
    change.update('invoice_items', id, { ...row, position });
    return id;
  });
}

/** Goods that the lines billed stand unbilled again, and what they credited can be credited anew. */
export function removeLines(change: Change, invoice: string): void {
  for (const id of lineIds(change.database, invoice)) removeLine(change, id);
}

function removeLine(change: Change, id: string): void {
  change.deleteWhere('invoice_goods_allocations', { invoice_item: id });
  change.deleteWhere('inventory_stock_allocations', { source_type: 'invoice_item', source_id: id });
  const credit = value(change.database, 'SELECT id FROM invoice_items WHERE rate_difference_source = ?', id);
  if (credit) change.update('invoice_items', String(credit), { rate_difference_source: null });
  change.delete('invoice_items', id);
}

function lineIds(database: BooksDatabase, invoice: string): string[] {
  return values<string>(
    database,
    'SELECT id FROM invoice_items WHERE invoice = ? ORDER BY position',
    invoice,
  );
}
