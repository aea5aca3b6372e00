import type {
  PurchaseRegisterRow,
  RepresentativeSalesRow,
  SalesRegister,
} from '@zarvo/native-contract/books/reports/lines/registers';
import type { BooksDatabase } from '@zarvo/service/database';
import { roundSixDecimals } from '@zarvo/values/rounding';
import { compareText } from '@zarvo/values/text-order';
import { rupees, units } from '../../figures/amounts';
import { billTable } from '../../figures/bill-lines';
import { itemsByName, type NamedItem } from '../../figures/items-by-name';
import type { JsonPart } from '../../figures/written-json';
import type { Period } from '../../figures/year-bounds';
import { type SaleBillChoice, saleBills } from './json-lines';
import { partyDetails } from './party-details';
import { addUp, type PartyItem, partyItems } from './party-items';

const SALE: Record<keyof SalesRegister['bills'], string> = {
  entry: 'entry',
  id: 'id',
  date: 'date',
  number: 'invoice_number',
  mode: "iif(payment_mode = 'credit', 'credit', 'cash')",
  account_name: "iif(trim(party_name) = '', 'Cash', party_name)",
  party_id: "coalesce(party_account, '')",
};

const SOLD_LINE: Record<keyof SalesRegister['lines'], string> = {
  entry: 'entry',
  id: 'id',
  product_id: "coalesce(product_id, '')",
  units: 'units',
  entered_price: 'price',
  paise: 'net_amount',
};

/** A `SalesRegister` as JSON. */
export function salesRegister(
  database: BooksDatabase,
  period: Period,
  { category, ...choice }: SaleBillChoice & { category?: string | undefined },
): JsonPart[] {
  const products = itemsByName(database).map(({ id, name }) => [id, name]);
  const areas = [...partyDetails(database)].flatMap(([id, { area }]) => (area ? [[id, area]] : []));
  return billTable(
    database,
    { types: ['SIN'], period, ...saleBills(choice) },
    {
      ...{ bills: SALE, lines: SOLD_LINE },
      ...(category && { condition: 'AND item_category = @category', values: { category } }),
      more: { products: JSON.stringify(products), areas: JSON.stringify(areas) },
    },
  );
}

export function purchaseRegister(database: BooksDatabase, period: Period): PurchaseRegisterRow[] {
  const items = new Map(itemsByName(database).map(item => [item.id, item]));
  const parties = partyDetails(database);
  const list = partyItems(database, ['PIN'], period).map(row => {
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
  const chosen = itemsByName(database).filter(item => isChosen(item, choice));
  const items = new Map(chosen.map(item => [item.id, item]));
  const places = new Map(chosen.map(({ id }, place) => [id, place]));
  const placeOf = ({ item }: PartyItem) => places.get(item) ?? 0;
  const sold = partyItems(database, ['SIN', 'SR'], period, choice)
    .filter(({ item }) => places.has(item))
    .sort((a, b) => placeOf(a) - placeOf(b));
  const isConverted = choice.units === 'converted';
  const parties = partyDetails(database);
  return (isConverted ? inProductGroups(sold, items) : sold).map(row => {
    const item = items.get(row.item);
    const party = parties.get(row.party_id);
    // A large shop has a hundred thousand of these: each is written once and never copied.
    return {
      account_id: row.party_id,
      account_name: party?.name || row.party.trim() || 'Cash',
      representative: party?.representative ?? '',
      product_id: isConverted ? '' : row.item,
      product_name: (isConverted ? item?.product_name : item?.name) ?? '',
      company: item?.company_name ?? '',
      sales_quantity: quantity(row.units),
      return_quantity: quantity(row.returned_units),
      net_quantity: quantity(row.units - row.returned_units),
      sales: rupees(row.amount),
      returns: rupees(row.returned_amount),
      net: rupees(row.amount - row.returned_amount),
      unpriced_lines: row.unpriced,
    };
  });
}

/** In thousandths of a litre or kilogram, whatever the packings that were sold. */
function inProductGroups(sold: readonly PartyItem[], items: ReadonlyMap<string, NamedItem>): PartyItem[] {
  const converted = sold.map(row => {
    const factor = items.get(row.item)?.packing_factor ?? 0;
    return { ...row, units: row.units * factor, returned_units: row.returned_units * factor };
  });
  return addUp(converted, ({ item }) => items.get(item)?.product_name ?? '');
}

function quantity(milli: number): number {
  return roundSixDecimals(units(milli));
}

function isChosen(item: NamedItem, { companies, products }: RepresentativeChoice): boolean {
  return (
    (!companies.length || companies.includes(item.company_name)) &&
    (!products.length || products.includes(item.id))
  );
}
