import type { BooksDatabase } from '@zarvo/service/database';
import { partyKey, partyKeyInSql } from '@zarvo/values/party-key';
import { billLines } from '../../figures/bill-lines';
import { unbilledGoods } from '../../figures/unbilled-goods';
import type { Period } from '../../figures/year-bounds';

/** What was bought of an item from one supplier: in thousandths of a unit, and paise. */
export interface BoughtItem {
  /** Empty for a party without an account, which goes by its name and place. */
  party_id: string;
  party: string;
  place: string;
  item: string;
  units: number;
  amount: number;
  /** Goods without a bill and without a price. */
  unpriced: number;
}

const COLUMNS = `
  coalesce(party_account, '') AS party_id, party_name AS party, party_place AS place,
  coalesce(product_id, '') AS item,
  sum(units) AS units, sum(net_amount) AS amount, 0 AS unpriced`;

/** Every supplier's items, with the goods that are still to be billed. */
export function boughtItems(database: BooksDatabase, period: Period): BoughtItem[] {
  const billed = billLines<BoughtItem>(
    database,
    { types: ['PIN'], period },
    COLUMNS,
    `AND line_type = 'ITEM'
     GROUP BY ${partyKeyInSql('party_account', 'party_name', 'party_place')}, product_id`,
  );
  const goods = unbilledGoods(database, 'purchases', period).map(
    ({ party_account, party_name, place, item, units, amount }): BoughtItem => ({
      party_id: party_account,
      party: party_name,
      place,
      item,
      units,
      amount: amount ?? 0,
      unpriced: Number(amount === null),
    }),
  );
  // Few items have goods without a bill: only these are looked for among all rows.
  const open = new Set(goods.map(({ item }) => item));
  return [
    ...billed.filter(({ item }) => !open.has(item)),
    ...addUp([...billed.filter(({ item }) => open.has(item)), ...goods]),
  ];
}

/** One row for all that a party has of one item: the first of them, with what the others add. */
function addUp(rows: readonly BoughtItem[]): BoughtItem[] {
  const found = new Map<string, BoughtItem>();
  for (const row of rows) {
    const key = `${partyKey(row.party_id, row.party, row.place)} ${row.item}`;
    const known = found.get(key);
    if (!known) {
      found.set(key, { ...row });
      continue;
    }
    known.units += row.units;
    known.amount += row.amount;
    known.unpriced += row.unpriced;
  }
  return [...found.values()];
}
