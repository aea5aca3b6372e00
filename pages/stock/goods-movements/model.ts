import type { ListedInventoryMovement } from '@zarvo/native-contract/books/goods-movements/inventory-movements';
import type { StockItem } from '@zarvo/native-contract/books/items/items';
import { checkBatchDates, noBatchLabel } from '@zarvo/values/batch-dates';
import { roundSixDecimals } from '@zarvo/values/rounding';
import { rowMatcher } from '~/kit/choose/fuzzy-search';
import { plainView, type ReportModelResult } from '~/kit/report/report-view';
import { workingDate } from '~/runtime/working-date';
import { signedQuantity, withConversionBasis } from '../stock-operations';

export type GoodsEntry = ListedInventoryMovement;

/** Stands for the batch while the user types a new one. */
export const NEW_BATCH = 'new';

const matcher = rowMatcher((entry: GoodsEntry) => [
  entry.item_name,
  entry.movement_date,
  entry.sku,
  entry.batch_number,
  entry.party_name,
  entry.reference,
  entry.document_reference,
]);

export function goodsView(entries: readonly GoodsEntry[], find: string): ReportModelResult<GoodsEntry> {
  const lines = find ? entries.filter(matcher(find)) : [...entries];
  const totals = { in: 0, out: 0, unbilledIn: 0, unbilledOut: 0 };
  for (const { quantity_change: change, pending_quantity } of lines) {
    if (change > 0) {
      totals.in = roundSixDecimals(totals.in + change);
      totals.unbilledIn = roundSixDecimals(totals.unbilledIn + pending_quantity);
    } else {
      totals.out = roundSixDecimals(totals.out - change);
      totals.unbilledOut = roundSixDecimals(totals.unbilledOut + pending_quantity);
    }
  }
  return plainView(lines, totals);
}

export function blankReceipt(product: string, item: StockItem | undefined): GoodsEntry {
  const blank: GoodsEntry = {
    id: '',
    product: '',
    stock_batch: '',
    party_account: '',
    party_name: '',
    movement_type: 'receipt',
    business_purpose: 'purchase',
    movement_date: workingDate(),
    quantity_change: 0,
    reference: '',
    document_reference: '',
    narration: '',
    item_name: '',
    sku: '',
    batch_number: '',
    manufactured: '',
    expiry: '',
    unit_cost: 0,
    quoted_unit_price: 0,
    price_tax_basis: 'unspecified',
    quantity_conversion_factor: 0,
    converted_unit: '',
    conversion_precision: 3,
    case_quantity: 0,
    pieces_per_case: 0,
    conversion_basis: 'units',
    pending_quantity: 0,
    allocated_quantity: 0,
    invoice_allocations: [],
    stock_locations: [],
  };
  return { ...blank, ...chooseProduct(blank, product, item) };
}

/** The entry with another item, which has its own batches, measures and cases. */
export function chooseProduct(
  entry: GoodsEntry,
  product: string,
  item: StockItem | undefined,
): Partial<GoodsEntry> {
  return {
    product,
    ...chooseBatch('', undefined),
    quantity_conversion_factor: item?.quantity_conversion_factor ?? 0,
    converted_unit: item?.converted_unit ?? '',
    ...withConversionBasis(entry, { pieces_per_case: item?.pieces_per_case ?? 0 }),
  };
}

export function chooseBatch(stock_batch: string, item: StockItem | undefined): Partial<GoodsEntry> {
  const batch = item?.batches.find(({ id }) => id === stock_batch);
  return {
    stock_batch,
    batch_number: batch?.number ?? '',
    manufactured: batch?.manufacturing_date ?? '',
    expiry: batch?.expiry_date ?? '',
  };
}

/** The typed quantity with the sign of the entry: goods that went stay so, whatever sign is typed. */
export function typedQuantity({ movement_type }: GoodsEntry, typed: string): number {
  return signedQuantity(Number(typed) || 0, movement_type);
}

/** The entry as the books take it: they make a new batch out of its number and dates. */
export function goodsToSend(entry: GoodsEntry): GoodsEntry {
  if (entry.stock_batch !== NEW_BATCH) return entry;
  const problems = entry.batch_number.trim()
    ? checkBatchDates(entry.manufactured, entry.expiry)
    : [`enter the new batch's number, or choose ${noBatchLabel}.`];
  if (problems.length) throw new Error(`Batch: ${problems.join(' ')}`);
  return { ...entry, stock_batch: '' };
}
