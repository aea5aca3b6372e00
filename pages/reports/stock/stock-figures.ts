import type { StockRow } from '@zarvo/native-contract/books/reports/stock/stock-row';
import { roundSixDecimals } from '@zarvo/values/rounding';
import { formatReportQuantity, formatThreeDecimals } from '~/kit/figures/formats';
import type { StockFigureKey, StockUnit } from './stock-choices';

// The books answer in units of the item; every conversion to another unit is done here.

export type StockFigures = Record<StockFigureKey, number>;

export const stockUnitNotes: Readonly<Record<StockUnit, string>> = {
  units: 'Quantities in units',
  bulk: 'Quantities in litres / kg',
  tonnes: 'Quantities in tonnes',
  quintals: 'Quantities in quintals',
};

/**
 * The factor that turns a number of units into the chosen unit. `factor` is how many litres or kilograms one has, 0 for
 * what is counted.
 */
export function stockUnitFactor(unit: StockUnit, factor: number): number {
  return { units: 1, bulk: factor, tonnes: factor / 1000, quintals: factor / 100 }[unit];
}

export function formatStockQuantity(quantity: number, unit: StockUnit): string {
  return unit === 'units' ? formatReportQuantity(quantity) : formatThreeDecimals(quantity);
}

type StockQuantities = Pick<
  StockRow,
  'opening_stock' | 'purchases' | 'sales_returns' | 'sales' | 'purchase_returns' | 'leakage' | 'closing_stock'
>;

/** The figures of an item, rounded before they are summed: so the columns add up as they are printed. */
export function stockFiguresOf(row: StockQuantities, factor: number): StockFigures {
  const converted = (units: number) => roundSixDecimals(units * factor);
  const opening = converted(row.opening_stock);
  const purchases = converted(row.purchases);
  const salesReturns = converted(row.sales_returns);
  const sales = converted(row.sales);
  const purchaseReturns = converted(row.purchase_returns);
  const damage = converted(row.leakage);
  const inward = roundSixDecimals(purchases + salesReturns);
  return {
    opening,
    purchases,
    salesReturns,
    inward,
    total: roundSixDecimals(opening + inward),
    sales,
    purchaseReturns,
    damage,
    outward: roundSixDecimals(sales + purchaseReturns + damage),
    closing: converted(row.closing_stock),
  };
}
