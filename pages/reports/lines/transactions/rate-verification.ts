/*
 * Asks the backend for bill lines whose price departs from the stock's own and lays them out as a
 * report grouped by item. The shared screen calls `read` with the search and query, gets the rows
 * back as lines through `stockTransactionLines`, and then uses `table` and `levels` for columns
 * and groups. Nothing here compares prices; the percentage arrives with each row.
 */
import { getRateVerification } from '@zarvo/native-contract/books/reports/lines/stock-transactions';
import { formatFixedAmount } from '~/kit/figures/formats';
import { figureColumn } from '~/kit/report/list-columns';
import { booksQuery } from '~/runtime/books/call-books';
import type { StockTransactionReportConfig } from './config';
import { stockTransactionLines } from './model';
import { rateVerificationChoices } from './search';
import {
  amountColumn,
  codeColumn,
  dateColumn,
  labelColumn,
  partyColumn,
  quantityColumn,
} from './transaction-columns';

/** A change in percent, such as +12.3% or −4.0%. */
export function formatPercentChange(percent: number): string {
  // The sign is put on by hand and the number made absolute, since `toFixed` would write a plain
  // hyphen: −4 becomes "−4.0%", and 0 gets no sign.
  const sign = percent > 0 ? '+' : percent < 0 ? '−' : '';
  return `${sign}${Math.abs(percent).toFixed(1)}%`;
}

export const rateVerificationConfig: StockTransactionReportConfig = {
  title: 'Stock Verification',
  help: "Bill lines whose price is more than 10% above or below the stock master's price: the purchase price for purchases, the sale price for sales. An item without a master price shows every bill line; set the price in the stock setup to check it.",
  choices: rateVerificationChoices,
  read:
    ({ type }, query) =>
    async asking => {
      // Whatever isn't SIN is asked as PIN, so the query holds one of the two types this report
      // offers.
      const invoice_type = type === 'SIN' ? 'SIN' : 'PIN';
      const asked = booksQuery(getRateVerification, { query: { ...query, invoice_type } });
      return stockTransactionLines((await asked.queryFn(asking)).data.rows);
    },
  printTitle: () => 'RATE VERIFICATION STATEMENT',
  category: true,
  saleBills: false,
  emptyText: 'No price of this period differs from that of the stock by more than 10%.',
  table: () => ({
    item: labelColumn('Product', 'Product Name', () => ''),
    date: dateColumn(),
    reference: codeColumn('Bill', 'Inv.No', '9rem'),
    party: partyColumn('Party', '13rem'),
    // The quantity has no total, since units of different items don't add up.
    quantity: quantityColumn('Qty', { summed: 'groups', phone: undefined }),
    price: amountColumn('Bill price', { width: '6.5rem', summed: false, paper: { title: 'B.Price' } }),
    stockPrice: figureColumn('Stock price', formatFixedAmount, {
      width: '6.5rem',
      summed: false,
      paper: { title: 'Stk.Price' },
    }),
    difference: figureColumn('Difference', formatPercentChange, {
      width: '6rem',
      summed: false,
      // A missing stock price was read as 0, and against 0 no percentage means anything, so the
      // cell stays blank.
      isBlank: line => !line.figures.stockPrice,
      phone: 'main',
      paper: { title: 'Diff.' },
    }),
  }),
  // Lines without an item id are grouped by their name instead of falling into one group.
  levels: () => [{ key: line => line.item || line.name, label: line => line.name }],
  opensItems: true,
};
