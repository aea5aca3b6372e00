/*
 * Reads the stock of all items twice, for the year up to the period's end and for the period
 * alone, and gets what moved earlier by subtracting the second from the first. Both spans must end
 * on the same day for this to hold.
 */
import type { FertilizerStockRow } from '@zarvo/native-contract/books/reports/stock/inspected-stock';
import type { BooksDatabase } from '@zarvo/service/database';
import { units } from '../../figures/amounts';
import { type Period, yearBounds } from '../../figures/year-bounds';
import { type ItemStock, stockOfItems } from './stock-rows';

/** Every item from the start of the year, with what moved before the period apart from what moved in it. */
export function fertilizerStock(database: BooksDatabase, period: Period): FertilizerStockRow[] {
  const year = { start: yearBounds(database).start, end: period.end };
  const inPeriod = new Map(stockOfItems(database, period).map(entry => [entry.item.id, entry]));
  return stockOfItems(database, year).map(whole => {
    const { item, stock } = whole;
    // If 50 came in since the start of the year and 20 of it in the period, 30 came before it.
    const [receipts, issues] = [received(whole), issued(whole)];
    const part = inPeriod.get(item.id) ?? whole;
    return {
      item_id: item.id,
      item_name: item.name,
      company_name: item.company_name,
      technical_name: item.technical_name,
      packing_factor: item.packing_factor,
      standing_opening: units(stock.opening),
      before_inward: units(receipts - received(part)),
      inward: units(received(part)),
      total_receipts: units(receipts),
      before_outward: units(issues - issued(part)),
      outward: units(issued(part)),
      total_issues: units(issues),
      closing_stock: units(stock.closing),
    };
  });
}

const received = ({ stock }: ItemStock) => stock.purchases + stock.sales_returns;
/**
 * Damage counts as issued here, so total receipts less total issues lead from the opening to the
 * closing.
 */
const issued = ({ stock }: ItemStock) => stock.sales + stock.purchase_returns + stock.leakage;
