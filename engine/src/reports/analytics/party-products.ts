import type { PartyProductRow } from '@zarvo/native-contract/books/reports/analytics/party-product-analysis';
import type { BooksDatabase } from '@zarvo/service/database';
import { areaLabel } from '@zarvo/values/area-label';
import { counterName } from '@zarvo/values/counter-name';
import { rupees, unitPrice, units } from '../../figures/amounts';
import { billLines } from '../../figures/bill-lines';
import { convert } from '../../figures/convert';
import { itemsById, type NamedItem } from '../../figures/items-by-name';
import { LINE_COST } from '../../figures/line-cost';
import { type UnbilledGoods, unbilledGoods } from '../../figures/unbilled-goods';
import type { Period } from '../../figures/year-bounds';
import { type SaleBillChoice, saleBills } from '../lines/json-lines';
import { type PartyDetails, partyDetails } from '../lines/party-details';

export type LineKind = PartyProductRow['kind'];

/** The kinds of document on each side, each with the movement that its goods make while no bill has taken them yet. */
export const TRADES = {
  sales: { SIN: 'sales', SR: 'sales_returns' },
  purchases: { PIN: 'purchases', PR: 'purchase_returns' },
} as const satisfies Record<string, Partial<Record<LineKind, string>>>;

export type Trade = keyof typeof TRADES;

/**
 * SQL for what a line's goods cost: with GST, after discounts, and with a purchase's share of the charges. All reports
 * value units by it.
 */
export const LINE_VALUE = LINE_COST.inclusive;

/** A line of a bill with its quantities in thousandths and its amounts in paise; an unknown amount is null. */
type TradedLine = Omit<
  PartyProductRow,
  OfMasters | 'amount' | 'amount_known' | 'price' | `return_${string}`
> & {
  amount: number | null;
};

type OfMasters = 'party_type' | 'product_name' | 'company' | 'group_name' | 'current_pack_quantity';

const COLUMNS = `
  id, invoice_type AS kind, payment_mode AS payment, coalesce(party_account, '') AS party_id, party_name,
  party_place AS area, (SELECT phone FROM invoice_party_details WHERE id = party_details) AS phone,
  product_id, batch_number AS batch, invoice AS invoice_id, invoice_number,
  series || series_number AS book_reference, date, units AS quantity, ${LINE_VALUE} AS amount,
  net_amount AS recorded_amount`;

interface MatrixChoice extends SaleBillChoice {
  kind: Trade;
}

/** What one party bought or supplied, and what came back of it. */
export function partyProducts(
  database: BooksDatabase,
  period: Period,
  { accounts, ...choice }: MatrixChoice & { accounts: string },
): PartyProductRow[] {
  const kinds = Object.keys(TRADES[choice.kind]) as LineKind[];
  return tradedRows(database, period, kinds, choice, {
    condition: 'party_account = @id',
    id: accounts,
    hasGoods: goods => goods.party_account === accounts,
  });
}

/** The parties that bought or supplied one item. */
export function productParties(
  database: BooksDatabase,
  period: Period,
  { products, ...choice }: MatrixChoice & { products: string },
): PartyProductRow[] {
  return tradedRows(database, period, [choice.kind === 'sales' ? 'SIN' : 'PIN'], choice, {
    condition: 'product_id = @id',
    id: products,
    hasGoods: goods => goods.item === products,
  });
}

interface Subject {
  /** SQL that chooses among the lines of bills. */
  condition: string;
  id: string;
  hasGoods: (goods: UnbilledGoods) => boolean;
}

function tradedRows(
  database: BooksDatabase,
  period: Period,
  kinds: LineKind[],
  choice: MatrixChoice,
  { condition, id, hasGoods }: Subject,
): PartyProductRow[] {
  const billed = billLines<TradedLine>(
    database,
    { types: kinds, period, ...saleBills(choice) },
    COLUMNS,
    `AND ${condition} AND line_type = 'ITEM' AND product_id IS NOT NULL
     ORDER BY date, series_number, entry, position`,
    { id },
  );
  const goods = unbilledLines(database, period, kinds, choice).filter(([, moved]) => hasGoods(moved));
  const items = itemsById(database);
  const parties = partyDetails(database);
  return [...billed, ...goods.map(([kind, moved]) => goodsLine(kind, moved))].flatMap(line => {
    const item = items.get(line.product_id);
    return item ? partyProductRow(line, item, parties.get(line.party_id)) : [];
  });
}

/**
 * The goods that no bill has taken yet. They are left out where a mode of payment or a GSTIN is asked for: goods get
 * both only with their bill.
 */
export function unbilledLines(
  database: BooksDatabase,
  period: Period,
  kinds: readonly LineKind[],
  { payment_mode, registration }: SaleBillChoice = {},
): [kind: LineKind, goods: UnbilledGoods][] {
  if (payment_mode || registration) return [];
  const moves = { ...TRADES.sales, ...TRADES.purchases };
  return kinds.flatMap(kind =>
    unbilledGoods(database, moves[kind], period).map((goods): [LineKind, UnbilledGoods] => [kind, goods]),
  );
}

function goodsLine(kind: LineKind, goods: UnbilledGoods): TradedLine {
  return {
    id: goods.id,
    kind,
    payment: '',
    party_id: goods.party_account,
    party_name: goods.party_name,
    area: goods.place,
    phone: '',
    product_id: goods.item,
    batch: goods.batch,
    invoice_id: '',
    invoice_number: '',
    book_reference: goods.reference,
    date: goods.date,
    quantity: goods.units,
    amount: goods.amount,
    recorded_amount: goods.amount ?? 0,
  };
}

function partyProductRow(
  line: TradedLine,
  item: NamedItem,
  party: PartyDetails | undefined,
): PartyProductRow {
  const { amount, quantity } = line;
  const moved = {
    quantity: units(quantity),
    amount: rupees(amount ?? 0),
    recorded_amount: rupees(line.recorded_amount),
    current_pack_quantity: convert(item.packing_factor, quantity),
  };
  const isReturn = line.kind === 'SR' || line.kind === 'PR';
  const returned = isReturn ? moved : NOTHING;
  // The database's row itself is filled in: copying each row would take longer than all the rest.
  return Object.assign(line, isReturn ? NOTHING : moved, {
    party_name: party?.name ?? counterName(line.party_name),
    party_type: party?.type ?? '',
    area: party?.area ?? areaLabel({ area: line.area, city: '' }),
    phone: party?.phone || line.phone,
    product_name: item.name,
    company: item.company_name,
    group_name: item.product_name,
    return_quantity: returned.quantity,
    return_amount: returned.amount,
    return_recorded_amount: returned.recorded_amount,
    return_current_pack_quantity: returned.current_pack_quantity,
    price: unitPrice(amount ?? 0, quantity),
    amount_known: amount !== null,
  });
}

const NOTHING = { quantity: 0, amount: 0, recorded_amount: 0, current_pack_quantity: 0 };
