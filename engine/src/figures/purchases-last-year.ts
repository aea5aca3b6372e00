import { type BooksDatabase, tuples } from '@zarvo/service/database';
import type { TaxMode } from './line-cost';

/** Units of last year's closing stock that one purchase had brought, in thousandths, with their cost in paise. */
export interface ValuedPurchase extends Record<TaxMode, number> {
  /** The bill as returns name it, a `namedBillKey`. */
  bill: string;
  quantity: number;
}

export interface PurchaseLastYear extends ValuedPurchase {
  item: string;
}

/** The name by which the books keep them, for each item. */
export const VALUED_PURCHASES = 'valued purchases';

export function purchasesLastYear(database: BooksDatabase): PurchaseLastYear[] {
  const kept = tuples<[item: string, closed: string]>(
    database,
    `SELECT item, closed FROM carried_records WHERE kind = '${VALUED_PURCHASES}' AND item IS NOT NULL ORDER BY n`,
  );
  return kept.flatMap(([item, closed]) => {
    const purchases: ValuedPurchase[] = JSON.parse(closed);
    return purchases.map(purchase => ({ ...purchase, item }));
  });
}
