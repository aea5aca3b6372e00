import type { ValuedItem } from '@zarvo/native-contract/books/reports/stock/closing-stock-valuation';
import type { BooksDatabase } from '@zarvo/service/database';
import { rupees, units } from '../../figures/amounts';
import { itemsByName } from '../../figures/items-by-name';
import type { TaxMode } from '../../figures/line-cost';
import { unvaluedStock } from '../../figures/unvalued-stock';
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
    if (!stock) return [];
    const { quantity, value, layers } = stock;
    return {
      item_id: id,
      item_name: name,
      category: category_name,
      quantity_on_hand: units(quantity),
      cost_rate: unitPrice({ quantity, value }),
      valuation: rupees(value),
      cost_layers: `[${layersText(layers)}]`,
      ...unvaluedStock([stock]),
    };
  });
}

/** "10 × 265.00, 4 × 250.00" */
export function layersText(layers: readonly StockLayer[]): string {
  return layers.map(layer => `${units(layer.quantity)} × ${unitPrice(layer).toFixed(2)}`).join(', ');
}

/** In rupees to the paisa; stock that is worth nothing has none. */
export function unitPrice({ quantity, value }: Pick<StockLayer, 'quantity' | 'value'>): number {
  return value ? rupees(Math.round((value * 1000) / quantity)) : 0;
}
