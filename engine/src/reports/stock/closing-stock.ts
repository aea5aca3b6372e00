/*
 * Lists the closing stock with its rate, value and layers, in three selections that share one way
 * of building rows. valueStock supplies the values, closingRows pairs them with the named items
 * and keeps those its caller's test accepts, and closingRow works out the figures. One selection
 * narrows the finished list by GST rate, another lets items through that have no value at all.
 */
import type { ClosingStockRow } from '@zarvo/native-contract/books/reports/stock/closing-stock';
import type { BooksDatabase } from '@zarvo/service/database';
import { rupees, units } from '../../figures/amounts';
import { itemsByName, type NamedItem } from '../../figures/items-by-name';
import type { TaxMode } from '../../figures/line-cost';
import { sumLayers, unvaluedStock, valuedLayers } from '../../figures/unvalued-stock';
import { type StockValue, valueStock } from '../../figures/value-stock';
import { costRate, layersText } from './closing-stock-valuation';

interface ClosingStockChoice {
  end_date: string;
  tax_basis: TaxMode;
}

/** The items of the valuation, at the same values. */
export function closingStock(database: BooksDatabase, choice: ClosingStockChoice): ClosingStockRow[] {
  const values = valueStock(database, choice.end_date, choice.tax_basis);
  return closingRows(database, values, (_, stock) => stock !== undefined);
}

/** Only what has this rate of GST now, at whichever rate it was bought. */
export function gstClosingStock(
  database: BooksDatabase,
  choice: ClosingStockChoice & { gst_rate?: number | undefined },
): ClosingStockRow[] {
  const { gst_rate } = choice;
  // Only undefined means that no rate was asked for; a rate of 0 still filters, down to the items
  // at 0.
  return closingStock(database, choice).filter(row => gst_rate === undefined || row.gst_rate === gst_rate);
}

/** Also the items that never had any stock. */
export function costStock(database: BooksDatabase, choice: ClosingStockChoice): ClosingStockRow[] {
  return closingRows(database, valueStock(database, choice.end_date, choice.tax_basis), () => true);
}

/**
 * The order is that of itemsByName, whatever order the values come in. The test also sees items
 * without a value, with undefined as their stock.
 */
function closingRows(
  database: BooksDatabase,
  values: readonly StockValue[],
  isWanted: (item: NamedItem, stock: StockValue | undefined) => boolean,
): ClosingStockRow[] {
  const stocks = new Map(values.map(stock => [stock.item, stock]));
  return itemsByName(database)
    .filter(item => isWanted(item, stocks.get(item.id)))
    .map(item => closingRow(item, stocks.get(item.id)));
}

function closingRow(item: NamedItem, stock: StockValue | undefined): ClosingStockRow {
  // unpriced is split off because the row calls it unknown_quantity; the other fields keep their
  // names. An item without stock passes an empty list, so its row has the same fields.
  const { unpriced, ...unvalued } = unvaluedStock(stock ? [stock] : []);
  // Without stock there are no layers: the text is empty, and quantity, rate and value come out as
  // 0.
  const layers = stock ? valuedLayers(stock) : [];
  return {
    item_id: item.id,
    item_name: item.name,
    company_name: item.company_name,
    category_name: item.category_name,
    gst_rate: item.gst_rate,
    closing_stock: units(stock?.quantity ?? 0),
    rate: costRate(sumLayers(layers)),
    value: rupees(stock?.value ?? 0),
    unknown_quantity: unpriced,
    ...unvalued,
    cost_layers: layersText(layers),
  };
}
