import type { BooksDatabase } from '@zarvo/service/database';
import { billLines } from '../../figures/bill-lines';
import { unbilledGoods } from '../../figures/unbilled-goods';
import type { Period } from '../../figures/year-bounds';
import { type SaleBillChoice, saleBills } from './json-lines';

/** What one party bought, sold or returned of an item. */
export interface PartyItem {
  /** Empty for a party without an account, which goes by its name. */
  party_id: string;
  party: string;
  item: string;
  /** In thousandths, and paise. */
  units: number;
  amount: number;
  /** Goods without a bill and without a price. */
  unpriced: number;
}

const MOVES = { SIN: 'sales', PIN: 'purchases', SR: 'sales_returns' } as const;

/** Every party's items on one kind of bill, with the goods that are still to be billed. */
export function partyItems(
  database: BooksDatabase,
  type: keyof typeof MOVES,
  period: Period,
  choice: SaleBillChoice = {},
): PartyItem[] {
  const billed = billLines<PartyItem>(
    database,
    { types: [type], period, ...saleBills(choice) },
    `coalesce(party_account, '') AS party_id, party_name AS party, coalesce(product_id, '') AS item,
     sum(units) AS units, sum(net_amount) AS amount, 0 AS unpriced`,
    `AND line_type = 'ITEM'
     GROUP BY party_account, iif(party_account IS NULL, upper(trim(party_name)), ''), product_id`,
  );
  // Goods have no mode of payment and no GSTIN before they are billed.
  if (choice.payment_mode || choice.registration) return billed;
  const found = new Map(billed.map(row => [partyItemKey(row), row]));
  for (const goods of unbilledGoods(database, MOVES[type], period)) {
    const { party_account: party_id, party_name: party, item, units, amount } = goods;
    const row = { party_id, party, item, units, amount: amount ?? 0, unpriced: Number(amount === null) };
    const known = found.get(partyItemKey(row));
    found.set(partyItemKey(row), known ? addPartyItems(known, row) : row);
  }
  return [...found.values()];
}

export function partyItemKey({ party_id, party, item }: PartyItem): string {
  return `${party_id || `name:${party.trim().toUpperCase()}`} ${item}`;
}

function addPartyItems(a: PartyItem, b: PartyItem): PartyItem {
  return { ...a, units: a.units + b.units, amount: a.amount + b.amount, unpriced: a.unpriced + b.unpriced };
}
