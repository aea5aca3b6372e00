import type { SeedStockEntry, SeedStockItem } from '@zarvo/native-contract/books/reports/stock/seed-stock';
import type { RegisterEntry, Third } from '@zarvo/native-contract/books/reports/stock/stock-registers';
import type { BooksDatabase } from '@zarvo/service/database';
import { itemsById } from '../../figures/items-by-name';
import { REGISTERS, stockRegister } from './stock-registers';

/**
 * The stock register by the crops' names, with the weight of each receipt. Of goods without such a name it tells only that
 * there were some.
 */
export function* seedStock(
  database: BooksDatabase,
  choice: { start_date: string; end_date: string; third?: Third | undefined },
): Generator<SeedStockItem> {
  const items = itemsById(database);
  for (const row of stockRegister(database, REGISTERS.stock, choice)) {
    const item = items.get(row.item_id);
    if (!item) continue;
    yield {
      item_id: item.id,
      item_name: item.name,
      product_name: item.product_name,
      technical_name: item.technical_name,
      account_name: item.company_name,
      packing: item.packing_label,
      opening: row.opening_stock,
      entries: item.technical_name
        ? row.entries.map(entry => seedEntry(entry, item.company_name, item.packing_factor))
        : [],
    };
  }
}

function seedEntry(told: RegisterEntry, company: string, weight: number): SeedStockEntry {
  const { purchases = 0, sales_returns = 0, sales = 0, purchase_returns = 0, leakage = 0 } = told;
  const entry: SeedStockEntry = { date: told.date };
  const inward = purchases + sales_returns;
  const outward = sales + purchase_returns + leakage;
  if (inward) entry.inward = inward;
  if (outward) entry.outward = outward;
  if (told.reference) entry.invoice_number = told.reference;
  // The register has no column for a reason: what went without a buyer is named where its supplier would stand.
  if (leakage) entry.account_name = told.reference ?? '';
  else if (told.party_name) entry.account_name = [company, told.party_name].filter(Boolean).join(', ');
  if (told.batch_number) entry.batch = told.batch_number;
  if (told.manufactured) entry.manufactured = told.manufactured;
  if (told.expiry) entry.expiry = told.expiry;
  if (purchases) {
    entry.packets = purchases;
    entry.grams = Math.round(purchases * weight * 1000);
    entry.kilograms = entry.grams / 1000;
  }
  return entry;
}
