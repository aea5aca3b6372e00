import type { BooksDatabase } from '@zarvo/service/database';
import { billLines } from '../../figures/bill-lines';
import { unbilledGoods } from '../../figures/unbilled-goods';
import type { Period } from '../../figures/year-bounds';
import { type SaleBillChoice, saleBills } from './json-lines';

/** What one party bought or was sold of an item, and gave back: in thousandths of a unit, and paise. */
export interface PartyItem {
  /** Empty for a party without an account, which goes by its name. */
  party_id: string;
  party: string;
  item: string;
  units: number;
  amount: number;
  returned_units: number;
  returned_amount: number;
  /** Goods without a bill and without a price. */
  unpriced: number;
}

const MOVES = { SIN: 'sales', PIN: 'purchases', SR: 'sales_returns' } as const;

type Type = keyof typeof MOVES;

const COLUMNS = `
  coalesce(party_account, '') AS party_id, party_name AS party, coalesce(product_id, '') AS item,
  sum(iif(invoice_type = 'SR', 0, units)) AS units, sum(iif(invoice_type = 'SR', 0, net_amount)) AS amount,
  sum(iif(invoice_type = 'SR', units, 0)) AS returned_units,
  sum(iif(invoice_type = 'SR', net_amount, 0)) AS returned_amount, 0 AS unpriced`;

/** Every party's items on these bills, with the goods that are still to be billed. */
export function partyItems(
  database: BooksDatabase,
  types: readonly Type[],
  period: Period,
  choice: SaleBillChoice = {},
): PartyItem[] {
  const billed = billLines<PartyItem>(
    database,
    { types, period, ...saleBills(choice) },
    COLUMNS,
    `AND line_type = 'ITEM'
     GROUP BY party_account, iif(party_account IS NULL, upper(trim(party_name)), ''), product_id`,
  );
  // Goods have no mode of payment and no GSTIN before they are billed.
  if (choice.payment_mode || choice.registration) return billed;
  const goods = types.flatMap(type => unbilledItems(database, type, period));
  // Few items have goods without a bill: only these are looked for among a hundred thousand rows.
  const open = new Set(goods.map(({ item }) => item));
  return [
    ...billed.filter(({ item }) => !open.has(item)),
    ...addUp([...billed.filter(({ item }) => open.has(item)), ...goods], ({ item }) => item),
  ];
}

function unbilledItems(database: BooksDatabase, type: Type, period: Period): PartyItem[] {
  return unbilledGoods(database, MOVES[type], period).map(goods => {
    const [units, amount] = [goods.units, goods.amount ?? 0];
    const isReturn = type === 'SR';
    return {
      party_id: goods.party_account,
      party: goods.party_name,
      item: goods.item,
      units: isReturn ? 0 : units,
      amount: isReturn ? 0 : amount,
      returned_units: isReturn ? units : 0,
      returned_amount: isReturn ? amount : 0,
      unpriced: Number(goods.amount === null),
    };
  });
}

/** One row for all that a party has of one key: the first of them, with what the others add. */
export function addUp(rows: readonly PartyItem[], keyOf: (row: PartyItem) => string): PartyItem[] {
  const found = new Map<string, PartyItem>();
  for (const row of rows) {
    const key = `${row.party_id || `name:${row.party.trim().toUpperCase()}`} ${keyOf(row)}`;
    const known = found.get(key);
    if (!known) {
      found.set(key, { ...row });
      continue;
    }
    for (const figure of FIGURES) known[figure] += row[figure];
  }
  return [...found.values()];
}

const FIGURES = ['units', 'amount', 'returned_units', 'returned_amount', 'unpriced'] as const;
