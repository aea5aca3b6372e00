/*
 * Checks interest against amounts worked out by hand, mostly through reports read from a sample
 * shop in which invoices and vouchers have been saved; the last test calls `chargeStatement`
 * directly. The bill-wise tests use `billWiseShop`, whose helpers write and read the same
 * database, so each step of a test builds on what was saved before it.
 */
import { run } from '@zarvo/service/database';
import { expect, test } from 'vitest';
import { sampleShop } from '../../../testing/sample-shop';
import { OPEN_BILLS } from '../../figures/open-bills';
import { saveInvoice } from '../../sample/save-invoice';
import { saveVoucher } from '../../sample/save-voucher';
import { Change } from '../../writing/change';
import { broughtForward, chargeStatement } from './charged-statement';

const MAY = 'start_date=2025-05-01&end_date=2025-05-31';

test('an account’s balance of May is charged from its opening on, and grows by its interest', async () => {
  const { database, masters, books } = sampleShop();
  const [party] = masters.customers;
  const account = party?.account ?? '';
  // The opening is stored in paise, 1,000.00, while the vouchers take rupees. The receipt in April
  // falls before the period and lowers what May opens with to 900.00.
  run(
    database,
    "UPDATE accounts_master SET opening_balance = 100000, opening_balance_type = 'debit' WHERE id = ?",
    account,
  );
  const receive = (date: string, amount: number) =>
    saveVoucher(new Change(database), masters, {
      type: 'CR',
      date,
      narration: '',
      rows: [{ account, credit: amount }],
    });
  receive('2025-04-10', 100);
  receive('2025-05-11', 1500);

  const rates = 'debit_rate=12&debit_basis=360&credit_rate=12&credit_basis=360';
  const { data } = await books.read(
    `financial-reports/interest-report?${MAY}&method=single&account=${account}&${rates}`,
  );
  // 900.00 for 10 days, then −600.00 for 20 days.
  expect(data).toMatchObject({
    interest: 1,
    interest_is_credit: true,
    interest_debit: 3,
    interest_credit: 4,
  });
  const [{ ledger, rows, total, total_is_credit }] = data.accounts;
  expect(ledger).toMatchObject({ debit: 0, credit: 1500, closing: 600, closing_is_credit: true });
  expect(rows).toMatchObject([
    { opening: true, date: '2025-05-01', debit: 900, days: 10, interest: 3, journal_entry_id: '' },
    { opening: false, credit: 1500, balance: 600, balance_is_credit: true, days: 20, interest: 4 },
  ]);
  // 900 × 12 % × 10 / 360 is 3 in debit and 600 × 12 % × 20 / 360 is 4 in credit; the difference
  // of 1 adds to the 600 in credit.
  expect([total, total_is_credit]).toEqual([601, true]);

  // This report gives signed amounts, so the same credit balance is −600 here.
  const outstanding = await books.read(
    `special-reports/extended?report=outstanding-interest&${MAY}&rate=12&days_basis=360`,
  );
  expect(
    outstanding.data.rows.find((row: { account_id: string }) => row.account_id === account),
  ).toMatchObject({
    opening: 900,
    credits: 1500,
    closing: -600,
    interest: -1,
    total: -601,
  });
  await expect(
    books.read(`financial-reports/interest-report?${MAY}&method=single&account=gone&${rates}`),
  ).rejects.toThrow('meanwhile');
});

/** A customer and what he owes by Bill Wise, with 24 % for 360 days on both sides and 30 credit days. */
function billWiseShop() {
  const { database, masters, books } = sampleShop();
  const [party] = masters.customers;
  if (!party) throw new Error('The sample has customers.');
  const { account } = party;
  const change = new Change(database);
  // With the opening at zero, interest comes from what a test itself saves.
  change.update('accounts_master', account, { opening_balance: 0 });
  return {
    account,
    change,
    bill: (type: 'OSL' | 'OPN', date: string, amount: number) => {
      const amounts = [{ name: 'Seeds', amount, tax_rate: 0 }];
      saveInvoice(change, masters, { type, date, party, amounts });
    },
    pay: (date: string, debit: number) =>
      saveVoucher(change, masters, { type: 'BP', date, rows: [{ account, debit }] }),
    charged: async (start: string, end: string) => {
      const terms =
        'method=bill-wise&credit_days=30&debit_rate=24&debit_basis=360&credit_rate=24&credit_basis=360';
      const { data } = await books.read(
        `financial-reports/interest-report?start_date=${start}&end_date=${end}&${terms}&account=${account}`,
      );
      const [{ rows }] = data.accounts;
      // `opening` holds the days charged on the first row, which is a balance brought forward only
      // where there is one.
      return { interest: data.interest, opening: rows[0].days };
    },
  };
}

test('credit days count from the bill, however often its balance is brought forward', async () => {
  const { account, change, bill, charged } = billWiseShop();
  change.update('accounts_master', account, { opening_balance: 50_000_00, opening_balance_type: 'debit' });
  // Last year's bill has no posting in these books. The record carries it over, so that its credit
  // days can count from 22 March.
  const lastYears = { date: '2025-03-22', debit: 50_000_00, credit: 0, document_type: 'SIN' };
  change.insert('carried_records', {
    kind: OPEN_BILLS,
    record: account,
    closed: JSON.stringify([lastYears]),
    account,
  });
  bill('OSL', '2025-06-20', 1_00_000);

  // Ten of the thirty days had passed on 1 April; of the new bill ten have on 30 June.
  expect(await charged('2025-04-01', '2025-06-30')).toEqual({ interest: 2333.33, opening: 70 });
  const whole = await charged('2025-04-01', '2026-03-31');
  // Each quarter starts on the day the one before it ended, since interest counts the days between
  // two dates: 90, 92, 92 and 90 make the 364 of the whole year. Starting a day later would lose
  // one at each seam.
  const days = ['2025-04-01', '2025-06-30', '2025-09-30', '2025-12-31', '2026-03-31'];
  let sum = 0;
  for (const [place, end] of days.slice(1).entries()) sum += (await charged(days[place] ?? '', end)).interest;
  // Each quarter is rounded to paise, so their sum may differ slightly from the whole.
  expect(sum).toBeCloseTo(whole.interest, 1);
});

test('what the shop buys from a customer and pays at once changes nothing of his interest', async () => {
  const { bill, pay, charged } = billWiseShop();
  bill('OSL', '2025-04-10', 30_000);
  const alone = await charged('2025-04-01', '2025-10-31');
  // 204 days since the bill, less 30.
  expect(alone.interest).toBe(3480);
  bill('OPN', '2025-08-05', 50_000);
  pay('2025-08-05', 50_000);
  expect(await charged('2025-04-01', '2025-10-31')).toEqual(alone);
  // The bill's 30 days ran out in May, so it bears all 30 days here, at 20.00 a day.
  expect(await charged('2025-10-01', '2025-10-31')).toEqual({ interest: 600, opening: 30 });
  // A loan has no credit days, whether it is brought forward or not.
  pay('2025-10-01', 1_000);
  // The loan adds 1,000 × 24 % × 30 / 360, which is 20. From 11 October there are 20 days: 400 for
  // the bill and 13.33 for the loan.
  expect((await charged('2025-10-01', '2025-10-31')).interest).toBe(620);
  expect((await charged('2025-10-11', '2025-10-31')).interest).toBe(413.33);
});

test('a balance that other books bring within the period has the credit days that its bills have left', () => {
  const rate = { rate: 24, basis: 360 };
  const terms = { method: 'bill-wise', side: 'both', debit: rate, credit: rate, creditDays: 30 } as const;
  const debts = [
    { since: '2025-03-22', paise: 50_000_00, isBill: true },
    { since: '2025-03-23', paise: 10_000_00, isBill: false },
  ];
  // This row stands among the postings and not as the statement's opening, so its own `debts` must
  // be read; the empty list passed below belongs to the opening of 0.
  const brought = { ...broughtForward(60_000_00, '2025-04-01'), debts };
  const period = { start: '2024-04-01', end: '2025-06-30' };
  const { debit } = chargeStatement({ opening: 0, rows: [brought], debts: [] }, period, terms);
  // 90 days for the loan, and 20 less for the bill.
  expect(debit).toBe(600_00 + 2_333_33);
});
