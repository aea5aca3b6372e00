/*
 * Checks that debts keep their age and their due dates when they pass into the books of a new
 * year. openDebts fills the old books with two debts of a customer, a part payment and a
 * supplier's bill, and nextBooks makes the following year from them. The tests then change a
 * party's opening balance, or pay in either year, and read from the reports how the balance is
 * spread over last year's bills.
 */
import type { BillAgeingRow } from '@zarvo/native-contract/books/reports/outstanding/bill-ageing';
import type { CashDiscountRow } from '@zarvo/native-contract/books/reports/outstanding/cash-discount';
import { type BooksDatabase, value } from '@zarvo/service/database';
import { expect, test } from 'vitest';
import { answeringBooks } from '../../testing/answering-books';
import { followYear } from '../../testing/follow-year';
import { nextBooks } from '../../testing/next-books';
import { AREAS } from '../areas';
import { openSample } from '../sample/open-sample';
import { saveInvoice } from '../sample/save-invoice';
import { saveVoucher } from '../sample/save-voucher';
import { Change } from '../writing/change';

/** A customer who owes 250 since December and 100 since the end of March, and a supplier's bill that falls due in April. */
function openDebts() {
  const { database: old, masters } = openSample();
  const change = new Change(old);
  const [customer, supplier, item, expense = ''] = [
    masters.customers[0],
    masters.suppliers[0],
    masters.items[0],
    masters.expenses[0],
  ];
  const [batch] = item?.batches ?? [];
  if (!customer || !supplier || !item || !batch) throw new Error('The sample has parties and items.');
  const { account } = customer;
  // Openings from the sample would add to the amounts that the tests expect, so both parties start
  // at nothing.
  for (const party of [account, supplier.account]) {
    change.update('accounts_master', party, { opening_balance: 0, area: 'North' });
  }
  const customers = value<string>(old, "SELECT id FROM account_types WHERE name = 'Customer'");
  change.update('accounts_master', account, { account_type: customers ?? '' });
  const owe = (date: string, amount: number) => {
    const rows = [
      { account, debit: amount },
      { account: expense, credit: amount },
    ];
    saveVoucher(change, masters, { type: 'JV', date, rows });
  };
  // Takes the books as an argument, because the customer pays in both years. The 50 of January
  // come off the older debt, which leaves 250 of its 300.
  const pay = (books: BooksDatabase, date: string, credit: number) =>
    saveVoucher(new Change(books), masters, { type: 'CR', date, rows: [{ account, credit }] });
  owe('2025-12-01', 300);
  owe('2026-03-25', 100);
  pay(old, '2026-01-10', 50);
  const bill = saveInvoice(change, masters, {
    ...{ type: 'PIN', date: '2026-03-20', party: supplier, number: 'B/7', payment: 'credit' },
    lines: [{ item, units: 2, batch }],
  });
  change.update('invoice_master', bill, { due_date: '2026-04-19' });
  return { old, account, supplier: supplier.account, pay };
}

async function aged(books: BooksDatabase, account: string, day: string): Promise<number[]> {
  const { data } = await answeringBooks(books, AREAS).read(`special-reports/bill-ageing?as_on_date=${day}`);
  const row = data.find((row: BillAgeingRow) => row.account_id === account);
  return [row.range_1, row.range_2, row.range_3, row.range_4, row.range_5];
}

test('a debt is as old in the new year as its bill, and what no bill explains as the year', async () => {
  const { old, account, pay } = openDebts();
  const next = nextBooks(old);
  expect(await aged(old, account, '2026-03-31')).toEqual([100, 0, 0, 0, 250]);
  expect(await aged(next, account, '2026-04-02')).toEqual([100, 0, 0, 0, 250]);
  expect(await aged(nextBooks(next), account, '2027-04-02')).toEqual([0, 0, 0, 0, 350]);

  const change = new Change(next);
  // Bills explain 350 of these 380. The other 30 count from 1 April, so on 15 May they are 44 days
  // old and share the second range with the debt of 25 March, which is 51 days old: 100 + 30.
  change.update('accounts_master', account, { opening_balance: 380_00 });
  expect(await aged(next, account, '2026-05-15')).toEqual([0, 130, 0, 0, 250]);
  // Here 30 are lacking, and they are taken from the oldest debt: 250 - 30 = 220.
  change.update('accounts_master', account, { opening_balance: 320_00 });
  expect(await aged(next, account, '2026-04-02')).toEqual([100, 0, 0, 0, 220]);
  change.update('accounts_master', account, { opening_balance: 350_00 });

  // The customer pays late in the old year, and early in the new one.
  pay(old, '2026-03-31', 200);
  // The late 200 lower the opening from 350 to 150. They too come off the oldest debt, so 50 of it
  // remain beside the 100.
  followYear(next, old);
  expect(await aged(next, account, '2026-04-02')).toEqual([100, 0, 0, 0, 50]);
  pay(next, '2026-04-02', 50);
  expect(await aged(next, account, '2026-04-02')).toEqual([100, 0, 0, 0, 0]);
});

test("last year's bills earn the discount of a prompt payment, and fall due on their days", async () => {
  const { old, account, supplier, pay } = openDebts();
  const next = nextBooks(old);
  new Change(next).update('accounts_master', account, { opening_balance: 360_00 });
  pay(next, '2026-04-05', 360);
  const ask = async (report: string) =>
    (await answeringBooks(next, AREAS).read(`special-reports/extended?report=${report}`)).data.rows;
  const choice = `kind=customer&accounts=["${account}"]&buckets=30,60,90,120&discounts=5,0,0,0,1`;
  const discounts = async (start: string): Promise<unknown[][]> => {
    const lines = await ask(`cash-discount&start_date=${start}&end_date=2026-04-30&${choice}`);
    return lines.map((line: CashDiscountRow) => [line.date, line.invoice_amount, line.days, line.discount]);
  };
  // All is paid on 5 April. The 250 are 125 days old and earn 1 percent, 2.5; the 100 are 11 days
  // old and earn 5 percent, 5. The 10 that no bill explains count from 1 April and earn nothing,
  // though they are only 4 days old.
  expect(await discounts('2026-04-01')).toEqual([
    ['2025-12-01', 250, 125, 2.5],
    ['2026-03-25', 100, 11, 5],
    ['2026-04-01', 10, 4, 0],
  ]);
  // From a later start, the whole balance is one sum dated to that day, and it earns no discount.
  expect(await discounts('2026-04-03')).toEqual([['2026-04-03', 360, 2, 0]]);

  const due = 'purchase-due-dates&view=due-date&start_date=2026-04-19&end_date=2026-04-19';
  const { data } = await answeringBooks(old, AREAS).read(`special-reports/extended?report=${due}`);
  const [bill] = data.rows;
  // The line equals the old year's but for the id, which is blank in the new year.
  expect(await ask(due)).toEqual([{ ...bill, invoice_id: '' }]);
  // Once nothing is owed to the supplier, the bill doesn't fall due any more.
  new Change(next).update('accounts_master', supplier, { opening_balance: 0 });
  expect(await ask(due)).toEqual([]);
});
