import { type BooksDatabase, rows, run, value } from '@zarvo/service/database';
import { unitPrice } from '../figures/amounts';
import { itemsByName } from '../figures/items-by-name';
import { purchaseReceipts, type Receipts } from '../figures/purchase-receipts';
import type { Change } from '../writing/change';
import { carriedKind } from './carried-kind';
import { carryRecord, deletedRecords, goneNotice, hasRecord } from './carry-records';

interface Item {
  /** What a unit costs before GST, in rupees: in the old year's opening stock, and as it closes or was bought last. */
  opening: number;
  closing: number;
  isStocked: boolean;
}

/** Items, which follow the price of their opening stock. A price that was typed in the new year stays. */
export const carriedItems = carriedKind<Item>({
  name: 'item',
  closed({ database, stock }) {
    const closed = new Map(stock.map(({ item, price }) => [item, price]));
    // An item that is sold out needs a cost, too: it may still come back from customers.
    const bought = purchaseReceipts(database);
    const closing = (id: string) => closed.get(id) ?? lastCost(bought, id);
    return new Map(
      [...prices(database)].map(([id, opening]) => [
        id,
        { opening, closing: closing(id) ?? opening, isStocked: closed.has(id) },
      ]),
    );
  },
  opened(database, old) {
    const gone = deletedRecords(old, 'stock');
    const known = [...prices(database)].filter(([id]) => gone.has(id));
    return new Map(known.map(([id, price]) => [id, { opening: price, closing: price, isStocked: true }]));
  },
  carry(carried, { change, old, notices, returned }) {
    const own = prices(change.database);
    for (const item of carried) {
      const { record, before, now, isChanged } = item;
      if (!isChanged) continue;
      if (!item.item && own.has(record)) item.item = record;
      if (!item.item && now?.isStocked) item.item = itemOfNewYear(change, old, record, notices);
      if (!item.item) continue;
      if (!now) {
        if (item.item === record) notices.add(goneNotice(nameOf(change.database, record)));
        continue;
      }
      if (!before && item.item === record) returned.add(record);
      const price = own.get(item.item) ?? now.opening;
      const isTyped = price !== (before?.closing ?? now.opening);
      if (!isTyped && price !== now.closing) change.update('stock', item.item, { price: now.closing });
    }
  },
});

function lastCost(bought: Receipts, item: string): number | undefined {
  const last = bought.get(item)?.find(({ cost }) => cost.exclusive > 0);
  return last && unitPrice(last.cost.exclusive, last.quantity);
}

function prices(database: BooksDatabase): Map<string, number> {
  const items = rows<{ id: string; price: number }>(
    database,
    "SELECT id, price FROM stock WHERE entry_type = 'ITEM'",
  );
  return new Map(items.map(({ id, price }) => [id, price]));
}

function nameOf(database: BooksDatabase, id: string): string {
  return itemsByName(database).find(item => item.id === id)?.name ?? '';
}

/** Finds an item of the old year in the new one. An item that was entered in both years is one there. */
export function itemOfNewYear(change: Change, old: BooksDatabase, id: string, notices: Set<string>): string {
  const { database } = change;
  if (hasRecord(database, 'stock', id)) return id;
  const ofItem = "kind = 'item' AND record = ?";
  const kept = value<string | null>(database, `SELECT item FROM carried_records WHERE ${ofItem}`, id);
  if (kept) return kept;
  const { name = '', company_name = '' } = itemsByName(old).find(item => item.id === id) ?? {};
  // Only two companies tell products of one name apart, not one that was left out.
  const isOfCompany = (other: string) => !company_name || !other || other === company_name;
  const same = itemsByName(database).find(
    item => item.name === name && isOfCompany(item.company_name) && !hasRecord(old, 'stock', item.id),
  );
  if (same) {
    notices.add(`${name} was entered in both years: its one item in the new year has the old stock.`);
  } else {
    carryRecord(change, old, 'stock', id);
    notices.add(`${name} was missing in the new year, and is there now with its stock.`);
  }
  const item = same?.id ?? id;
  run(database, `UPDATE carried_records SET item = ? WHERE ${ofItem}`, item, id);
  return item;
}
