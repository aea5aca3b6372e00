/*
 * Sets the rate at which goods were billed beside the unit price that was agreed for them. One
 * query feeds both listings: linesBilled turns stored amounts and quantities into rates, and
 * rateDifference passes its rows on without the exact amount and the original bill. Sorting and
 * party balances work apart from that query, so a caller puts the results together.
 */
import type { RateDifferenceRow } from '@zarvo/native-contract/books/reports/goods/rate-difference';
import { type BooksDatabase, rows } from '@zarvo/service/database';
import { titleCaseItemName } from '@zarvo/values/item-name';
import { compareText } from '@zarvo/values/text-order';
import { accountSums } from '../../figures/account-sums';
import { rupees, unitPrice, units } from '../../figures/amounts';
import { billLines } from '../../figures/bill-lines';
import type { Period } from '../../figures/year-bounds';

/** The same with its exact amount in paise, and with the bill that a return names. */
export interface BilledLine extends RateDifferenceRow {
  net: number;
  original_invoice_number: string;
  original_invoice_date: string;
}

type StoredRow = Omit<BilledLine, 'billed_rate' | 'product_name' | 'year'> & {
  product: string;
  packing: string;
};

/**
 * The inner SELECT renames its columns so that the bare id in `credited = id` means the outer
 * line; straight from invoice_items it would mean that table's own id.
 */
const COLUMNS = `
  id AS line_id, invoice AS invoice_id, invoice_number, invoice_date, date, invoice_type AS kind,
  party_account AS account_id, product_id, units AS quantity, net_amount AS net, agreed_unit_price AS agreed_rate,
  batch_number AS batch, original_invoice_number, original_invoice_date,
  coalesce((SELECT name FROM stock_groups WHERE stock_groups.id = item_group), name) AS product,
  coalesce((SELECT label FROM packings WHERE packings.id = item_packing), '') AS packing,
  coalesce((SELECT name FROM item_companies WHERE item_companies.id = item_company), '') AS company,
  coalesce((SELECT note FROM (SELECT invoice AS note, rate_difference_source AS credited FROM invoice_items)
            WHERE credited = id), '') AS credited_note_id`;

type Order = 'date' | 'product' | 'invoice';

/** Every line of goods that was billed to or by these parties, by date, beside the price that was agreed for it. */
export function rateDifference(
  database: BooksDatabase,
  period: Period,
  accounts: readonly string[],
): RateDifferenceRow[] {
  return linesBilled(database, period, accounts).map(
    ({ net: _net, original_invoice_number: _number, original_invoice_date: _date, ...row }) => row,
  );
}

/** With `more`, only those for which this SQL holds. */
export function linesBilled(
  database: BooksDatabase,
  period: Period,
  accounts: readonly string[],
  more = 'TRUE',
): BilledLine[] {
  // The accounts travel as one JSON parameter, so an empty list finds nothing. `units > 0` also
  // keeps a zero quantity out of unitPrice. `more` is joined by AND, so a condition with OR needs
  // its own brackets.
  const found = billLines<StoredRow>(
    database,
    { types: ['PIN', 'PR', 'SIN', 'SR'], period },
    COLUMNS,
    `AND party_account IN (SELECT value FROM json_each(@accounts)) AND units > 0 AND product_id IS NOT NULL
       AND ${more}
     ORDER BY date, entry, position`,
    { accounts: JSON.stringify(accounts) },
  );
  // The rate is worked out from the stored quantity, not from the one that units() has converted.
  return found.map(({ product, packing, ...row }) => ({
    ...row,
    product_name: titleCaseItemName(product, packing),
    quantity: units(row.quantity),
    billed_rate: unitPrice(row.net, row.quantity),
    year: '',
  }));
}

/** Puts lines that come sorted by date into the chosen order. */
export function inOrder(lines: readonly RateDifferenceRow[], order: Order): RateDifferenceRow[] {
  // Date order is taken over from the caller. The sort below is stable, so lines with the same
  // product or number stay by date.
  if (order === 'date') return [...lines];
  const key = order === 'product' ? 'product_name' : 'invoice_number';
  return lines.toSorted((a, b) => compareText(a[key], b[key]));
}

/** What the parties owe at the end of the period. */
export function partyBalances(database: BooksDatabase, period: Period, accounts: readonly string[]) {
  const sums = accountSums(database, period);
  const sides = rows<{ id: string; side: 'credit' | 'debit' }>(
    database,
    `SELECT id, opening_balance_type AS side FROM accounts_master
     WHERE id IN (SELECT value FROM json_each(?)) ORDER BY id`,
    JSON.stringify(accounts),
  );
  return sides.map(({ id, side }) => {
    // An account without sums closes at 0. An opening of 1000 with debits of 500 and credits of
    // 1800 gives -300; a zero has no sign, so its side is sent along.
    const { opening, debit, credit } = sums.get(id) ?? { opening: 0, debit: 0, credit: 0 };
    return { account_id: id, closing: rupees(opening + debit - credit), zero_direction: side };
  });
}
