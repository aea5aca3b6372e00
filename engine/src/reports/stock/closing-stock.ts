import type { ClosingStockRow } from '@zarvo/native-contract/books/reports/stock/closing-stock';
import type { BooksDatabase } from '@zarvo/service/database';
import { rupees, units } from '../../figures/amounts';
import { itemsByName, type NamedItem } from '../../figures/items-by-name';
import type { TaxMode } from '../../figures/line-cost';
import { goneUnbilled, sumLayers } from '../../figures/unvalued-stock';
import { type StockValue, valueStock } from '../../figures/value-stock';
import { costRate, layersText } from './closing-stock-valuation';

interface ClosingStockChoice {
  end_date: string;
  tax_basis: TaxMode;
}

/** The items of the valuation; goods without a recorded cost stay unvalued here, and are told. */
export function closingStock(database: BooksDatabase, choice: ClosingStockChoice): ClosingStockRow[] {
  const values = valueStock(database, choice.end_date, choice.tax_basis);
  return closingRows(database, values, (_, stock) => stock !== undefined);
}

/** Only what has this rate of GST, and was billed at it. */
export function gstClosingStock(
  database: BooksDatabase,
  choice: ClosingStockChoice & { gst_rate?: number | undefined },
): ClosingStockRow[] {
  const { end_date, tax_basis, gst_rate } = choice;
  if (gst_rate === undefined) return closingStock(database, choice);
  const values = valueStock(database, end_date, tax_basis, gst_rate);
  return closingRows(database, values, (item, stock) => stock !== undefined && item.gst_rate === gst_rate);
}

/** Also the items that never had any stock. */
export function costStock(database: BooksDatabase, choice: ClosingStockChoice): ClosingStockRow[] {
  return closingRows(database, valueStock(database, choice.end_date, choice.tax_basis), () => true);
}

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
  const { quantity = 0, layers = [] } = stock ?? {};
  const recorded = layers.filter(({ kind }) => kind === 'recorded');
  const valued = sumLayers(recorded);
  return {
    item_id: item.id,
    item_name: item.name,
    company_name: item.company_name,
    category_name: item.category_name,
    gst_rate: item.gst_rate,
    closing_stock: units(quantity),
    rate: costRate(valued),
    value: rupees(valued.value),
    unknown_quantity: units(Math.max(0, quantity - valued.quantity)),
    gone_unbilled: units(goneUnbilled(quantity, valued.quantity)),
    cost_layers: layersText(recorded),
  };
}
