import type { UnvaluedStock } from '@zarvo/native-contract/books/reports/stock/unvalued-stock';
import { type BooksDatabase, tuples, values } from '@zarvo/service/database';
import { Refusal } from '@zarvo/service/refusal';
import { companyValue } from '../../company-value';
import { STATEMENT } from '../../figures/account-statement';
import { accountSums } from '../../figures/account-sums';
import { ACCOUNTS_IN_ORDER } from '../../figures/accounts-in-order';
import { isTooLarge, paise } from '../../figures/amounts';
import type { TaxMode } from '../../figures/line-cost';
import { unvaluedStock } from '../../figures/unvalued-stock';
import { stockWorth, valueStock } from '../../figures/value-stock';
import { yearBounds } from '../../figures/year-bounds';
import { OPENING_STOCK } from '../../stock-basis';

type Statement = 'trading' | 'profit_loss' | 'balance_sheet';

export interface ClosingChoice {
  as_on_date: string;
  /** The value of the closing stock in rupees, where the user typed it. */
  closing_stock?: number | undefined;
  tax_mode: TaxMode;
}

/** An account at the close of the day, in paise; above zero in debit. */
export interface ClosedAccount {
  id: string;
  name: string;
  type: string;
  group: string;
  balance: number;
}

/** The books as if their year ended with the day; a profit is above zero. */
export interface ClosedBooks {
  /** Every account with a balance, in the one statement that shows it. */
  accounts: Record<Statement, ClosedAccount[]>;
  closingStock: number;
  /**
   * What the accounts of the type "Closing Stock" that count in the result opened with, and what the year's entries have
   * booked there since.
   */
  stockAccounts: { opening: number; entered: number };
  /** Stock that the value leaves out; nothing where the value was typed. */
  unvalued: UnvaluedStock | undefined;
  grossResult: number;
  netResult: number;
}

type StoredAccount = [id: string, name: string, type: string, group: string, statement: Statement];

const ACCOUNTS = `
  SELECT accounts_master.id, display_name, account_types.name, account_group, ${STATEMENT}
  ${ACCOUNTS_IN_ORDER}`;

export function closeBooks(database: BooksDatabase, choice: ClosingChoice): ClosedBooks {
  const { start } = yearBounds(database);
  const sums = accountSums(database, { start, end: choice.as_on_date });
  const accounts: ClosedBooks['accounts'] = { trading: [], profit_loss: [], balance_sheet: [] };
  const paidTax = unclaimableTax(database);
  const taxes: ClosedAccount[] = [];
  const stockAccounts = { opening: 0, entered: 0 };
  for (const [id, name, type, group, statement] of tuples<StoredAccount>(database, ACCOUNTS)) {
    const { opening = 0, debit = 0, credit = 0 } = sums.get(id) ?? {};
    const balance = opening + debit - credit;
    if (balance) (paidTax.has(id) ? taxes : accounts[statement]).push({ id, name, type, group, balance });
    // What is called "Opening Stock" is one, whatever type somebody gave it.
    if (type === 'Closing Stock' && name !== OPENING_STOCK && statement !== 'balance_sheet') {
      stockAccounts.opening += opening;
      stockAccounts.entered += debit - credit;
    }
  }
  const { trading } = accounts;
  const purchases = trading.findLastIndex(({ type }) => type === 'Purchases');
  trading.splice(purchases < 0 ? trading.length : purchases + 1, 0, ...taxes);
  const { closingStock, unvalued } = countStock(database, choice);
  const grossResult = closingStock - total(accounts.trading);
  return {
    accounts,
    closingStock,
    stockAccounts,
    unvalued,
    grossResult,
    netResult: grossResult - total(accounts.profit_loss),
  };
}

/**
 * The accounts of tax on purchases in a shop without a GSTIN. Nobody gives that tax back, so it is a part of what the
 * goods cost.
 */
function unclaimableTax(database: BooksDatabase): ReadonlySet<string> {
  if (companyValue(database, 'gstin')) return new Set();
  return new Set(values<string>(database, "SELECT account FROM gst_accounts WHERE direction = 'input'"));
}

function countStock(
  database: BooksDatabase,
  { as_on_date, closing_stock, tax_mode }: ClosingChoice,
): Pick<ClosedBooks, 'closingStock' | 'unvalued'> {
  if (closing_stock === undefined) {
    const stock = valueStock(database, as_on_date, tax_mode);
    return { closingStock: stockWorth(stock), unvalued: unvaluedStock(stock) };
  }
  if (closing_stock < 0) throw new Refusal(400, 'The closing stock has to be 0 or more.');
  if (isTooLarge(closing_stock)) throw new Refusal(400, 'The closing stock is too large. Check the amount.');
  return { closingStock: paise(closing_stock), unvalued: undefined };
}

export function total(accounts: readonly ClosedAccount[]): number {
  return accounts.reduce((sum, account) => sum + account.balance, 0);
}
