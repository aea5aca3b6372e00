import type { UnvaluedStock } from '@zarvo/native-contract/books/reports/stock/unvalued-stock';
import { units } from './amounts';
import type { StockLayer, StockValue } from './value-stock';

export function unvaluedStock(stock: readonly StockValue[]): UnvaluedStock {
  const sum = (quantityOf: (value: StockValue) => number) =>
    units(stock.reduce((total, value) => total + quantityOf(value), 0));
  const ofKind = (kind: StockLayer['kind']) =>
    sum(({ layers }) => layers.find(layer => layer.kind === kind)?.quantity ?? 0);
  return {
    unpriced: ofKind('unpriced'),
    unbilled: ofKind('unbilled'),
    sold_unbilled: sum(({ soldUnbilled }) => soldUnbilled),
  };
}
