import type { SeedStockRow } from '@zarvo/native-contract/books/reports/stock/seed-stock';
import type { BooksDatabase } from '@zarvo/service/database';
import { itemsByName } from '../../figures/items-by-name';
import { packWeights } from './pack-weights';
import { REGISTERS, stockRegister } from './stock-registers';

/** The stock register of what has a crop's name, with the weight of each receipt. */
export function seedStock(
  database: BooksDatabase,
  days: { start_date: string; end_date: string },
): SeedStockRow[] {
  const items = new Map(itemsByName(database).map(item => [item.id, item]));
  const weights = packWeights(database);
  const rows = stockRegister(database, REGISTERS.stock, { ...days, with_technical: true });
  return rows.flatMap(row => {
    const item = items.get(row.item_id);
    if (!item) return [];
    const packets = row.purchases;
    const kilograms = packets * (weights.get(item.id) ?? 0);
    // A year has a hundred thousand of these: names that were spread into them would take longer than all the rest.
    return {
      item_id: item.id,
      item_name: item.name,
      product_name: item.product_name,
      technical_name: item.technical_name,
      packing: item.packing_label,
      // The register has no column for a reason: what went without a buyer is named where its supplier would stand.
      account_name: row.leakage
        ? row.reference
        : [item.company_name, row.party_name].filter(Boolean).join(', '),
      invoice_number: row.date ? row.reference : 'Opening',
      date: row.date,
      batch: row.batch_number,
      manufactured: row.manufactured,
      expiry: row.expiry,
      packets,
      grams: Math.round(kilograms * 1000),
      kilograms: Math.round(kilograms * 1000) / 1000,
      opening: row.opening_stock,
      inward: row.purchases + row.sales_returns,
      outward: row.sales + row.purchase_returns + row.leakage,
      closing: row.closing_stock,
    };
  });
}
