/*
 * Reads saved adjustments in the form that the list shows and the update route starts from. One
 * SELECT serves both the span of days and the single entry, and both pass their rows through the
 * same conversion, so an entry looks alike in either place.
 */
import type { StockAdjustment } from '@zarvo/native-contract/books/stock-adjustments/stock-adjustments';
import { type BooksDatabase, row, rows } from '@zarvo/service/database';
import { titleCaseItemName } from '@zarvo/values/item-name';
import { units } from '../figures/amounts';
import { yearBounds } from '../figures/year-bounds';
import { missingRecord } from '../writing/change';

/**
 * The name of an item is not stored, so the row brings the two parts it is built from.
 */
type StoredAdjustment = Omit<StockAdjustment, 'item_name'> & { product_name: string; packing_label: string };

/** The item's stock without a batch goes by an empty batch id. */
const ADJUSTMENTS = `
  SELECT adjusted.id, adjusted.product, iif(batch.number = '', '', batch.id) AS stock_batch, adjustment_date,
    quantity_change, reason, narration, item.sku, batch.number AS batch_number, product.name AS product_name,
    coalesce(packing.label, '') AS packing_label
  FROM stock_adjustments adjusted
  JOIN stock item ON item.id = adjusted.product
  JOIN stock_groups product ON product.id = item."group"
  LEFT JOIN packings packing ON packing.id = item.packing
  JOIN stock_batches batch ON batch.id = adjusted.stock_batch`;

/** Damages by day. */
export function listAdjustments(
  database: BooksDatabase,
  query: { from?: string | undefined; to?: string | undefined; product: string },
): StockAdjustment[] {
  const year = yearBounds(database);
  // An open end falls back to that end of the books' year, and an empty product turns the filter
  // off in the query.
  const asked = { from: query.from ?? year.start, to: query.to ?? year.end, product: query.product };
  // BETWEEN takes in both ends, so the same day twice gives that one day. Entries of a day follow
  // by their entry number.
  const found = rows<StoredAdjustment>(
    database,
    `${ADJUSTMENTS}
     WHERE adjustment_date BETWEEN @from AND @to AND (@product = '' OR adjusted.product = @product)
     ORDER BY adjustment_date, adjusted.entry`,
    asked,
  );
  return found.map(shownAdjustment);
}

/** A saved entry as the list has it. */
export function findAdjustment(database: BooksDatabase, id: string): StockAdjustment {
  const found = row<StoredAdjustment>(database, `${ADJUSTMENTS} WHERE adjusted.id = ?`, id);
  if (!found) throw missingRecord();
  return shownAdjustment(found);
}

/**
 * Takes the two name parts out of the row and turns thousandths into units: -3000 is shown as -3.
 */
function shownAdjustment({ product_name, packing_label, ...adjusted }: StoredAdjustment): StockAdjustment {
  return {
    ...adjusted,
    item_name: titleCaseItemName(product_name, packing_label),
    quantity_change: units(adjusted.quantity_change),
  };
}
