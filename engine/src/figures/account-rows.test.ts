import { expect, test } from 'vitest';
import { Change } from '../change';
import { moneyRows } from '../journals/post';
import { openSample } from '../sample/open-sample';
import { saveVoucher } from '../sample/save-voucher';
import { accountRows, otherSide } from './account-rows';

test("a ledger runs from its opening, and the other side names each entry's accounts", () => {
  const { database, masters } = openSample();
  const change = new Change(database);
  const [rent = '', salaries = ''] = masters.expenses;
  const { cash } = masters;
  const save = (type: 'CR' | 'CP' | 'JV', date: string, rows: ReturnType<typeof moneyRows>) =>
    saveVoucher(change, masters, { type, date, narration: 'by hand', rows });
  change.update('accounts_master', cash, { opening_balance: 100_00, opening_balance_type: 'credit' });
  save('CP', '2025-05-03', moneyRows('payment', cash, { account: rent, amount: 30_00 }));
  save('CR', '2025-04-02', moneyRows('receipt', cash, { account: salaries, amount: 250_00 }));
  save('JV', '2025-05-03', [
    { account: rent, debit: 5_00, credit: 0 },
    { account: salaries, debit: 2_00, credit: 0 },
    { account: cash, debit: 0, credit: 7_00 },
  ]);

  const may = { start: '2025-05-01', end: '2025-05-31' };
  const [ledger] = accountRows(database, [cash], may);
  expect(ledger).toMatchObject({ opening: 150_00, debit: 0, credit: 37_00, closing: 113_00 });
  expect(ledger?.rows.map(row => [row.voucher_number, row.narration, row.balance])).toEqual([
    ['P-1', 'by hand', 120_00],
    ['J-1', 'by hand', 113_00],
  ]);
  expect(otherSide(database, cash, may).map(row => [row.voucher_number, row.account, row.debit])).toEqual([
    ['P-1', rent, 30_00],
    ['J-1', rent, 5_00],
    ['J-1', salaries, 2_00],
  ]);
});
