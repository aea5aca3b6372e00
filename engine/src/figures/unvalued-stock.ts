/*
 * Totals over a stock valuation the units that lack a price or a bill, reading them from the
 * layers and sold units of each item, and from how far its valued units exceed its stock.
 */
import type { UnvaluedStock } from '@zarvo/native-contract/books/reports/stock/unvalued-stock';
import { units } from './amounts';
import type { StockLayer, StockValue } from './value-stock';

export function unvaluedStock(stock: readonly StockValue[]): UnvaluedStock {
  const sum = (quantityOf: (value: StockValue) => number) =>
    units(stock.reduce((total, value) => total + quantityOf(value), 0));
  // The first match is enough: valueStock gives an item at most one unpriced and one unbilled
  // layer. Valued layers can be several, so they need sumLayers instead.
  const ofKind = (kind: StockLayer['kind']) =>
    sum(({ layers }) => layers.find(layer => layer.kind === kind)?.quantity ?? 0);
  return {
    unpriced: ofKind('unpriced'),
    unbilled: ofKind('unbilled'),
    sold_unbilled: sum(({ soldUnbilled }) => soldUnbilled),
    gone_unbilled: sum(value => goneUnbilled(value.quantity, sumLayers(valuedLayers(value)).quantity)),
  };
}

/** Units whose cost is known, free ones among them. */
export function valuedLayers({ layers }: StockValue): StockLayer[] {
  return layers.filter(({ kind }) => kind === 'valued');
}

export function sumLayers(layers: readonly StockLayer[]): Pick<StockLayer, 'quantity' | 'value'> {
  return {
    quantity: layers.reduce((sum, layer) => sum + layer.quantity, 0),
    value: layers.reduce((sum, layer) => sum + layer.value, 0),
  };
}

/** What is valued beyond the stock went out, and waits for its bill. */
function goneUnbilled(stock: number, valued: number): number {
  // With 100 valued and 90 in stock, 10 are gone unbilled. Stock below zero counts as none, so 20
  // valued with -5 in stock gives 20, not 25.
  return Math.max(0, valued - Math.max(0, stock));
}
