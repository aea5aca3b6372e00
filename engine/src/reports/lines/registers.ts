import type {
  PurchaseRegisterRow,
  RepresentativeSalesRow,
} from '@zarvo/native-contract/books/reports/lines/registers';
import type { BooksDatabase } from '@zarvo/service/database';
import { roundSixDecimals, roundToPaise } from '@zarvo/values/rounding';
import { compareText } from '@zarvo/values/text-order';
import { rupees, units } from '../../figures/amounts';
import { convert } from '../../figures/convert';
import { itemsByName, type NamedItem } from '../../figures/items-by-name';
import type { Period } from '../../figures/year-bounds';
import { jsonLines, type SaleBillChoice, saleBills } from './json-lines';
import { partyDetails } from './party-details';
import { partyItemKey, partyItems } from './party-items';

/** The item lines of all sales by date: each a `SalesRegisterRow` as JSON. */
export function salesRegister(
  database: BooksDatabase,
  period: Period,
  { category, ...choice }: SaleBillChoice & { category?: string | undefined },
): string[] {
  const lines = jsonLines(
    database,
    { types: ['SIN'], period, ...saleBills(choice) },
    {
      line_id: 'id',
      product_id: "coalesce(product_id, '')",
      date: 'date',
      invoice_number: 'invoice_number',
      invoice_id: 'invoice',
      mode: "iif(payment_mode = 'credit', 'credit', 'cash')",
      account_name: "iif(trim(party_name) = '', 'Cash', party_name)",
      party_id: "coalesce(party_account, '')",
      quantity: 'units / 1000.0',
      entered_price: 'price',
      amount: 'net_amount / 100.0',
    },
    category ? { condition: 'AND item_category = @category', values: { category } } : {},
  );
  const products = new Map(itemsByName(database).map(({ id, name }) => [id, JSON.stringify(name)]));
  const areas = new Map(
    [...partyDetails(database)].map(([id, { area }]) => [id, JSON.stringify(area)] as const),
  );
  // Names and areas are put together by code, and the rest of the row is text already.
  return lines.map(({ item, party, text }) => {
    const [name, area] = [products.get(item) ?? '""', areas.get(party) ?? '""'];
    return `{"product_name":${name},"area":${area},${text.slice(1)}`;
  });
}

export function purchaseRegister(database: BooksDatabase, period: Period): PurchaseRegisterRow[] {
  const items = new Map(itemsByName(database).map(item => [item.id, item]));
  const parties = partyDetails(database);
  const list = partyItems(database, 'PIN', period).map(row => {
    const item = items.get(row.item);
    const party = parties.get(row.party_id);
    return {
      party_id: row.party_id,
      account_name: party?.name ?? row.party,
      product_id: row.item,
      product_name: item?.name ?? '',
      company: item?.company_name ?? '',
      area: party?.area ?? '',
      quantity: units(row.units),
      amount: rupees(row.amount),
      unpriced_lines: row.unpriced,
    };
  });
  // The companies of a supplier have their totals one after the other.
  return list.sort(
    (a, b) => compareText(a.company, b.company) || compareText(a.product_name, b.product_name),
  );
}

interface RepresentativeChoice extends SaleBillChoice {
  units: 'units' | 'converted';
  /** Names of item companies, and ids of items; none for all. */
  companies: readonly string[];
  products: readonly string[];
}

/** By the names of the products. */
export function representativeSales(
  database: BooksDatabase,
  period: Period,
  choice: RepresentativeChoice,
): RepresentativeSalesRow[] {
  const isConverted = choice.units === 'converted';
  const items = new Map(
    itemsByName(database).map((item, place) => [
      item.id,
      { ...item, place, isChosen: isChosen(item, choice) },
    ]),
  );
  const parties = partyDetails(database);
  const moved = (['SIN', 'SR'] as const)
    .flatMap(type => partyItems(database, type, period, choice).map(row => ({ type, row })))
    .flatMap(({ type, row }) => {
      const item = items.get(row.item);
      return item?.isChosen ? [{ type, row, item }] : [];
    })
    .sort((a, b) => a.item.place - b.item.place);
  const found = new Map<string, RepresentativeSalesRow>();
  for (const { type, row, item } of moved) {
    const key = partyItemKey({ ...row, item: isConverted ? item.product_name : item.id });
    const party = parties.get(row.party_id);
    const known = found.get(key) ?? {
      ...NOTHING_SOLD,
      account_id: row.party_id,
      account_name: party?.name || row.party.trim() || 'Cash',
      representative: party?.representative ?? '',
      product_id: isConverted ? '' : item.id,
      product_name: isConverted ? item.product_name : item.name,
      company: item.company_name,
    };
    found.set(key, known);
    const quantity = isConverted ? convert(item.packing_factor, row.units) : units(row.units);
    const sign = type === 'SR' ? -1 : 1;
    known[type === 'SR' ? 'return_quantity' : 'sales_quantity'] += quantity;
    known[type === 'SR' ? 'returns' : 'sales'] += rupees(row.amount);
    known.net_quantity = roundSixDecimals(known.net_quantity + sign * quantity);
    known.net = roundToPaise(known.net + sign * rupees(row.amount));
    known.unpriced_lines += row.unpriced;
  }
  return [...found.values()];
}

const NOTHING_SOLD = {
  sales_quantity: 0,
  return_quantity: 0,
  net_quantity: 0,
  sales: 0,
  returns: 0,
  net: 0,
  unpriced_lines: 0,
};

function isChosen(item: NamedItem, { companies, products }: RepresentativeChoice): boolean {
  return (
    (!companies.length || companies.includes(item.company_name)) &&
    (!products.length || products.includes(item.id))
  );
}
