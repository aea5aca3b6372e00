/*
 * Turns the closed books into the trading account, the profit and loss and the balance sheet, and
 * adds notes on the stock behind the profit. Each report calls closeBooks once and shapes its
 * result; amounts stay in paise with debit above zero until the entry helpers convert them to
 * rupees and put them on their side. Results run the other way, a profit being above zero, so
 * their sign is turned where they go to the credit side.
 */
import type {
  FinalAccounts,
  FinalAccountsEntry,
  FinalAccountsEntryKind,
  ProfitAndLoss,
  ProfitAndLossEntry,
  StockNotes,
  UnbookedOpeningStock,
} from '@zarvo/native-contract/books/reports/financial/final-accounts';
import type { BooksDatabase } from '@zarvo/service/database';
import { addDays } from '@zarvo/values/calendar-date';
import { PARTY_TYPES, SUNDRY_TYPES } from '@zarvo/values/party-types';
import { rupees } from '../../figures/amounts';
import type { TaxMode } from '../../figures/line-cost';
import { stockWorth, valueStock } from '../../figures/value-stock';
import { yearBounds } from '../../figures/year-bounds';
import { followsAnotherYear, openingStockAccounts, stockBasis } from '../../stock-basis';
import { type ClosedAccount, type ClosedBooks, type ClosingChoice, closeBooks, total } from './closed-books';

export function tradingAccount(database: BooksDatabase, choice: ClosingChoice): FinalAccounts {
  const books = closeBooks(database, choice);
  const { accounts, closingStock, grossResult } = books;
  // The stock goes to the credit side and a gross profit to the debit side, which makes both sides
  // equal. With purchases of 800, sales of 1000 and a stock of 300, the profit is 500 and each
  // side comes to 1300. A result of zero is still shown, as a gross profit of 0.
  return {
    entries: [
      ...accounts.trading.map(accountEntry),
      ...amountEntry('closing_stock', 'Closing Stock', -closingStock),
      grossResult < 0
        ? totalEntry('gross_loss', 'Gross Loss', grossResult)
        : totalEntry('gross_profit', 'Gross Profit', grossResult),
    ],
    closing_stock: rupees(closingStock),
    ...stockNotes(database, books, choice),
  };
}

export function profitAndLoss(database: BooksDatabase, choice: ClosingChoice): ProfitAndLoss {
  const books = closeBooks(database, choice);
  const { accounts, closingStock, grossResult, netResult } = books;
  const [expenses, incomes] = bySide(accounts.profit_loss);
  return {
    indirect_expenses: expenses.map(profitAndLossEntry),
    indirect_incomes: incomes.map(profitAndLossEntry),
    gross_profit: rupees(Math.max(0, grossResult)),
    gross_loss: rupees(Math.max(0, -grossResult)),
    net_profit: rupees(Math.max(0, netResult)),
    net_loss: rupees(Math.max(0, -netResult)),
    closing_stock: rupees(closingStock),
    ...stockNotes(database, books, choice),
  };
}

export function balanceSheet(database: BooksDatabase, choice: ClosingChoice): FinalAccounts {
  const books = closeBooks(database, choice);
  return {
    entries: balanceSheetEntries(books),
    closing_stock: rupees(books.closingStock),
    ...stockNotes(database, books, choice),
  };
}

/** What a reader has to know of the stock behind a profit. */
export function stockNotes(
  database: BooksDatabase,
  books: ClosedBooks,
  { as_on_date, closing_stock, tax_mode }: ClosingChoice,
): StockNotes {
  const basis = stockBasis(database);
  // A typed closing stock was valued on no basis, so there is no other one to compare it with.
  const isOther = closing_stock === undefined && tax_mode !== basis;
  const { entered } = books.stockAccounts;
  // The profit of another basis is the difference between the two stock values, since nothing else
  // in the result depends on the basis: 1180 with tax against 1000 without gives 180. Booked
  // closing stock is told only beside a stock that counts, as only then does the profit have it
  // twice.
  return {
    unvalued_stock: books.unvalued,
    other_basis: isOther
      ? { basis, profit: rupees(books.closingStock - stockWorth(valueStock(database, as_on_date, basis))) }
      : undefined,
    booked_closing_stock: books.closingStock && entered < 0 ? rupees(-entered) : undefined,
    unbooked_opening_stock: unbookedOpeningStock(database, books, basis),
  };
}

/**
 * Finds opening stock that was entered by item, but not as the balance of its account: a shop has to enter both on its
 * first day.
 */
export function unbookedOpeningStock(
  database: BooksDatabase,
  { accounts, stockAccounts }: ClosedBooks,
  basis: TaxMode,
): UnbookedOpeningStock | undefined {
  const own = openingStockAccounts(database);
  const ids = new Set(own.map(({ id }) => id));
  // Searches all three statements, because an account can be moved to another one. An account
  // without a balance is in none of them and counts as 0.
  const balances = Object.values(accounts).flatMap(all => all.filter(({ id }) => ids.has(id)));
  const booked = total(balances) + stockAccounts.opening;
  // The opening stock is the stock at the close of the day before the year starts, on the basis of
  // the books and not on the one the report was asked for.
  const worth = stockWorth(valueStock(database, addDays(yearBounds(database).start, -1), basis));
  if (booked === worth) return undefined;
  const [first] = own;
  // The first account takes the whole gap. If it opened with 500, another holds 300 and the stock
  // is worth 2000, it is told 500 + 2000 - 800 = 1700, which makes 2000 with the other.
  return {
    account_id: first?.id ?? '',
    booked: rupees(booked),
    value: rupees(worth),
    opening_balance: followsAnotherYear(database) ? null : rupees((first?.opening ?? 0) + worth - booked),
  };
}

/** The accounts of a balance sheet. The parties of each class come together to what they owe and what they are owed. */
export function balanceSheetEntries(books: ClosedBooks): FinalAccountsEntry[] {
  const parties: Record<'trade' | 'other', ClosedAccount[]> = { trade: [], other: [] };
  const entries: FinalAccountsEntry[] = [];
  for (const account of books.accounts.balance_sheet) {
    // The order of the tests matters for a type found in both lists, which counts as trade.
    if (SUNDRY_TYPES.includes(account.type)) parties.trade.push(account);
    else if (PARTY_TYPES.includes(account.type)) parties.other.push(account);
    else entries.push(accountEntry(account));
  }
  // Debtors and creditors stay apart: set off against each other, they would hide what is owed on
  // both sides.
  const [tradeDebtors, tradeCreditors] = sideTotals(parties.trade);
  const [otherDebtors, otherCreditors] = sideTotals(parties.other);
  return [
    ...entries,
    ...amountEntry('trade_debtors', 'Sundry Debitors [Trade]', tradeDebtors),
    ...amountEntry('trade_creditors', 'Sundry Creditors [Trade]', tradeCreditors),
    ...amountEntry('other_debtors', 'Sundry Debitors [Others]', otherDebtors),
    ...amountEntry('other_creditors', 'Sundry Creditors [Others]', otherCreditors),
    ...resultEntries(books),
  ];
}

/** What a balance sheet has beside the accounts. */
export function resultEntries({ closingStock, netResult }: ClosedBooks): FinalAccountsEntry[] {
  // These two make the sheet balance if the ledger does. The result is the stock less the balances
  // of the other two statements, so stock less result leaves just those balances, which offset the
  // accounts on the sheet.
  return [
    ...amountEntry('closing_stock', 'Closing Stock', closingStock),
    ...amountEntry('net_result', netResult < 0 ? 'Net Loss' : 'Net Profit', -netResult),
  ];
}

/** The sum of the debit balances and that of the credit balances, which is below zero. */
export function sideTotals(accounts: readonly ClosedAccount[]): [debit: number, credit: number] {
  let debit = 0;
  let credit = 0;
  for (const { balance } of accounts) {
    // Balances of 300, -120 and 50 give [350, -120]; the sign is kept so that the credit sum lands
    // on its side later.
    if (balance > 0) debit += balance;
    else credit += balance;
  }
  return [debit, credit];
}

/** Puts an amount on its side: above zero it stands in debit. */
function onItsSide(balance: number): Pick<FinalAccountsEntry, 'debit' | 'credit'> {
  return { debit: rupees(Math.max(0, balance)), credit: rupees(Math.max(0, -balance)) };
}

export function accountEntry({ id, name, type, balance }: ClosedAccount): FinalAccountsEntry {
  return { kind: 'account', account_id: id, account_name: name, category: type, ...onItsSide(balance) };
}

function totalEntry(kind: FinalAccountsEntryKind, name: string, balance: number): FinalAccountsEntry {
  return { kind, account_id: '', account_name: name, category: '', ...onItsSide(balance) };
}

/**
 * Gives a list, so that a caller can spread it and an amount of zero adds no row.
 */
function amountEntry(kind: FinalAccountsEntryKind, name: string, balance: number): FinalAccountsEntry[] {
  return balance ? [totalEntry(kind, name, balance)] : [];
}

function bySide(accounts: readonly ClosedAccount[]): [debit: ClosedAccount[], credit: ClosedAccount[]] {
  return [accounts.filter(({ balance }) => balance > 0), accounts.filter(({ balance }) => balance < 0)];
}

function profitAndLossEntry({ id, name, balance }: ClosedAccount): ProfitAndLossEntry {
  // The sign can go, because the list of expenses or incomes already tells the side.
  return { account_id: id, account_name: name, particulars: name, amount: rupees(Math.abs(balance)) };
}
