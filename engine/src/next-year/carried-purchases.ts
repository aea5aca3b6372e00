import { namedBillKey } from '@zarvo/bill-model/original-bills';
import { tuples } from '@zarvo/service/database';
import { VALUED_PURCHASES, type ValuedPurchase } from '../figures/purchases-last-year';
import { type StockLayer, valueStock } from '../figures/value-stock';
import { yearBounds } from '../figures/year-bounds';
import { presentRecord } from '../present-record';
import { type ClosedYear, carriedKind } from './carried-kind';

/** What the closing stock was bought for, bill by bill: some of it goes back to its supplier in the new year. */
export const carriedPurchases = carriedKind<readonly ValuedPurchase[]>({
  name: VALUED_PURCHASES,
  closed: closedPurchases,
  // Earlier versions brought nothing of this over.
  opened: () => new Map(),
  carry(carried, { change: { database } }) {
    for (const purchases of carried) {
      if (purchases.isChanged) purchases.item ??= presentRecord(database, 'item', purchases.record);
    }
  },
});

function closedPurchases({ database, stock }: ClosedYear): Map<string, ValuedPurchase[]> {
  const day = yearBounds(database).end;
  const bills = new Map(
    tuples<[id: string, number: string, date: string]>(
      database,
      "SELECT id, invoice_number, invoice_date FROM invoice_master WHERE invoice_type = 'PIN'",
    ).map(([id, number, date]) => [id, namedBillKey(number, date)]),
  );
  const inclusive = new Map(valueStock(database, day, 'inclusive').map(({ item, layers }) => [item, layers]));
  const closedCost = new Map(
    stock.map(({ item, lots }) => [item, lots.reduce((sum, lot) => sum + (lot.cost_exclusive ?? 0), 0)]),
  );
  return new Map(
    valueStock(database, day, 'exclusive').flatMap(({ item, value, layers }) => {
      // A stock that was counted costs a part of its purchases.
      const part = value ? (closedCost.get(item) ?? 0) / value : 1;
      const worth = (layer: StockLayer | undefined) => Math.round((layer?.value ?? 0) * part);
      const purchases = layers.flatMap((layer, place): ValuedPurchase[] => {
        const bill = bills.get(layer.invoice ?? '');
        if (!bill) return [];
        const withGst = worth(inclusive.get(item)?.[place]);
        return [{ bill, quantity: layer.quantity, exclusive: worth(layer), inclusive: withGst }];
      });
      return purchases.length ? [[item, purchases] as const] : [];
    }),
  );
}
