/*
 * Splits the movement of customers into sales, cash and bank receipts and sales returns, by
 * account or by month. Both reports rest on tradeBy, which sums the ledger in paise under the key
 * it is given. The report by account joins these sums to the balances from movedAccounts and shows
 * what they do not explain as other debits and credits; the report by month shows the four sums
 * alone.
 */
import type { PartyGrouping } from '@zarvo/native-contract/books/reports/outstanding/outstanding-account';
import type {
  OutstandingDetailRow,
  OutstandingMonthRow,
} from '@zarvo/native-contract/books/reports/outstanding/outstanding-detail';
import { type BooksDatabase, rows } from '@zarvo/service/database';
import { CUSTOMER_TYPES } from '@zarvo/values/party-types';
import { DOCUMENT_TYPE } from '../../figures/account-rows';
import { accountSums } from '../../figures/account-sums';
import { rupees } from '../../figures/amounts';
import type { Period } from '../../figures/year-bounds';
import { movedAccounts, namedAccounts, outstandingAccount } from './outstanding-accounts';

/** In paise. */
interface Trade {
  sales: number;
  cash: number;
  bank: number;
  sales_returns: number;
}

export function outstandingDetail(
  database: BooksDatabase,
  period: Period,
  choice: { group_by: PartyGrouping; include_zero: boolean },
): OutstandingDetailRow[] {
  const customers = namedAccounts(database, CUSTOMER_TYPES);
  const accounts = movedAccounts(customers, accountSums(database, period), choice);
  const ids = accounts.map(({ account }) => account.account_id);
  const trades = new Map(tradeBy(database, period, 'account', ids).map(trade => [trade.of, trade]));
  return accounts.map(({ account, debit, credit, ...balances }) => {
    // The query groups the rows it finds, so an account without movement in the period has no
    // entry here.
    const { sales, cash, bank, sales_returns } = trades.get(account.account_id) ?? NO_TRADE;
    // The other debits and credits are remainders, so the columns add up to the whole movement: a
    // cash payment of 5 to the customer ends in other_debits, a journal credit of 6 in
    // other_credits.
    return {
      ...outstandingAccount(account, account[choice.group_by], balances),
      city: account.area,
      representative: account.representative,
      ...inRupees({ sales, cash, bank, sales_returns }),
      other_debits: rupees(debit - sales),
      other_credits: rupees(credit - cash - bank - sales_returns),
    };
  });
}

export function outstandingMonths(
  database: BooksDatabase,
  period: Period,
  { group_by, groups }: { group_by: PartyGrouping; groups: readonly string[] },
): OutstandingMonthRow[] {
  // Compared in capitals, so the case of a chosen group does not matter; an empty choice means all
  // customers.
  const chosen = new Set(groups.map(group => group.toUpperCase()));
  const ids = namedAccounts(database, CUSTOMER_TYPES)
    .filter(account => !chosen.size || chosen.has(account[group_by].toUpperCase()))
    .map(account => account.account_id);
  return tradeBy(database, period, 'month', ids).map(({ of: month, ...trade }) => ({
    month,
    ...inRupees(trade),
  }));
}

const NO_TRADE: Trade = { sales: 0, cash: 0, bank: 0, sales_returns: 0 };

function inRupees({ sales, cash, bank, sales_returns }: Trade): Trade {
  return {
    sales: rupees(sales),
    cash: rupees(cash),
    bank: rupees(bank),
    sales_returns: rupees(sales_returns),
  };
}

/**
 * These expressions become part of the SQL text, since a bound parameter would be a value and not
 * a column. The month of 2025-05-10 is 2025-05.
 */
const OF = { account: 'account', month: 'substr(date, 1, 7)' };

/** A cash sale never reaches the customer's account, so every sale on it is one on credit. */
function tradeBy(
  database: BooksDatabase,
  period: Period,
  by: keyof typeof OF,
  accounts: readonly string[],
): (Trade & { of: string })[] {
  // The ids travel as one JSON array, so the statement stays the same for any number of them.
  // CROSS JOIN makes SQLite read the ledger first, and INDEXED BY makes the query fail if
  // ledger_by_account cannot be used.
  return rows(
    database,
    `SELECT ${OF[by]} AS of,
       sum(iif(type = 'SIN', debit, 0)) AS sales, sum(iif(type = 'CR', credit, 0)) AS cash,
       sum(iif(type = 'BR', credit, 0)) AS bank, sum(iif(type = 'SR', credit, 0)) AS sales_returns
     FROM
       (SELECT row.account, row.date, row.debit, row.credit, ${DOCUMENT_TYPE} AS type
        FROM ledger row INDEXED BY ledger_by_account CROSS JOIN journal_master voucher ON voucher.entry = row.entry
        WHERE row.account IN (SELECT value FROM json_each(@accounts)) AND row.date BETWEEN @start AND @end)
     GROUP BY 1 ORDER BY 1`,
    { ...period, accounts: JSON.stringify(accounts) },
  );
}
