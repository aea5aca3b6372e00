/*
 * Checks ledger reports through their routes: a test fills a sample shop with bills and vouchers,
 * then reads a report by its query string and compares what comes back. Vouchers and answers are
 * in rupees, while rows changed directly in the database are in paise. Postings of one day are
 * expected in the order in which they were saved, so moving a save can change what a test finds.
 */
import { rows } from '@zarvo/service/database';
import { expect, test } from 'vitest';
import { goodsReceipt } from '../../../testing/goods-receipt';
import { sampleShop } from '../../../testing/sample-shop';
import { saveVoucher } from '../../sample/save-voucher';
import { Change } from '../../writing/change';

/**
 * April falls into the opening balance of this period, and June stays out of it.
 */
const MAY = 'start_date=2025-05-01&end_date=2025-05-31';

test('a ledger of May opens with April, and tells of each posting what stands behind it', async () => {
  const { database, masters, books, page } = sampleShop();
  const change = new Change(database);
  const bill = await page.plainBill('SIN', '2025-05-10', 1);
  const account = bill.draft.party.account_id;
  // In paise: 20 rupees in debit before the year's first posting.
  change.update('accounts_master', account, { opening_balance: 20_00, opening_balance_type: 'debit' });
  const receive = (date: string, amount: number) =>
    saveVoucher(change, masters, {
      type: 'CR',
      date,
      narration: 'by hand',
      rows: [{ account, credit: amount }],
    });
  // Together with the opening balance this gives 20 - 50 = -30, with which May has to begin.
  receive('2025-04-03', 50);
  const invoice = await page.save(bill);
  // On the day of the bill but saved after it, so it has to come second.
  receive('2025-05-10', 7);
  // After the period: it may neither add a line nor change the closing balance.
  receive('2025-06-01', 1);

  const { data } = await books.read(`reports/ledger?account=${account}&${MAY}`);
  // The opening and closing balances are lines of the data themselves, around the two postings of
  // May.
  const [opening, sale, receipt, closing] = data;
  expect(data).toHaveLength(4);
  expect(opening).toMatchObject({ voucher_type: 'OB', running_total: -30, running_balance_is_credit: true });
  expect(sale).toMatchObject({ voucher_type: 'SIN', is_credit: false, cash_book_id: '' });
  expect(sale.invoice_id).toBe(invoice);
  expect(receipt).toMatchObject({
    voucher_type: 'CR',
    amount: 7,
    is_credit: true,
    particulars: 'Cash',
    narration: 'by hand',
    invoice_id: '',
  });
  // The id that the ledger gives for a voucher has to open that voucher.
  const voucher = await books.read(`accounting-vouchers/entry/${receipt.cash_book_id}`);
  expect(voucher.data).not.toBe('');
  // -30 from April, plus the sale, less the 7 received: the sale less 37.
  expect(closing.running_total).toBeCloseTo(sale.amount - 37, 9);

  // The word is from the refusal that `namedLedger` throws for an account without a row.
  await expect(books.read(`reports/ledger?account=gone&${MAY}`)).rejects.toThrow('meanwhile');
});

test('a sales account tells each day in cash and on credit, and journals one by one', async () => {
  const { database, masters, books, page } = sampleShop();
  const change = new Change(database);
  // Two bills of one day, to show that they come out as a single line.
  await page.save(await page.plainBill('SIN', '2025-05-10', 1));
  await page.save(await page.plainBill('SIN', '2025-05-10', 1));
  // The account to which sales of the shop's first category are posted.
  const sales = masters.book('SIN', [...masters.itemsByCategory.keys()][0] ?? '').account;
  // Each journal takes from sales and credits cash, so the same two vouchers serve both halves of
  // the test.
  const journal = (debit: number) =>
    saveVoucher(change, masters, {
      type: 'JV',
      date: '2025-05-10',
      narration: `corrected ${debit}`,
      rows: [
        { account: sales, debit },
        { account: masters.cash, credit: debit },
      ],
    });
  journal(1);
  journal(2);

  const { data } = await books.read(`financial-reports/sales-ledger?account=${sales}&${MAY}`);
  // Three lines for four documents: the two bills are summed up, the journals keep their own
  // narration.
  expect(data.entries.map((entry: { particulars: string }) => entry.particulars)).toEqual([
    'Credit sales',
    'corrected 1',
    'corrected 2',
  ]);
  // Cash is no sales account, so its postings are summed by day whatever they are: credits of 1
  // and 2 make one line of 3.
  const cash = await books.read(`financial-reports/sales-ledger?account=${masters.cash}&${MAY}`);
  expect(cash.data.entries).toMatchObject([{ particulars: 'Day total' }]);
  expect(cash.data).toMatchObject({ total_credit: 3, closing_balance: 3, closing_balance_is_credit: true });
});

test('what is under way on a day joins the balance of that day, each on its side', async () => {
  const shop = sampleShop();
  const { database, masters, books, page } = shop;
  const change = new Change(database);
  const bill = await page.plainBill('SIN', '2025-05-10', 2);
  const account = bill.draft.party.account_id;
  // Every line is there twice, so that the analysis has two lines of one bill to number.
  const invoice = await page.save({ ...bill, lines: bill.lines.flatMap(line => [line, line]) });
  const [line] = rows<{ id: string; net: number; quantity: number }>(
    database,
    "SELECT id, net_amount AS net, quantity FROM invoice_items WHERE invoice = ? AND line_type = 'ITEM'",
    invoice,
  );
  // Only the first line gets an agreed price, of one rupee; the second can't differ from any.
  change.update('invoice_items', line?.id ?? '', { agreed_unit_price: 1 });
  // Issued in May and cleared on 2 June, so it is pending at the end of May and no longer at the
  // end of June.
  change.insert('issued_cheques', {
    bank_account: masters.bank,
    payee_account: account,
    cheque_number: '000123',
    issued_date: '2025-05-12',
    cheque_date: '2025-05-12',
    cleared_date: '2025-06-02',
    cancelled_date: '',
    amount: 500_00,
    narration: '',
  });
  // A receipt of 10 at a quoted price of 10 puts 100 on the credit side while it isn't billed.
  await books.write('POST', 'inventory-movements', {
    ...goodsReceipt(shop, '2025-05-20'),
    party_account: account,
    quoted_unit_price: 10,
  });

  const summary = async (end: string) => {
    const period = `start_date=2025-04-01&end_date=${end}`;
    const { data } = await books.read(`special-reports/account-summary?account=${account}&${period}`);
    return data;
  };
  const { ledger, position } = await summary('2025-05-31');
  expect(ledger.map((entry: { line: number; amount: number }) => entry.line)).toEqual([1, 2]);
  const billed = ledger[0].amount;
  // Net is in paise and quantity in thousandths: 2000 thousandths at one rupee are worth 200
  // paise, which is the quantity over 10. The last division makes rupees of it.
  const difference = ((line?.net ?? 0) - (line?.quantity ?? 0) / 10) / 100;
  const side = (id: string, debit: number, credit: number) => expect.objectContaining({ id, debit, credit });
  // The order of the sections counts here, too. A sale billed above the agreed price is owed to
  // the party, so the difference stands in credit.
  expect(position.rows).toEqual([
    side('opening', expect.any(Number), 0),
    side('ledger', billed, 0),
    side('goods_received', 0, 100),
    side('pending_cheques', 500, 0),
    side('rate_difference', 0, difference),
  ]);
  const closing = position.rows.reduce(
    (sum: number, section: { debit: number; credit: number }) => sum + section.debit - section.credit,
    0,
  );
  // The flag gives the balance its sign back before it is compared with debits less credits.
  expect(position.closing_balance * (position.closing_balance_is_credit ? -1 : 1)).toBeCloseTo(closing, 9);
  expect(position.details).toMatchObject([
    { section: 'goods_received', reference: 'DC 7', quantity: 10, amount: 100 },
    { section: 'rate_difference', invoice_id: invoice, amount: difference },
  ]);

  const june = await summary('2025-06-30');
  expect(june.position.pending_cheques).toEqual([]);
});

test('a return has the same number in the ledger and in the analysis of the account', async () => {
  const { books, page } = sampleShop();
  const bill = await page.plainBill('SR', '2025-05-10', 1);
  // A number typed into the draft, to tell it apart from the reference that the reports show.
  await page.save({ ...bill, draft: { ...bill.draft, invoice_number: 'INV/40551' } });
  const choices = `account=${bill.draft.party.account_id}&${MAY}`;
  const ledger = await books.read(`reports/ledger?${choices}&include_zero_entries=true`);
  const analysis = await books.read(`special-reports/account-summary?${choices}`);
  const [entry] = analysis.data.ledger;
  expect(entry.voucher_reference).not.toBe('INV/40551');
  // The ledger has the reference inside its narration, the analysis in a field of its own.
  expect(ledger.data).toContainEqual(
    expect.objectContaining({ narration: `Sales return ${entry.voucher_reference}` }),
  );
});
