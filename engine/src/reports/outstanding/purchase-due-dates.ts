/*
 * Lists purchase bills in one of two views: those of one party account dated within a period, or
 * those that fall due in it. Bills of the books come from invoice_master. The due-date view puts
 * bills from before the books' year ahead of them, worked out from the opening balances. Both
 * sources end in the same row shape, with amounts in rupees and the credit days counted from the
 * bill's date.
 */
import type { PurchaseDueDateRow } from '@zarvo/native-contract/books/reports/outstanding/purchase-due-dates';
import { type BooksDatabase, rows } from '@zarvo/service/database';
import { daysBetween } from '@zarvo/values/calendar-date';
import { PARTY_TYPES } from '@zarvo/values/party-types';
import { compareCodeOrder } from '@zarvo/values/text-order';
import { openingBalances } from '../../figures/account-rows';
import { rupees } from '../../figures/amounts';
import { openBills } from '../../figures/open-bills';
import { type Period, yearBounds } from '../../figures/year-bounds';
import { namedAccounts } from './outstanding-accounts';

/** What was paid at once has a due date, too, but nobody waits for it. */
const CHOSEN = {
  detail: 'party_account = @account AND date BETWEEN @start AND @end',
  'due-date': "due_date BETWEEN @start AND @end AND payment_mode = 'credit'",
};

interface DueDateChoice {
  view: keyof typeof CHOSEN;
  /**
   * Bound to the query in the detail view alone; the due-date view covers all parties.
   */
  account: string;
}

/**
 * Purchase bills, paid or not: those received from a supplier, or those that fall due. Of earlier years these are what
 * was left unpaid.
 */
export function purchaseDueDates(
  database: BooksDatabase,
  period: Period,
  choice: DueDateChoice,
): PurchaseDueDateRow[] {
  // The two lists are joined, not merged: each is in date order by itself, and the earlier bills
  // stand first.
  const earlier = choice.view === 'due-date' ? earlierBills(database, period) : [];
  return [...earlier, ...billsOf(database, period, choice)];
}

function earlierBills(database: BooksDatabase, { start, end }: Period): PurchaseDueDateRow[] {
  // Serves twice: its keys are the accounts to ask openings for, its values the names shown on the
  // rows.
  const names = new Map(
    namedAccounts(database, PARTY_TYPES).map(({ account_id, account_name }) => [account_id, account_name]),
  );
  const year = yearBounds(database).start;
  // Asked for at the start of the year, not of the period, so a period later in the year still
  // breaks up the same opening balances.
  const openings = [...openingBalances(database, [...names.keys()], year)];
  const owing = openings.map(([account, opening]) => ({ account, opening }));
  // An account's open bills may hold other documents, so only PIN passes. Dates compare as text,
  // which is calendar order when written year first, and both ends of the period count.
  const found = [...openBills(database, owing, 'credit')].flatMap(([account, bills]) =>
    bills
      .filter(bill => bill.document_type === 'PIN' && bill.due_date >= start && bill.due_date <= end)
      .map(({ date, invoice_date, due_date, voucher_reference, book_reference, credit }) => ({
        // Only bills of these books can be opened.
        ...{ invoice_id: '', date, invoice_date, due_date, book_reference },
        invoice_number: voucher_reference,
        account_name: names.get(account) ?? '',
        credit_days: daysBetween(date, due_date),
        amount: rupees(credit),
      })),
  );
  // The bills come account by account, so they need a sort by date. It is stable: bills of one day
  // stay in account order.
  return found.sort((a, b) => compareCodeOrder(a.date, b.date));
}

function billsOf(
  database: BooksDatabase,
  period: Period,
  { view, account }: DueDateChoice,
): PurchaseDueDateRow[] {
  // Only the fixed conditions of CHOSEN become part of the SQL text; the dates and the account are
  // bound as parameters. The left join keeps bills whose party has no account.
  const bills = rows<Omit<PurchaseDueDateRow, 'credit_days'>>(
    database,
    `SELECT invoice_master.id AS invoice_id, date, invoice_date, due_date, invoice_number,
       series || series_number AS book_reference, coalesce(display_name, name) AS account_name, net_amount AS amount
     FROM invoice_master
     JOIN invoice_party_details ON invoice_party_details.id = party
     LEFT JOIN accounts_master ON accounts_master.id = party_account
     WHERE invoice_type = 'PIN' AND ${CHOSEN[view]}
     ORDER BY date, entry`,
    { ...period, ...(view === 'detail' && { account }) },
  );
  // A bill without a due date gets 0 credit days. One of 2025-05-01 due on 2025-05-31 gets 30.
  return bills.map(bill => ({
    ...bill,
    credit_days: bill.due_date ? daysBetween(bill.date, bill.due_date) : 0,
    amount: rupees(bill.amount),
  }));
}
