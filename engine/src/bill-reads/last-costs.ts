import type { ReadLine } from '@zarvo/native-contract/books/bill-reads/bill-reads';
import { type BooksDatabase, value } from '@zarvo/service/database';
import { formatMoney } from '@zarvo/values/format';
import { rupees } from '../figures/amounts';
import { type PurchaseReceipt, purchaseReceipts } from '../figures/purchase-receipts';
import { fromLastYear } from '../other-books/last-year';

/** Prices change by less from bill to bill, and those of two packs differ by more. */
const FAR = 1.4;

interface CostComparison {
  /** Whether the line's item cost about as much last time. */
  isUsual(line: ReadLine): boolean;
  /** What is said of a line whose price is far from what its item cost last time, or may cost; else nothing. */
  doubt(line: ReadLine): string;
}

export function costComparison(database: BooksDatabase): CostComparison {
  const earlier = new Map(
    fromLastYear(database, books =>
      [...purchaseReceipts(books)].flatMap(([item, receipts]) => {
        const last = lastPaid(receipts);
        return last ? [[item, last] as const] : [];
      }),
    ).found,
  );
  const thisYear = purchaseReceipts(database);
  const costBefore = (line: ReadLine) => {
    const last = lastPaid(thisYear.get(line.item_id)) ?? earlier.get(line.item_id);
    return last ? unitCost(last, line.rate_includes_tax) : 0;
  };
  const isNear = (cost: number, before: number) => cost < FAR * before && before < FAR * cost;
  return {
    isUsual: line => isNear(costOf(line), costBefore(line)),
    doubt(line) {
      const [cost, before] = [costOf(line), costBefore(line)];
      if (!before) {
        // Most likely that is a litre, or a case.
        const mrp = value<number>(database, 'SELECT mrp FROM stock WHERE id = ?', line.item_id) ?? 0;
        return mrp > 0 && cost > mrp
          ? `Costs ${formatMoney(cost)}, more than its MRP of ${formatMoney(mrp)}.`
          : '';
      }
      if (!cost || isNear(cost, before)) return '';
      return `Costs ${formatMoney(cost)}, and the item that is called so cost ${formatMoney(before)} last time.`;
    },
  };
}

/** Free goods that a bill prints on a line of their own say nothing of the price. */
function lastPaid(receipts: readonly PurchaseReceipt[] = []): PurchaseReceipt | undefined {
  return receipts.find(({ cost }) => cost.inclusive > 0);
}

function costOf({ taxable, gross, units }: ReadLine): number {
  return units > 0 ? (taxable || gross) / units : 0;
}

function unitCost({ cost, quantity }: PurchaseReceipt, withTax: boolean): number {
  return rupees(withTax ? cost.inclusive : cost.exclusive) / (quantity / 1000);
}
