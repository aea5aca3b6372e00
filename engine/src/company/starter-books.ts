import type { VoucherCode } from '@zarvo/native-contract/books/vouchers/vouchers';
import { value, values } from '@zarvo/service/database';
import { titleCase } from '@zarvo/values/format';
import { usualOpeningSide } from '@zarvo/values/opening-side';
import type { InvoiceType } from '../schema/invoice-type';
import type { Change } from '../writing/change';

const ACCOUNTS = {
  Cash: 'Cash',
  Sales: 'Sales',
  'Sales Returns': 'Sales Returns',
  Purchases: 'Purchases',
  'Purchase Returns': 'Purchase Returns',
  'Opening Stock': 'Opening Stock',
  Capital: 'Capital',
  'Output CGST': 'Liabilities',
  'Output SGST': 'Liabilities',
  'Output IGST': 'Liabilities',
  'Input CGST': 'Current Assets',
  'Input SGST': 'Current Assets',
  'Input IGST': 'Current Assets',
  'Round Off': 'Expense',
  'Other Income': 'Income',
  'Other Expenses': 'Expense',
} as const;

type StarterAccount = keyof typeof ACCOUNTS;

/** Both stand in the item list of a bill, where only the name tells them apart. */
const ROUND_OFF_CHARGES = [
  ['ADD', 'Round Off (Add)'],
  ['LESS', 'Round Off (Less)'],
] as const;

interface Book {
  type: InvoiceType;
  description: string;
  account: StarterAccount;
  series: string;
}

/** One of each for every category that the shop sells; a series begins with the category's letter. */
const CATEGORY_BOOKS: Book[] = [
  { type: 'SIN', description: 'sale', account: 'Sales', series: '-' },
  { type: 'PIN', description: 'purchase', account: 'Purchases', series: 'P-' },
  { type: 'SR', description: 'sales return', account: 'Sales Returns', series: 'SR-' },
  { type: 'PR', description: 'purchase return', account: 'Purchase Returns', series: 'PR-' },
];

const OTHER_BOOKS: Book[] = [
  { type: 'CNI', description: 'Credit notes issued', account: 'Other Expenses', series: 'CNI-' },
  { type: 'CNR', description: 'Credit notes received', account: 'Other Income', series: 'CNR-' },
  { type: 'DNI', description: 'Debit notes issued', account: 'Other Income', series: 'DNI-' },
  { type: 'DNR', description: 'Debit notes received', account: 'Other Expenses', series: 'DNR-' },
  { type: 'OPN', description: 'Other purchases', account: 'Other Expenses', series: 'OPN-' },
  { type: 'OSL', description: 'Other sales', account: 'Sales', series: 'OSL-' },
];

/** No category's series is called like one of these: a cash book has vouchers and bills below each other. */
const VOUCHER_BOOKS: { description: string; types: VoucherCode[]; series: string }[] = [
  { description: 'Receipts', types: ['CR', 'BR'], series: 'R-' },
  { description: 'Payments', types: ['CP', 'BP'], series: 'PV-' },
  { description: 'Journal', types: ['JV'], series: 'J-' },
];

/**
 * Makes all that a first bill, return, note, receipt and journal need. What is there already stays, so that the
 * call can be repeated after a failure, or for one more category.
 */
export function makeStarterBooks(change: Change, categoryNames: readonly string[]): void {
  const accounts = new Map<StarterAccount, string>();
  for (const [name, type] of Object.entries(ACCOUNTS) as [StarterAccount, string][]) {
    accounts.set(name, ensureAccount(change, name, type));
  }
  const account = (name: StarterAccount) => accounts.get(name) ?? null;

  for (const direction of ['output', 'input'] as const) {
    for (const tax of ['cgst', 'sgst', 'igst'] as const) {
      const name = `${direction === 'output' ? 'Output' : 'Input'} ${tax.toUpperCase()}` as StarterAccount;
      ensure(change, 'gst_accounts', { direction, tax }, { account: account(name) });
    }
  }
  for (const [entry_type, name] of ROUND_OFF_CHARGES) {
    // By its account: the shop may have given the charge another name.
    ensure(change, 'stock', { entry_type, posting_account: account('Round Off') ?? '' }, { name });
  }

  const ensureBook = (book: Book, description: string, series: string, categories: string[]) => {
    const found = { invoice_type: book.type, item_categories: JSON.stringify(categories) };
    const settings = { description, account: account(book.account), cash_account: account('Cash') };
    const type = ensure(change, 'transaction_types', found, settings);
    ensure(change, 'document_series', { transaction_type: type }, { series });
  };
  for (const name of categoryNames) {
    const category = ensure(change, 'item_categories', { name });
    const letters = categoryLetters(change, name);
    for (const book of CATEGORY_BOOKS) {
      ensureBook(book, `${titleCase(name)} ${book.description}`, letters + book.series, [category]);
    }
  }
  for (const book of OTHER_BOOKS) ensureBook(book, book.description, book.series, []);

  const typeId = (name: string) => ensure(change, 'account_types', { name });
  const moneyTypes = { cash_account_type: typeId('Cash'), bank_account_type: typeId('Bank') };
  for (const { description, types, series } of VOUCHER_BOOKS) {
    const voucher_types = JSON.stringify(types);
    const book = ensure(
      change,
      'accounting_transaction_types',
      { voucher_types },
      { description, ...moneyTypes },
    );
    ensure(change, 'document_series', { accounting_transaction_type: book }, { series });
  }
}

function ensureAccount(change: Change, name: string, type: string): string {
  const account_type = ensure(change, 'account_types', { name: type });
  const settings = { legal_name: name, account_type, opening_balance_type: usualOpeningSide(type) };
  return ensure(change, 'accounts_master', { display_name: name }, settings);
}

/** The record that holds these values, made with some more when there is none. */
function ensure(
  change: Change,
  table: string,
  found: Record<string, string>,
  more: Record<string, string | null> = {},
): string {
  const conditions = Object.keys(found).map(column => `${column} = ? COLLATE NOCASE`);
  const known = value(
    change.database,
    `SELECT id FROM ${table} WHERE ${conditions.join(' AND ')}`,
    Object.values(found),
  );
  return typeof known === 'string' ? known : change.insert(table, { ...found, ...more });
}

/** The shortest beginning of the name that no other category's sales go by: P-1, F-1, and PA-1 after P-1. */
function categoryLetters(change: Change, name: string): string {
  const used = new Set(
    values(
      change.database,
      `SELECT series FROM document_series JOIN transaction_types ON transaction_types.id = transaction_type
       WHERE invoice_type = 'SIN'`,
    ),
  );
  const letters = name.toUpperCase().replace(/[^A-Z0-9]/g, '');
  let length = 1;
  while (length < letters.length && used.has(`${letters.slice(0, length)}-`)) length++;
  return letters.slice(0, length);
}
