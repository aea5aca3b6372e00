import type {
  AnalysedBill,
  AnalysedLine,
  PriceAnalysis,
} from '@zarvo/native-contract/books/reports/analytics/party-product-analysis';
import { type BooksDatabase, tuples, value, values } from '@zarvo/service/database';
import { SUPPLIER_TYPES } from '@zarvo/values/party-types';
import { placeComparison } from '@zarvo/values/text-order';
import { thousandths } from '@zarvo/values/thousandths';
import { accountsOfTypes } from '../../figures/accounts-of-types';
import { type BillLineChoice, billLines } from '../../figures/bill-lines';
import { TAKEN_GOODS_NUMBER } from '../../figures/goods-number';
import { type JsonPart, joinLists } from '../../figures/written-json';
import type { Period } from '../../figures/year-bounds';
import { type SaleBillChoice, saleBills } from '../lines/json-lines';
import { LINE_VALUE, type LineKind, TRADES, type Trade, unbilledLines } from './party-products';

/** A `PriceAnalysis` as JSON: every line of one side, beside the price that was agreed with the party. */
export function priceAnalysis(
  database: BooksDatabase,
  period: Period,
  { kind, beginning = false, ...choice }: SaleBillChoice & Beginning & { kind: Trade },
): JsonPart[] {
  const types = Object.keys(TRADES[kind]) as LineKind[];
  const lines = { types, period, ...saleBills(choice) };
  return analysis(database, lines, unbilledLines(database, period, types, choice), {
    beginning,
    columns: columnsOf(LINE_VALUE),
    cashName: kind === 'sales' ? 'Cash Sales' : 'Cash Purchases',
  });
}

const SUPPLIERS = accountsOfTypes(...SUPPLIER_TYPES);

/**
 * SQL for the value of goods between the shop and a supplier. Goods that go back to him, by a return or a sale, count
 * at their price before discounts.
 */
const SUPPLIED_VALUE = `
  iif(invoice_type = 'PIN', ${LINE_VALUE}, CAST(round(included_unit_price * units / 10) AS INTEGER))`;

/** The price analysis of suppliers: what came from them, and what went back or was sold to them. */
export function supplierAnalysis(database: BooksDatabase, period: Period): JsonPart[] {
  const types = ['PIN', 'PR', 'SIN'] as const;
  const suppliers = new Set(values<string>(database, SUPPLIERS));
  const goods = unbilledLines(database, period, types).filter(
    ([kind, { party_account: party }]) => suppliers.has(party) || (!party && kind !== 'SIN'),
  );
  return analysis(database, { types, period }, goods, {
    columns: columnsOf(SUPPLIED_VALUE, true),
    condition: `AND (party_account IN (${SUPPLIERS}) OR (party_account IS NULL AND invoice_type <> 'SIN'))`,
    cashName: 'Cash Purchases',
  });
}

/** SQL for each list of the lines; null leaves it empty. */
type LineColumns = Record<keyof AnalysedLine, string | null>;

function columnsOf(paise: string, hasDates = false): LineColumns {
  return {
    bill: 'entry',
    id: 'id',
    product: 'product_id',
    batch: 'batch_number',
    units: 'units',
    paise,
    agreed: 'agreed_unit_price',
    reference: 'delivery_reference',
    made: hasDates ? 'manufactured' : null,
    expiry: hasDates ? 'expiry' : null,
  };
}

interface Beginning {
  /** Whether only the lines of the first parties are wanted, which the page shows while it waits for the others. */
  beginning?: boolean;
}

interface AnalysisChoice extends Beginning {
  columns: LineColumns;
  condition?: string;
  cashName: PriceAnalysis['cash_name'];
}

function analysis(
  database: BooksDatabase,
  lines: BillLineChoice & { period: Period },
  goods: Unbilled[],
  { beginning, columns, condition: ofReport = '', cashName }: AnalysisChoice,
): JsonPart[] {
  const choice = { types: JSON.stringify(lines.types), ...lines.period };
  const first = beginning
    ? firstParties(tuples<[id: string, name: string]>(database, partiesOf(ofReport), choice), goods, cashName)
    : undefined;
  const unbilled = first ? goods.filter(([, moved]) => first.includes(moved.party_account)) : goods;
  const condition = first
    ? `${ofReport} AND party_account IN (SELECT value FROM json_each(@first))`
    : ofReport;
  const values = { first: JSON.stringify(first ?? []) };
  const fields = Object.keys(columns) as (keyof AnalysedLine)[];
  const filled = fields.filter(field => columns[field] !== null);
  const [billed] = billLines<Record<keyof AnalysedLine, Uint8Array>>(
    database,
    lines,
    filled.map(field => `CAST(json_group_array(${columns[field]}) AS BLOB) AS "${field}"`).join(),
    `AND line_type = 'ITEM' AND product_id IS NOT NULL ${condition}`,
    values,
  );
  const delivered = unbilled.map(goodsLine);
  const lineLists = fields.map(field => {
    const more = filled.includes(field) ? delivered.map(line => line[field]) : [];
    return [field, withMore(billed?.[field], more)] as const;
  });
  const list = (sql: string) => value<Uint8Array>(database, sql, { ...choice, ...values });
  const parts: Record<keyof PriceAnalysis, JsonPart[]> = {
    lines: writtenObject(Object.fromEntries(lineLists)),
    bills: withMore(list(`${BILLS} ${condition}`), unbilled.map(goodsBill)),
    goods: [list(GOODS) ?? '[]'],
    cash_name: [JSON.stringify(cashName)],
  };
  return writtenObject(parts);
}

function writtenObject(fields: Readonly<Record<string, readonly JsonPart[]>>): JsonPart[] {
  const named = Object.entries(fields).flatMap(([name, part], place) => [
    `${place ? ',' : ''}"${name}":`,
    ...part,
  ]);
  return ['{', ...named, '}'];
}

const OF_CHOICE = `invoice_type IN (SELECT value FROM json_each(@types)) AND date BETWEEN @start AND @end`;

/**
 * SQL for the bills of the period. A choice of payment or GSTIN leaves out none of them: finding out which would take
 * longer than sending them all.
 */
const BILLS = `
  SELECT CAST(json_group_array(json_array(entry, id, invoice_type, coalesce(party_account, ''), invoice_number, date,
    invoice_date)) AS BLOB)
  FROM invoice_master WHERE ${OF_CHOICE}`;

const GOODS = `
  SELECT CAST(json_group_array(json_array(line.id, ${TAKEN_GOODS_NUMBER}, goods.movement_date)) AS BLOB)
  FROM invoice_goods_allocations taken JOIN invoice_items line ON line.id = taken.invoice_item
  JOIN inventory_movements goods ON goods.id = taken.movement
  JOIN invoice_master bill ON bill.id = line.invoice WHERE ${OF_CHOICE}`;

const partiesOf = (condition: string) => `
  SELECT id, display_name FROM accounts_master
  WHERE id IN (SELECT party_account FROM invoice_master WHERE ${OF_CHOICE} ${condition})
    OR id IN (SELECT party_account FROM inventory_movements)`;

/** How many parties the beginning of the analysis has: their lines fill the largest screen. */
const FIRST_PARTIES = 30;

/**
 * The accounts whose names come first. The list ends before the first name without an account, since the sales at the
 * counter, which all share one name, may be half of all lines.
 */
function firstParties(
  accounts: readonly [id: string, name: string][],
  goods: readonly Unbilled[],
  cashName: string,
): string[] {
  const strangers = goods.filter(([, { party_account: party }]) => !party);
  const names = [cashName, ...strangers.map(([, { party_name }]) => party_name || cashName)];
  const parties = [...accounts, ...names.map(name => ['', name] as const)];
  const ids = Array.from(parties.keys())
    .sort(placeComparison(parties.map(([, name]) => name)))
    .slice(0, FIRST_PARTIES)
    .map(place => parties[place]?.[0] ?? '');
  return ids.includes('') ? ids.slice(0, ids.indexOf('')) : ids;
}

type Unbilled = ReturnType<typeof unbilledLines>[number];

function goodsBill([kind, goods]: Unbilled, place: number): AnalysedBill {
  const { party_account, party_name, date } = goods;
  return [-1 - place, '', kind, party_account, '', date, date, party_account ? '' : party_name];
}

function goodsLine([, goods]: Unbilled, place: number): AnalysedLine {
  const { id, item: product, batch, amount: paise, reference } = goods;
  const units = thousandths(goods.units);
  return { bill: -1 - place, id, product, batch, units, paise, agreed: 0, reference, made: '', expiry: '' };
}

function withMore(list: Uint8Array | undefined, more: readonly unknown[]): JsonPart[] {
  return joinLists([list ?? Buffer.from('[]'), Buffer.from(JSON.stringify(more))]);
}
