import type { BatchStockRow } from '@zarvo/native-contract/books/reports/stock/batch-wise-stock';
import { type BooksDatabase, rows } from '@zarvo/service/database';
import { units } from '../../figures/amounts';
import { itemsByName } from '../../figures/items-by-name';
import { stockPeriod } from '../../figures/stock-period';

interface BatchChoice {
  category?: string | undefined;
  expiry_from?: string | undefined;
  expiry_to?: string | undefined;
  balance: 'positive' | 'negative' | 'all';
}

/** Every saved document counts, as in the list of items. */
const EVER = { start: '', end: '9999-12-31' };

const BATCHES = `
  SELECT id, item, number AS batch_number, manufacturing_date AS manufactured, expiry_date AS expiry
  FROM stock_batches ORDER BY expiry_date = '', expiry_date, number`;

const HAS_BALANCE: Record<BatchChoice['balance'], (quantity: number) => boolean> = {
  positive: quantity => quantity > 0,
  negative: quantity => quantity < 0,
  all: quantity => quantity !== 0,
};

type StoredBatch = Pick<BatchStockRow, 'batch_number' | 'manufactured' | 'expiry'> & {
  id: string;
  item: string;
};

export function batchWiseStock(database: BooksDatabase, choice: BatchChoice): BatchStockRow[] {
  const { expiry_from = '', expiry_to = EVER.end, category } = choice;
  const isBound = Boolean(choice.expiry_from || choice.expiry_to);
  const closing = new Map(stockPeriod(database, EVER, 'batch').map(row => [row.part, row.closing]));
  const items = new Map(itemsByName(database).map((item, place) => [item.id, { ...item, place }]));
  return rows<StoredBatch>(database, BATCHES)
    .flatMap(({ id, item, ...batch }) => {
      const quantity = closing.get(id) ?? 0;
      const expires = !isBound || (batch.expiry >= (expiry_from || '0') && batch.expiry <= expiry_to);
      const found = items.get(item);
      if (!found || !expires || !HAS_BALANCE[choice.balance](quantity)) return [];
      if (category && found.category !== category) return [];
      return { found, batch, quantity };
    })
    .sort((a, b) => a.found.place - b.found.place)
    .map(({ found, batch, quantity }) => ({
      item_id: found.id,
      item_name: found.name,
      ...batch,
      quantity: units(quantity),
    }));
}
