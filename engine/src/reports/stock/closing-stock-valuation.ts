/*
 * Values each item's stock at the close of a day, either by purchase layers or at the current
 * purchase price, and spells out the layers behind the value. The method only picks the function
 * that values; the rows are built alike for both. The helpers for the layers' text and the unit
 * cost are exported, so that other stock reports show the same figures.
 */
import type { ValuedItem } from '@zarvo/native-contract/books/reports/stock/closing-stock-valuation';
import type { BooksDatabase } from '@zarvo/service/database';
import { rupees, unitPrice, units } from '../../figures/amounts';
import { itemsByName } from '../../figures/items-by-name';
import type { TaxMode } from '../../figures/line-cost';
import { sumLayers, unvaluedStock, valuedLayers } from '../../figures/unvalued-stock';
import { type StockLayer, valueStock, valueStockAtPurchasePrice } from '../../figures/value-stock';

interface ValuationChoice {
  as_on_date: string;
  method: 'purchase_layers' | 'current_cost';
  tax_mode: TaxMode;
}

export function closingStockValuation(database: BooksDatabase, choice: ValuationChoice): ValuedItem[] {
  const valueItems = choice.method === 'purchase_layers' ? valueStock : valueStockAtPurchasePrice;
  const values = new Map(
    valueItems(database, choice.as_on_date, choice.tax_mode).map(value => [value.item, value]),
  );
  return itemsByName(database).flatMap(({ id, name, category_name }) => {
    const stock = values.get(id);
    // An empty list makes flatMap drop an item that was not valued.
    if (!stock) return [];
    const { quantity, value } = stock;
    // The rate comes from these layers and not from the quantity on hand, which is smaller when
    // valued goods are out on a delivery note.
    const layers = valuedLayers(stock);
    return {
      item_id: id,
      item_name: name,
      category: category_name,
      quantity_on_hand: units(quantity),
      cost_rate: costRate(sumLayers(layers)),
      valuation: rupees(value),
      cost_layers: `[${layersText(layers)}]`,
      ...unvaluedStock([stock]),
    };
  });
}

/** "10 × 265.00, 4 × 250.00" */
export function layersText(layers: readonly StockLayer[]): string {
  return layers.map(layer => `${units(layer.quantity)} × ${costRate(layer).toFixed(2)}`).join(', ');
}

/** What a unit of stock cost, in rupees to the paisa. */
export function costRate({ quantity, value }: Pick<StockLayer, 'quantity' | 'value'>): number {
  // An item without valued layers gets a rate of 0.
  return unitPrice(value, quantity, 2);
}
