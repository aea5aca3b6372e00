/*
 * Builds an account's summary: its postings for the period, spread over the items of the bills
 * behind them, and the position that its balance comes to. One reading of the ledger serves both
 * the rows and the position, so they rest on the same balances. Items are read separately and
 * matched to the postings by entry number.
 */
import type {
  AccountSummary,
  AccountSummaryEntry,
} from '@zarvo/native-contract/books/reports/ledgers/account-summary';
import type { BooksDatabase } from '@zarvo/service/database';
import { numberOnPaper } from '../../figures/account-rows';
import { rupees, units } from '../../figures/amounts';
import { billLines } from '../../figures/bill-lines';
import type { Period } from '../../figures/year-bounds';
import { INVOICE_TYPES } from '../../schema/document-tables';
import { accountPosition } from './account-position';
import { ledgerEntry, ledgerOf } from './ledger-entry';

interface ItemLine {
  entry: number;
  item_name: string;
  units: number;
  unit_price: number;
  gross_total: number;
}

/** An account's documents with the items of its bills, and what its balance is made of. */
export function accountSummary(database: BooksDatabase, period: Period, account: string): AccountSummary {
  const { statement } = ledgerOf(database, account, period);
  const items = itemLines(database, period, account);
  return {
    summary: {
      opening_balance: Math.abs(statement.opening),
      opening_balance_is_credit: statement.opening < 0,
    },
    ledger: statement.rows.flatMap(row => {
      // The particulars are taken out of the entry because they only step in where a posting has
      // no narration.
      const { particulars, narration, ...document } = ledgerEntry(row);
      const whole = {
        ledger_id: row.id,
        ...document,
        voucher_reference: numberOnPaper(row),
        narration: narration || particulars,
        amount: rupees(row.debit + row.credit),
        is_credit: row.credit > 0,
      };
      // A posting without items, such as a payment, still gets one line, with empty item fields.
      const lines = items.get(row.entry) ?? [NO_ITEM];
      // A bill with three items gives three lines numbered 1 to 3, and each repeats the whole
      // amount of the document. Only `gross_total` differs by item, so adding up `amount` over the
      // lines would count the bill three times.
      return lines.map((line, place): AccountSummaryEntry => ({ ...whole, line: place + 1, ...line }));
    }),
    position: accountPosition(database, period, statement),
  };
}

const NO_ITEM = { item_name: '', units: 0, unit_price: 0, gross_total: 0 };

/** Prices and amounts with GST, as the document's own amount is. */
function itemLines(database: BooksDatabase, period: Period, account: string) {
  // The aliases must match the fields of `ItemLine`, as nothing else ties the SQL to the type. The
  // condition keeps to entries that touch this account in the ledger, and the order by position
  // keeps a bill's items in their own order.
  const lines = billLines<ItemLine>(
    database,
    { types: INVOICE_TYPES, period },
    'entry, name AS item_name, units, included_unit_price AS unit_price, net_amount AS gross_total',
    `AND line_type = 'ITEM' AND entry IN (SELECT entry FROM ledger WHERE account = @account)
     ORDER BY entry, position`,
    { account },
  );
  const items = new Map<number, Omit<ItemLine, 'entry'>[]>();
  for (const { entry, ...line } of lines) {
    // Quantity and total are converted for display; the unit price goes on as it was read.
    const shown = { ...line, units: units(line.units), gross_total: rupees(line.gross_total) };
    const known = items.get(entry);
    if (known) known.push(shown);
    else items.set(entry, [shown]);
  }
  return items;
}
