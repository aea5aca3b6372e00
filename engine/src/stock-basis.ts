import { type BooksDatabase, row } from '@zarvo/service/database';
import { companyValue } from './company-value';
import type { TaxMode } from './figures/line-cost';
import { readSetting, writeSetting } from './settings';
import { Change } from './writing/change';

const BASIS = 'stock_basis';
/** What a new year's opening stock was counted at: years that were made before know no more of their basis. */
export const COUNTED_STOCK = 'counted_opening_stock';

/** How these books count their stock, at both ends of the year: a profit is right where the two are alike. */
export function stockBasis(database: BooksDatabase): TaxMode {
  const kept = readSetting<TaxMode>(database, BASIS);
  if (kept) return kept;
  const counted = readSetting<TaxMode | number>(database, COUNTED_STOCK);
  if (typeof counted === 'string') return counted;
  // Who has a GSTIN books purchases without GST. An opening stock that is there already was advised to have it.
  return companyValue(database, 'gstin') && !hasOpeningStock(database) ? 'exclusive' : 'inclusive';
}

export function keepStockBasis(change: Change, basis: TaxMode): void {
  writeSetting(change, BASIS, basis);
}

/** Kept from the first save on: an opening stock that is entered later is entered on this basis. */
export function settleStockBasis(database: BooksDatabase): void {
  if (readSetting(database, BASIS) === null) keepStockBasis(new Change(database), stockBasis(database));
}

export const OPENING_STOCK = 'Opening Stock';

function hasOpeningStock(database: BooksDatabase): boolean {
  const found = row(
    database,
    `SELECT 1 FROM accounts_master account JOIN account_types type ON type.id = account_type
     WHERE @name IN (type.name, display_name)
       AND (opening_balance <> 0 OR EXISTS (SELECT 1 FROM ledger WHERE ledger.account = account.id))`,
    { name: OPENING_STOCK },
  );
  return found !== undefined;
}
