/*
 * Fills the books with what documents refer to and returns it as Masters, from which parties,
 * goods and books can then be picked. makeMasters works in a fixed order: starter books, heads,
 * parties, charges, items, and only then the lookups that read these rows back. Ids given by the
 * inserts link the steps, as later rows and the returned object hold them. A lookup through
 * required throws when it finds nothing, so that a gap shows by name and not as an undefined id in
 * some document.
 */
import type { StockItem } from '@zarvo/native-contract/books/items/items';
import type { VoucherCode } from '@zarvo/native-contract/books/vouchers/vouchers';
import { type BooksDatabase, rows, tuples, value } from '@zarvo/service/database';
import { titleCase } from '@zarvo/values/format';
import { groupBy } from '@zarvo/values/group-by';
import { makeStarterBooks } from '../company/starter-books';
import { conversionFactor, convertedUnit, type PackingSize } from '../figures/convert';
import { allItems } from '../items/list-items';
import { moveStock } from '../journals/move-stock';
import type { InvoiceType } from '../schema/invoice-type';
import type { Change } from '../writing/change';
import { makePerson, type Person } from './people';
import { makeProduct, type PackingLabel, type Product, packSize } from './products';
import type { Random } from './random';

/**
 * Here accounts counts parties only, as heads such as the bank come on top, and batches is a total
 * that is shared out among the items.
 */
export interface SampleSize {
  accounts: number;
  items: number;
  batches: number;
}

export interface Party extends Person {
  account: string;
  address: string;
}

export interface SampleBatch {
  id: string;
  number: string;
  manufactured: string;
  expiry: string;
}

export interface SampleItem {
  id: string;
  name: string;
  sku: string;
  hsn: string;
  gst_rate: number;
  category: string;
  factor: number;
  unit: string;
  /** Rupees before tax. */
  purchasePrice: number;
  salePrice: number;
  batches: SampleBatch[];
  /** As pages get it. */
  listed: StockItem;
}

/** A book with its first series and the account that it posts to. */
interface SampleBook {
  series: string;
  account: string;
  cashAccount: string;
}

interface VoucherBook {
  id: string;
  series: string;
}

export interface Masters {
  customers: Party[];
  suppliers: Party[];
  items: SampleItem[];
  itemsByCategory: ReadonlyMap<string, SampleItem[]>;
  expenses: string[];
  cash: string;
  bank: string;
  selfDetails: string;
  stateCode: string;
  /** What a bill can add or take off; only freight bears GST. */
  charges: Record<'hamali' | 'freight' | 'roundUp' | 'roundDown', StockItem>;
  /**
   * The category is an id from item_categories, not a name. Throws if no book fits.
   */
  book(type: InvoiceType, category: string): SampleBook;
  voucherBook(type: VoucherCode): VoucherBook;
  voucherSeries(type: VoucherCode): string;
}

const EXPENSES = [
  'Rent',
  'Salaries',
  'Electricity',
  'Freight Inward',
  'Printing & Stationery',
  'Bank Charges',
];

export function makeMasters(change: Change, random: Random, size: SampleSize): Masters {
  const { database } = change;
  makeStarterBooks(change, ['PESTICIDES', 'FERTILIZERS', 'SEEDS', 'NUTRIENTS']);
  const types = idsByName(database, 'account_types', 'name');
  const addHead = (name: string, type: string, more: Record<string, string | number> = {}) =>
    change.insert('accounts_master', {
      legal_name: name,
      display_name: name,
      account_type: types.get(type) ?? null,
      ...more,
    });
  // The opening is in paise, grouped to be read as 425,000 rupees and 00 paise.
  const bank = addHead('Canara Bank', 'Bank', { opening_balance: 425_000_00 });
  const hamali = addHead('Hamali', 'Income');
  const expenses = EXPENSES.map(name => addHead(name, 'Expense'));

  const parties = makeParties(change, random, size.accounts, types);
  const charge = { posting_account: hamali };
  change.insert('stock', { entry_type: 'ADD', name: 'Hamali', ...charge });
  // Freight posts to the same account as hamali, so findCharge tells the two apart by their type,
  // ADD against ADDG.
  change.insert('stock', { entry_type: 'ADDG', name: 'Freight', gst_rate: 18, hsn: '996511', ...charge });
  const made = makeItems(change, random, size);
  // Read only now that charges and items are in, since both are looked up in this list.
  const listed = allItems(database);
  const listedById = new Map(listed.map(item => [item.id, item]));
  const items = made.map(item => ({ ...item, listed: required(listedById.get(item.id), item.name) }));
  // Cash, Capital and Round Off aren't added in this function, so they must come from
  // makeStarterBooks.
  const accounts = idsByName(database, 'accounts_master', 'display_name');
  const account = (name: string) => required(accounts.get(name), name);
  // Must follow the bank and the parties, because it sums the openings stored so far.
  balanceOpenings(change, account('Capital'));
  const info = idsByName(database, 'company_info', 'key', 'value');
  return {
    ...parties,
    items,
    itemsByCategory: groupBy(items, item => item.category),
    expenses,
    bank,
    cash: account('Cash'),
    selfDetails: required(info.get('self_details_id'), 'own details'),
    stateCode: required(info.get('state_code'), 'state code'),
    charges: {
      hamali: findCharge(listed, 'ADD', hamali),
      freight: findCharge(listed, 'ADDG', hamali),
      roundUp: findCharge(listed, 'ADD', account('Round Off')),
      roundDown: findCharge(listed, 'LESS', account('Round Off')),
    },
    ...readBooks(database),
  };
}

function findCharge(listed: readonly StockItem[], type: StockItem['entry_type'], account: string): StockItem {
  const charge = listed.find(item => item.entry_type === type && item.posting_account === account);
  return required(charge, `charge of the type ${type}`);
}

function makeParties(change: Change, random: Random, count: number, types: Map<string, string>) {
  const customers: Party[] = [];
  const suppliers: Party[] = [];
  const names = new Set<string>();
  for (let index = 0; index < count; index++) {
    // The indexes 0, 12, 24 and so on are suppliers: 24 accounts give 2 suppliers and 22
    // customers, and a single account gives a supplier but no customer.
    const supplier = index % 12 === 0;
    const registered = supplier ? random.chance(0.9) : random.chance(0.2);
    const person = makePerson(random, registered);
    // A registered buyer is a Customer; for others chance decides between Customer and Farmer.
    // Farmers go into the list of customers as well.
    const type = supplier ? 'Supplier' : registered || random.chance(0.5) ? 'Customer' : 'Farmer';
    let display = `${person.business || person.name}, ${person.town.place}`;
    // Names are drawn with repetition, so a second party with the same display name gets its
    // index, as in "Sri Lakshmi Traders, Tenali (17)". Accounts are later mapped by display name,
    // where a duplicate would hide the earlier one.
    if (names.has(display)) display = `${display} (${index})`;
    names.add(display);
    const opening = random.chance(0.4) ? random.between(500, 60_000) * 100 : 0;
    const account = change.insert('accounts_master', {
      legal_name: person.name,
      trade_name: person.business,
      display_name: display,
      city: person.town.place,
      area: random.chance(0.5) ? person.town.mandal.toUpperCase() : '',
      phone: person.phone,
      pan: person.gstin.slice(2, 12),
      account_type: types.get(type) ?? null,
      opening_balance: opening,
      opening_balance_type: supplier ? 'credit' : 'debit',
    });
    const address = change.insert('accounts_addresses', {
      account,
      address_1: `${random.between(1, 40)}-${random.between(1, 400)}, Main Road`,
      place: person.town.place,
      mandal: person.town.mandal,
      district: person.town.district,
      state: person.town.state,
      state_code: person.town.state_code,
      pincode: person.town.pincode,
      phone: person.phone,
      gstin: person.gstin,
    });
    // Account and address refer to each other, so the account goes in first without a default
    // address and gets it here.
    change.update('accounts_master', account, { default_address_id: address });
    (supplier ? suppliers : customers).push({ ...person, account, address });
  }
  return { customers, suppliers };
}

/** The owner's capital is what makes the openings tally. */
function balanceOpenings(change: Change, capital: string): void {
  const difference = Number(
    value(
      change.database,
      `SELECT total(iif(opening_balance_type = 'debit', opening_balance, -opening_balance)) FROM accounts_master`,
    ),
  );
  // Capital takes the side opposite to the surplus: debits of 500 and credits of 200 leave 300, so
  // it opens with a credit of 300.
  change.update('accounts_master', capital, {
    opening_balance: Math.abs(difference),
    opening_balance_type: difference > 0 ? 'credit' : 'debit',
  });
}

type MadeItem = Omit<SampleItem, 'listed'>;

function makeItems(change: Change, random: Random, size: SampleSize): MadeItem[] {
  const items: MadeItem[] = [];
  const packings = packingSizes(change.database);
  // 24 batches for 12 items make 2 each. With 4 batches for 12 items the share would round to 0,
  // so it is lifted to 1.
  const batchesEach = Math.max(1, Math.round(size.batches / size.items));
  for (let index = 0; items.length < size.items; index++) {
    const product = makeProduct(random, index);
    const group = makeGroup(change, product, index);
    // Each packing of a product is an item of its own. The slice cuts the last product short: with
    // 10 of 12 items made, it takes 2 packings at most.
    for (const label of product.technical.packings.slice(0, size.items - items.length)) {
      const packing = required(packings.get(label), label);
      items.push(makeItem(change, random, { product, group, label, packing }, items.length, batchesEach));
    }
  }
  return items;
}

function makeGroup(change: Change, product: Product, index: number): { id: string; category: string } {
  const { technical } = product;
  const category = nameId(change, 'item_categories', technical.category);
  const id = change.insert('stock_groups', {
    sku: `G${index + 1}`,
    name: product.name,
    hsn: technical.hsn,
    gst_rate: technical.gst_rate,
    category,
    company: nameId(change, 'item_companies', product.company),
    technical_name: nameId(change, 'technical_names', technical.name, {
      ingredients: JSON.stringify(technical.ingredients),
    }),
  });
  return { id, category };
}

function makeItem(
  change: Change,
  random: Random,
  packed: {
    product: Product;
    group: { id: string; category: string };
    label: PackingLabel;
    packing: PackingSize & { id: string };
  },
  index: number,
  batchCount: number,
): MadeItem {
  const { product, group, label, packing } = packed;
  const { gst_rate, hsn } = product.technical;
  const purchasePrice = Math.max(1, Math.round(product.technical.price * packSize(label) * 100) / 100);
  // A purchase price of 100 gives 112 here. With GST of 18 percent the stock row then holds 132.16
  // as the sale price with tax, 112 as the alternate price without it, and an mrp of 159, which is
  // 132.16 and a fifth more, rounded up to whole rupees.
  const salePrice = Math.round(purchasePrice * 1.12 * 100) / 100;
  const sku = `${product.name.slice(0, 3)}${index + 1}`;
  const id = change.insert('stock', {
    entry_type: 'ITEM',
    group: group.id,
    packing: packing.id,
    sku,
    pieces_per_case: random.pick([1, 10, 12, 20]),
    price: purchasePrice,
    purchase_price: purchasePrice,
    sale_price: Math.round(salePrice * (100 + gst_rate)) / 100,
    alternate_sale_price: salePrice,
    mrp: Math.ceil((salePrice * (100 + gst_rate) * 1.2) / 100),
  });
  const batches = Array.from({ length: batchCount }, (_, turn) => makeBatch(change, random, id, turn));
  for (const batch of batches) {
    change.insert('inventory_opening_lots', {
      item: id,
      batch: batch.id,
      quantity: random.between(5, 200) * 1000,
    });
  }
  // Comes after the loop over the opening lots, so that all batches of the item are in the table
  // when its stock is moved.
  moveStock(change, { kind: 'opening_balance', id });
  return {
    id,
    name: titleCase(`${product.name} ${label}`),
    sku,
    hsn,
    gst_rate,
    category: group.category,
    factor: conversionFactor(packing),
    unit: convertedUnit(packing),
    purchasePrice,
    salePrice,
    batches,
  };
}

function makeBatch(change: Change, random: Random, item: string, turn: number): SampleBatch {
  const month = String(random.between(1, 12)).padStart(2, '0');
  // The turn at the end keeps the batches of one item apart even when letter and digits repeat, as
  // the part before it always has four characters. Expiry is the same month two years after
  // manufacture.
  const batch = {
    number: `${random.pick([...'ABCDEFGH'])}${random.between(100, 999)}${turn}`,
    manufactured: `2024-${month}-01`,
    expiry: `2026-${month}-01`,
  };
  const id = change.insert('stock_batches', {
    item,
    number: batch.number,
    manufacturing_date: batch.manufactured,
    expiry_date: batch.expiry,
  });
  return { id, ...batch };
}

/**
 * Reads the books and their series once and answers from these arrays, so the returned functions
 * don't see a series that is added later.
 */
function readBooks(database: BooksDatabase): Pick<Masters, 'book' | 'voucherBook' | 'voucherSeries'> {
  const found = rows<SampleBook & { invoice_type: InvoiceType; item_categories: string }>(
    database,
    `SELECT invoice_type, item_categories, account, cash_account AS cashAccount, document_series.id AS series
       FROM transaction_types JOIN document_series ON transaction_type = transaction_types.id`,
  );
  const vouchers = rows<VoucherBook & { voucher_types: string }>(
    database,
    `SELECT book.id, voucher_types, document_series.id AS series FROM accounting_transaction_types book
       JOIN document_series ON accounting_transaction_type = book.id`,
  );
  // The join gives a row for each series of a book, and the first that fits is taken. A book whose
  // item_categories is [] takes any category; otherwise the id of the category must occur in that
  // JSON text.
  const find = (type: InvoiceType, category: string) =>
    found.find(
      row =>
        row.invoice_type === type && (row.item_categories === '[]' || row.item_categories.includes(category)),
    );
  const findVoucherBook = (type: VoucherCode) =>
    required(
      vouchers.find(row => row.voucher_types.includes(type)),
      `book of ${type}`,
    );
  return {
    book: (type, category) => required(find(type, category), `book of ${type}`),
    voucherBook: findVoucherBook,
    voucherSeries: type => findVoucherBook(type).series,
  };
}

function packingSizes(database: BooksDatabase): Map<string, PackingSize & { id: string }> {
  const found = rows(database, 'SELECT id, label, quantity, unit FROM packings');
  return new Map((found as (PackingSize & { id: string; label: string })[]).map(row => [row.label, row]));
}

/**
 * Maps one column to another, the id by default. Table and column names go into the SQL as text,
 * so callers must pass fixed names and never data. When a name occurs twice, the last row read
 * wins.
 */
function idsByName(database: BooksDatabase, table: string, name: string, value = 'id'): Map<string, string> {
  const rows = tuples(database, `SELECT ${name}, ${value} FROM ${table}`);
  return new Map(rows as [string, string][]);
}

/**
 * Gives the id of the row with this name and inserts it on first use, so that products can share a
 * category or a company. The extra fields count only at that insert; a row that is already there
 * stays as it is.
 */
function nameId(change: Change, table: string, name: string, more: Record<string, string> = {}): string {
  const known = value(change.database, `SELECT id FROM ${table} WHERE name = ?`, name);
  return typeof known === 'string' ? known : change.insert(table, { name, ...more });
}

function required<T>(value: T | undefined, name: string): T {
  if (value === undefined) throw new Error(`The sample books have no ${name}.`);
  return value;
}
