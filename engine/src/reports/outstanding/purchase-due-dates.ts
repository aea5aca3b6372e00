import type { PurchaseDueDateRow } from '@zarvo/native-contract/books/reports/outstanding/purchase-due-dates';
import { type BooksDatabase, rows } from '@zarvo/service/database';
import { daysBetween } from '@zarvo/values/calendar-date';
import { rupees } from '../../figures/amounts';
import type { Period } from '../../figures/year-bounds';
import { fromLastYear } from '../../last-year';

const CHOSEN = {
  detail: 'party_account = @account AND date BETWEEN @start AND @end',
  'due-date': 'due_date BETWEEN @start AND @end',
};

interface DueDateChoice {
  view: keyof typeof CHOSEN;
  account: string;
}

/** Purchase bills, paid or not: those received from a supplier, or those that fall due, also of last year. */
export function purchaseDueDates(
  database: BooksDatabase,
  period: Period,
  choice: DueDateChoice,
): PurchaseDueDateRow[] {
  const last = fromLastYear(database, books => billsOf(books, period, choice));
  // Only bills of these books can be opened.
  return [...last.found.map(bill => ({ ...bill, invoice_id: '' })), ...billsOf(database, period, choice)];
}

function billsOf(
  database: BooksDatabase,
  period: Period,
  { view, account }: DueDateChoice,
): PurchaseDueDateRow[] {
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
  return bills.map(bill => ({
    ...bill,
    credit_days: bill.due_date ? daysBetween(bill.date, bill.due_date) : 0,
    amount: rupees(bill.amount),
  }));
}
