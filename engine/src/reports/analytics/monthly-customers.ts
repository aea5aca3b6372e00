import type { MonthlyRow } from '@zarvo/native-contract/books/reports/analytics/monthly';
import { type BooksDatabase, rows } from '@zarvo/service/database';
import { financialYearMonth, financialYearMonths, type Months, noMonths } from '@zarvo/values/months';
import { CUSTOMER_TYPES } from '@zarvo/values/party-types';
import { rupees } from '../../figures/amounts';
import { billLines } from '../../figures/bill-lines';
import type { Period } from '../../figures/year-bounds';
import { type SaleBillChoice, saleBills } from '../lines/json-lines';
import { namedAccounts } from '../outstanding/outstanding-accounts';

interface AccountMonth {
  /** The customer's account; null for a sale at the counter. */
  account: string | null;
  /** The month, such as 2025-04. */
  month: string;
  paise: number;
}

interface PartyChoice {
  group_by: 'area' | 'representative';
}

interface SalesChoice extends PartyChoice, SaleBillChoice {
  /** Whether each month's returns are taken off its sales. */
  include_returns: boolean;
  /** Names of item companies; empty for all companies. */
  companies: readonly string[];
}

const OF_COMPANIES = `AND item_company IN (
  SELECT id FROM item_companies WHERE trim(name) IN (SELECT value FROM json_each(@companies)))`;

/** What was billed to customers' accounts in each month, whether they paid at once or not. */
export function monthlyCustomerSales(
  database: BooksDatabase,
  period: Period,
  { include_returns, companies, group_by, ...filters }: SalesChoice,
): MonthlyRow[] {
  const billed = (type: 'SIN' | 'SR') =>
    billLines<AccountMonth>(
      database,
      { types: [type], period, ...saleBills(filters) },
      `party_account AS account, substr(date, 1, 7) AS month,
       sum(${type === 'SR' ? '-net_amount' : 'net_amount'}) AS paise`,
      // The rows are grouped by bill, since the lines come in that order: sorting a year of them by customer takes
      // twice as long.
      `AND line_type = 'ITEM' ${companies.length ? OF_COMPANIES : ''}
       GROUP BY date, entry`,
      companies.length ? { companies: JSON.stringify(companies) } : {},
    );
  const sales = [...billed('SIN'), ...(include_returns ? billed('SR') : [])];
  return customerRows(database, group_by, sales);
}

/**
 * What customers' accounts were credited with by cash, banks and journals. Notes and returns don't count, since they
 * bring no money.
 */
export function monthlyReceipts(
  database: BooksDatabase,
  period: Period,
  { group_by }: PartyChoice,
): MonthlyRow[] {
  const receipts = rows<AccountMonth>(
    database,
    `SELECT row.account, substr(row.date, 1, 7) AS month, sum(row.credit) AS paise
     FROM journal_master voucher CROSS JOIN ledger row ON row.entry = voucher.entry
     WHERE voucher.date BETWEEN @start AND @end AND voucher.invoice IS NULL AND voucher.adjustment_type = ''
       AND voucher.voucher_type IN ('CR', 'BR', 'JV') AND row.credit > 0
     GROUP BY row.account, month`,
    period,
  );
  return customerRows(database, group_by, receipts);
}

/** A row for each customer, by name. */
function customerRows(
  database: BooksDatabase,
  group_by: PartyChoice['group_by'],
  amounts: readonly AccountMonth[],
): MonthlyRow[] {
  const found = new Map<string | null, Months>();
  for (const { account, month, paise } of amounts) {
    const months = found.get(account) ?? noMonths();
    months[financialYearMonth(month)] += paise;
    found.set(account, months);
  }
  return namedAccounts(database, CUSTOMER_TYPES).flatMap(
    ({ account_id: id, account_name: name, ...account }) => {
      const months = found.get(id);
      return months ? { id, name, group_name: account[group_by], ...inRupees(months) } : [];
    },
  );
}

function inRupees(paise: Months): Months {
  const amounts = noMonths();
  for (const month of financialYearMonths) amounts[month] = rupees(paise[month]);
  return amounts;
}
