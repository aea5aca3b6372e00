/*
 * Builds the sales and purchase registers and the sales for representatives. Sales go out as JSON
 * that `billTable` makes from maps of SQL expressions, with ids in place of most names;
 * `registerNames` gives the names that belong to those ids. Purchases are few enough columns to be
 * built as rows here, from `boughtItems` and the masters. Goods that aren't billed yet are part of
 * the purchase register and of the representatives' figures, but not of the sales register.
 */
import type {
  PurchaseRegisterRow,
  RegisterNames,
  RepresentativeSales,
  SalesRegister,
} from '@zarvo/native-contract/books/reports/lines/registers';
import type { BooksDatabase } from '@zarvo/service/database';
import { compareText } from '@zarvo/values/text-order';
import { thousandths } from '@zarvo/values/thousandths';
import { rupees, units } from '../../figures/amounts';
import { billTable } from '../../figures/bill-lines';
import { itemsById, itemsByName } from '../../figures/items-by-name';
import { unbilledGoods } from '../../figures/unbilled-goods';
import type { JsonPart } from '../../figures/written-json';
import type { Period } from '../../figures/year-bounds';
import { boughtItems } from './bought-items';
import { type SaleBillChoice, saleBills } from './json-lines';
import { partyDetails } from './party-details';

/**
 * Any mode other than credit counts as cash, even a missing one. The place is given only for a
 * party without an account, because the others have their area in `registerNames`.
 */
const SALE: Record<keyof SalesRegister['bills'], string> = {
  entry: 'entry',
  id: 'id',
  date: 'date',
  number: 'invoice_number',
  mode: "iif(payment_mode = 'credit', 'credit', 'cash')",
  account_name: "iif(trim(party_name) = '', 'Cash', party_name)",
  party_id: "coalesce(party_account, '')",
  place: "iif(party_account IS NULL, party_place, '')",
};

/**
 * Units and paise go out as the whole numbers that are stored, so sums made from them stay exact.
 */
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
  return billTable(
    database,
    { types: ['SIN'], period, ...saleBills(choice) },
    {
      bills: SALE,
      lines: SOLD_LINE,
      ...(category && { condition: 'AND item_category = @category', values: { category } }),
    },
  );
}

/**
 * Each list is a column: the same position in all lists of `products`, or of `parties`, belongs to
 * one record. They must therefore come from the same array, without a filter on any one of them.
 */
export function registerNames(database: BooksDatabase): RegisterNames {
  const items = itemsByName(database);
  const parties = [...partyDetails(database)];
  return {
    products: {
      id: items.map(({ id }) => id),
      name: items.map(({ name }) => name),
      group: items.map(({ product_name }) => product_name),
      group_code: items.map(({ group_code }) => group_code),
      company: items.map(({ company_name }) => company_name),
      packing_factor: items.map(({ packing_factor }) => packing_factor),
    },
    parties: {
      id: parties.map(([id]) => id),
      name: parties.map(([, { name }]) => name),
      trade_name: parties.map(([, { trade_name }]) => trade_name),
      area: parties.map(([, { area }]) => area),
      representative: parties.map(([, { representative }]) => representative),
    },
  };
}

/**
 * Names and areas are those of the account today. A party without one has an empty id, which finds
 * nothing in `parties`, so the name and place from the bill are used.
 */
export function purchaseRegister(database: BooksDatabase, period: Period): PurchaseRegisterRow[] {
  const items = itemsById(database);
  const parties = partyDetails(database);
  const list = boughtItems(database, period).map(row => {
    const item = items.get(row.item);
    const party = parties.get(row.party_id);
    return {
      party_id: row.party_id,
      account_name: party?.name ?? row.party,
      product_id: row.item,
      product_name: item?.name ?? '',
      company: item?.company_name ?? '',
      area: party?.area ?? row.place,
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
  /** Names of item companies, and ids of items; none for all. */
  companies: readonly string[];
  products: readonly string[];
}

/**
 * The name is given only where there is no account, so that a reader doesn't add up one account
 * under several spellings.
 */
const CUSTOMER: Record<keyof RepresentativeSales['sales']['bills'], string> = {
  entry: 'entry',
  account_id: "coalesce(party_account, '')",
  account_name: "iif(party_account IS NULL, party_name, '')",
};

const SOLD_PRODUCT: Record<keyof RepresentativeSales['sales']['lines'], string> = {
  entry: SOLD_LINE.entry,
  product_id: SOLD_LINE.product_id,
  units: SOLD_LINE.units,
  paise: SOLD_LINE.paise,
};

/** `RepresentativeSales` as JSON: whoever reads them adds them up for each customer. */
export function representativeSales(
  database: BooksDatabase,
  period: Period,
  { companies, products, ...choice }: RepresentativeChoice,
): JsonPart[] {
  // An empty list puts no limit, and with both lists an item has to be in both. For companies
  // ['A'] and products ['x', 'y'], where only x is from A, just x is chosen.
  const chosen = itemsByName(database).flatMap(({ id, company_name }) =>
    (!companies.length || companies.includes(company_name)) && (!products.length || products.includes(id))
      ? [id]
      : [],
  );
  // With no choice the condition is left out rather than given every id: `product_id IN (...)`
  // isn't true for NULL, so lines without an item would be lost.
  const isOfAll = !companies.length && !products.length;
  const sold = (type: 'SIN' | 'SR') =>
    billTable(
      database,
      { types: [type], period, ...saleBills(choice) },
      {
        bills: CUSTOMER,
        lines: SOLD_PRODUCT,
        ...(!isOfAll && {
          condition: 'AND product_id IN (SELECT value FROM json_each(@chosen))',
          values: { chosen: JSON.stringify(chosen) },
        }),
      },
    );
  // Goods have no mode of payment and no GSTIN before they are billed.
  const hasGoods = !choice.payment_mode && !choice.registration;
  // Here `chosen` is used even when nothing was asked for, as it then holds every item in the
  // list.
  const goods = hasGoods ? customerGoods(database, period, new Set(chosen)) : [];
  // The pieces are joined in this order into one object, so the commas and braces in the texts
  // between them have to fit.
  return ['{"sales":', ...sold('SIN'), ',"returns":', ...sold('SR'), `,"goods":${JSON.stringify(goods)}}`];
}

function customerGoods(
  database: BooksDatabase,
  period: Period,
  chosen: ReadonlySet<string>,
): RepresentativeSales['goods'] {
  // Returns are marked and not made negative; whoever adds them up has to subtract. The amount
  // stays null where the goods have no price.
  return (['sales', 'sales_returns'] as const).flatMap(kind =>
    unbilledGoods(database, kind, period).flatMap(goods =>
      chosen.has(goods.item)
        ? {
            account_id: goods.party_account,
            account_name: goods.party_name,
            product_id: goods.item,
            isReturn: kind === 'sales_returns',
            units: thousandths(goods.units),
            paise: goods.amount,
          }
        : [],
    ),
  );
}
