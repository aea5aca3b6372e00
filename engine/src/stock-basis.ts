import { type BooksDatabase, row, rows } from '@zarvo/service/database';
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

interface OpeningStockAccount {
  id: string;
  /** In paise, above zero in debit. */
  opening: number;
  /** By an opening or an entry. */
  hasBalance: number;
}

/** The accounts that have the value of what a shop opened with, by name: most shops have one. */
export function openingStockAccounts(database: BooksDatabase): OpeningStockAccount[] {
  return rows<OpeningStockAccount>(
    database,
    `SELECT account.id, iif(opening_balance_type = 'credit', -opening_balance, opening_balance) AS opening,
       opening_balance <> 0 OR EXISTS (SELECT 1 FROM ledger WHERE ledger.account = account.id) AS hasBalance
     FROM accounts_master account JOIN account_types type ON type.id = account_type
     WHERE @name IN (type.name, display_name) ORDER BY display_name COLLATE NOCASE`,
    { name: OPENING_STOCK },
  );
}

/** From then on the value of the opening stock is settled: nothing but its own correction may change it. */
export function hasOpeningStock(database: BooksDatabase): boolean {
  return openingStockAccounts(database).some(({ hasBalance }) => hasBalance);
}

/** Whether the opening stock came over from the books of the year before. */
export function followsAnotherYear(database: BooksDatabase): boolean {
  return (
    readSetting(database, COUNTED_STOCK) !== null ||
    row(database, 'SELECT 1 FROM carried_records') !== undefined
  );
}
