import { expect, test } from 'vitest';
import { sampleShop } from '../../../testing/sample-shop';
import { Change } from '../../change';
import { moneyRows } from '../../journals/post';
import { saveVoucher } from '../../sample/save-voucher';

const MAY = 'start_date=2025-05-01&end_date=2025-05-31';

test('a ledger of May opens with April, and tells of each posting what stands behind it', async () => {
  const { database, masters, books, page } = sampleShop();
  const change = new Change(database);
  const { type, draft, lines } = await page.plainBill('SIN', '2025-05-10', 1);
  const account = draft.party.account_id;
  change.update('accounts_master', account, { opening_balance: 20_00, opening_balance_type: 'debit' });
  const receive = (date: string, amount: number) =>
    saveVoucher(change, masters, {
      type: 'CR',
      date,
      narration: 'by hand',
      rows: moneyRows('receipt', masters.cash, { account, amount }),
    });
  receive('2025-04-03', 50_00);
  const { data: bill } = await books.write(
    'POST',
    'outward-invoice',
    page.outwardBody({ type, draft, lines, shipTo: false }),
  );
  receive('2025-05-10', 7_00);
  receive('2025-06-01', 1_00);

  const { data } = await books.read(`reports/ledger?account=${account}&${MAY}`);
  const [opening, sale, receipt, closing] = data;
  expect(data).toHaveLength(4);
  expect(opening).toMatchObject({ voucher_type: 'OB', running_total: -30, running_balance_is_credit: true });
  expect(sale).toMatchObject({ voucher_type: 'SIN', is_credit: false, cash_book_id: '' });
  expect(sale.invoice_id).toBe(bill.invoiceID);
  expect(receipt).toMatchObject({
    voucher_type: 'CR',
    amount: 7,
    is_credit: true,
    particulars: 'Cash',
    narration: 'by hand',
    invoice_id: '',
  });
  const voucher = await books.read(`accounting-vouchers/entry/${receipt.cash_book_id}`);
  expect(voucher.data).not.toBe('');
  expect(closing.running_total).toBeCloseTo(sale.amount - 37, 9);

  await expect(books.read(`reports/ledger?account=gone&${MAY}`)).rejects.toThrow('no longer there');
});

test('a sales account tells each day in cash and on credit, and journals one by one', async () => {
  const { database, masters, books, page } = sampleShop();
  const change = new Change(database);
  for (const date of ['2025-05-10', '2025-05-10']) {
    const { type, draft, lines } = await page.plainBill('SIN', date, 1);
    await books.write('POST', 'outward-invoice', page.outwardBody({ type, draft, lines, shipTo: false }));
  }
  const sales = masters.book('SIN', [...masters.itemsByCategory.keys()][0] ?? '').account;
  const journal = (debit: number) =>
    saveVoucher(change, masters, {
      type: 'JV',
      date: '2025-05-10',
      narration: `corrected ${debit}`,
      rows: [
        { account: sales, debit, credit: 0 },
        { account: masters.cash, debit: 0, credit: debit },
      ],
    });
  journal(1_00);
  journal(2_00);

  const { data } = await books.read(`financial-reports/sales-ledger?account=${sales}&${MAY}`);
  expect(data.entries.map((entry: { particulars: string }) => entry.particulars)).toEqual([
    'Credit sales',
    'corrected 100',
    'corrected 200',
  ]);
  const cash = await books.read(`financial-reports/sales-ledger?account=${masters.cash}&${MAY}`);
  expect(cash.data.entries).toHaveLength(1);
  expect(cash.data).toMatchObject({ total_credit: 3, closing_balance: 3, closing_balance_is_credit: true });
});
