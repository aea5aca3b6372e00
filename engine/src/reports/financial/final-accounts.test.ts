/*
 * Checks the closing statements from end to end: each test builds its own sample shop, changes the
 * books through the API, the writing helpers or plain SQL, and reads the reports as a caller gets
 * them. The statements are read as on 2025-07-01 unless a test passes another day. Reports speak
 * in rupees while the tables hold paise, hence the factors of 100 wherever a reported amount is
 * written back. Several tests read before and after one change and compare the difference, which
 * keeps them independent of the amounts in the sample.
 */
import { type BooksDatabase, run, value } from '@zarvo/service/database';
import { expect, test } from 'vitest';
import { sampleShop } from '../../../testing/sample-shop';
import { moveStock } from '../../journals/move-stock';
import { saveInvoice } from '../../sample/save-invoice';
import { saveVoucher } from '../../sample/save-voucher';
import { Change } from '../../writing/change';

function readingShop() {
  const shop = sampleShop();
  // The choices go behind the day in the query, so a test can give as_on_date a second time; the
  // test of the day before the last bill relies on the later one being taken.
  const read = async (report: string, choices = '') =>
    (await shop.books.read(`financial-reports/${report}?as_on_date=2025-07-01${choices}`)).data;
  return { ...shop, read };
}

/** A shop with a purchase and, a month later, a sale. */
async function closingShop() {
  const shop = readingShop();
  await shop.page.save(await shop.page.plainBill('PIN', '2025-06-01', 10));
  // The sale falls on the very day for which the statements are read, so it also shows that the
  // closing day itself still counts.
  await shop.page.save(await shop.page.plainBill('SIN', '2025-07-01', 4));
  return shop;
}

/**
 * Takes away the opening lots together with the opening moves, so that a test knows the opening
 * stock to be just what it enters itself. Opening balances of accounts stay as they are.
 */
function emptyShelves(database: BooksDatabase): void {
  run(database, 'DELETE FROM inventory_opening_lots');
  run(database, "DELETE FROM stock_moves WHERE kind = 'opening'");
}

/**
 * Gives debit less credit, so a profit, which stands in credit on the balance sheet, comes out
 * below zero. A kind without an entry gives an empty list.
 */
const amountsOf = (entries: { kind: string; debit: number; credit: number }[], kind: string) =>
  entries.filter(entry => entry.kind === kind).map(({ debit, credit }) => debit - credit);

test('a typed closing stock moves profit and assets alike, and one below zero is refused', async () => {
  const { read } = await closingShop();
  const [valued, typed] = await Promise.all([
    read('balance-sheet'),
    read('balance-sheet', '&closing_stock=0'),
  ]);
  // A result of exactly zero has no entry on the sheet, hence the fallback to 0.
  const net = (sheet: typeof valued) => amountsOf(sheet.entries, 'net_result')[0] ?? 0;
  expect(valued.closing_stock).toBeGreaterThan(0);
  // A typed 0 is a value and not a missing choice: it replaces the counted stock, and an entry
  // without an amount is left out.
  expect(amountsOf(typed.entries, 'closing_stock')).toEqual([]);
  // Without the stock the profit falls by its whole worth. With a stock of 300 and a profit of
  // 500, the entry goes from -500 to -200, which is 300 more.
  expect(net(typed) - net(valued)).toBeCloseTo(valued.closing_stock, 6);
  await expect(read('trading-account', '&closing_stock=-1')).rejects.toThrow('0 or more');
});

test('opening stock that was entered by item alone is told until its account has it', async () => {
  const { database, read, books } = await closingShop();
  const [item] = (await books.read('items')).filter(
    (one: { entry_type: string }) => one.entry_type === 'ITEM',
  );
  emptyShelves(database);
  const quiet = await read('trading-account');
  expect(quiet.unbooked_opening_stock).toBeUndefined();

  // The price of 200 and the lot of 10 below make the 2000 that the note has to tell.
  await books.write('PUT', `stock/${item.id}`, { ...item, price: 200 });
  await books.write('PUT', `items/${item.id}/opening-lots`, [
    { stock_batch: '', batch: '', manufactured: '', expiry: '', quantity: 10 },
  ]);
  // The opening stock is told without tax, whatever the statement is asked for: purchases are booked without it.
  const told = (await read('profit-and-loss', '&tax_mode=inclusive')).unbooked_opening_stock;
  expect(told).toEqual({
    ...{ account_id: expect.any(String), booked: 0 },
    ...{ value: 2000, opening_balance: 2000 },
  });
  // Enters in paise what the note told in rupees, on the account it named. Booked and counted
  // stock then agree, and the note has to go.
  new Change(database).update('accounts_master', told.account_id, { opening_balance: 2000_00 });
  expect(await read('profit-and-loss')).not.toHaveProperty('unbooked_opening_stock.value');
});

test('closing stock that an entry books, too, is told with what it adds to the profit', async () => {
  const { database, masters, read } = await closingShop();
  const change = new Change(database);
  const type = value<string>(database, "SELECT id FROM account_types WHERE name = 'Closing Stock'") ?? '';
  const [account = '', asset = ''] = masters.expenses;
  // The account's own statement is cleared so that its type decides where it stands; closeBooks
  // counts such an account only outside the balance sheet.
  change.update('accounts_master', account, { account_type: type, financial_statement: '' });
  // The other side of the later voucher has to stand on the balance sheet. If it counted in the
  // result too, its debit would cancel the credit and the profit wouldn't move.
  change.update('accounts_master', asset, { financial_statement: 'balance_sheet' });
  const before = await read('profit-and-loss');
  expect(before).not.toHaveProperty('booked_closing_stock');

  // Whoever enters his first day's stock on such an account has booked it.
  const { value: worth } = before.unbooked_opening_stock;
  change.update('accounts_master', account, { opening_balance: worth * 100, opening_balance_type: 'debit' });
  // This reading, and not the one before, is what the voucher is measured against, because the
  // opening balance in debit has itself lowered the profit.
  const opened = await read('profit-and-loss');
  expect(opened).not.toHaveProperty('unbooked_opening_stock');

  // The credit of 700 makes the year's entries on the stock account -700, and only a sum below
  // zero is told as booked closing stock.
  const rows = [
    { account: asset, debit: 700 },
    { account, credit: 700 },
  ];
  saveVoucher(change, masters, { type: 'JV', date: '2025-07-01', rows });
  const booked = await read('profit-and-loss');
  // At least one of the two is zero, so the difference is the signed result.
  const profit = (report: typeof booked) => report.net_profit - report.net_loss;
  expect(profit(booked) - profit(opened)).toBeCloseTo(700, 6);
  expect(booked.booked_closing_stock).toBe(700);
  expect((await read('balance-sheet-grouped')).booked_closing_stock).toBe(700);
  // With a closing stock of 0 nothing is counted twice, so there is nothing to tell although the
  // voucher is still there.
  expect(await read('balance-sheet', '&closing_stock=0')).not.toHaveProperty('booked_closing_stock');
});

test('the books remember on which basis their opening stock came, and tell what another one does', async () => {
  const { database, books, read } = await closingShop();
  const basis = async () => (await books.read('financial-reports/stock-basis')).data;
  expect(await basis()).toBe('exclusive');
  const { unbooked_opening_stock: opening } = await read('trading-account');
  // Booking the advised value must leave the remembered basis alone, as the next check shows.
  new Change(database).update('accounts_master', opening.account_id, {
    opening_balance: opening.value * 100,
  });
  expect(await basis()).toBe('exclusive');

  const [own, other] = await Promise.all([
    read('balance-sheet', '&tax_mode=exclusive'),
    read('balance-sheet', '&tax_mode=inclusive'),
  ]);
  // Turned round here, so that a profit is above zero like the one in the note.
  const net = (sheet: typeof own) => -(amountsOf(sheet.entries, 'net_result')[0] ?? 0);
  expect(own).not.toHaveProperty('other_basis');
  expect(other.other_basis.basis).toBe('exclusive');
  // The two sheets differ in the value of the closing stock alone, so the whole difference in
  // profit has to be the one the note tells.
  expect(other.other_basis.profit).toBeCloseTo(net(other) - net(own), 6);
  // A report that is asked for no basis takes the one the books keep.
  expect((await read('balance-sheet-grouped')).closing_stock).toBe(own.closing_stock);

  // Years from before the books kept it were advised to enter their opening stock with GST.
  run(database, "DELETE FROM settings WHERE key = 'stock_basis'");
  expect(await basis()).toBe('inclusive');
});

test("a first month's profit is what it comes to by hand, once its opening stock is entered as advised", async () => {
  const { database, masters, read } = readingShop();
  emptyShelves(database);
  const [item] = masters.items;
  const [batch] = item?.batches ?? [];
  const [supplier] = masters.suppliers;
  const [customer] = masters.customers;
  if (!item || !batch || !supplier || !customer) throw new Error('The sample has no goods.');
  const change = new Change(database);
  change.update('stock', item.id, { price: 200, purchase_price: 0 });
  // Quantities are stored in thousandths: 10_000 is the 10 units that make 2000 at a price of 200.
  change.insert('inventory_opening_lots', { item: item.id, batch: batch.id, quantity: 10_000 });
  // The lot was written straight into its table, so its stock moves have to be made here before
  // the stock is valued.
  moveStock(change, { kind: 'opening_balance', id: item.id });
  const { account_id, value: opening } = (await read('trading-account')).unbooked_opening_stock;
  change.update('accounts_master', account_id, { opening_balance: opening * 100 });

  const save = (type: 'PIN' | 'SIN', date: string, units: number, rate: number) => {
    const lines = [{ item, batch, units, rate, gst_rate: 18 }];
    const party = { ...(type === 'PIN' ? supplier : customer), gstin: '37AAAAA0000A1Z5' };
    saveInvoice(change, masters, { type, date, party, payment: 'credit', lines });
  };
  save('PIN', '2025-04-10', 10, 250);
  save('SIN', '2025-04-20', 12, 300);
  // The shop had 10 at 200, bought 10 at 250 and sold 12 at 300: 8 at 250 are left.
  const { gross_profit, closing_stock } = await read('profit-and-loss', '&tax_mode=exclusive');
  // In rupees, 12 at 300 are 3600 of sales and 10 at 250 are 2500 of purchases, which leaves a
  // gross profit of 1100. The GST of 18% has no part in it, because this shop can claim its tax
  // back.
  expect([opening, closing_stock, gross_profit]).toEqual([2000, 2000, 3600 - 2000 - 2500 + 2000]);
});

test('the day before the last bill shows the books of that day', async () => {
  const { read } = await closingShop();
  const before = await read('trading-account', '&as_on_date=2025-06-30');
  const categories = (report: { entries: { category: string }[] }) =>
    report.entries.map(({ category }) => category);
  expect(categories(before)).not.toContain('Sales');
  expect(categories(await read('trading-account'))).toContain('Sales');
});

test('an account stands where its own statement and group say, and else where its type does', async () => {
  const { database, masters, read } = await closingShop();
  const change = new Change(database);
  const [debtor, creditor] = masters.customers;
  if (!debtor || !creditor) throw new Error('The sample has no customers.');
  // Clears every opening so that only the three accounts set below have a balance on 2025-04-01;
  // both bills come later in the year.
  run(database, 'UPDATE accounts_master SET opening_balance = 0');
  change.insert('account_groups', { name: 'Village North', schedule_number: 2 });
  const inGroup = { account_group: 'Village North', opening_balance: 100_00 };
  change.update('accounts_master', debtor.account, { ...inGroup, opening_balance_type: 'debit' });
  change.update('accounts_master', creditor.account, { ...inGroup, opening_balance_type: 'credit' });
  change.update('accounts_master', masters.bank, {
    opening_balance: 50_00,
    financial_statement: 'profit_loss',
  });

  const { group_entries, schedule_entries } = await read('balance-sheet-grouped', '&as_on_date=2025-04-01');
  // The group shows 100 on either side: a debtor and a creditor in one group aren't set off
  // against each other.
  expect(group_entries[0]).toMatchObject({
    group_name: 'Village North',
    schedule: '2',
    debit: 100,
    credit: 100,
  });
  const names = schedule_entries.map((entry: { account_id: string }) => entry.account_id);
  // Sorted on both sides, since only their place ahead of the rest matters and not which of the
  // two is first.
  expect(names.slice(0, 2).sort()).toEqual([debtor.account, creditor.account].sort());
  expect(names).not.toContain(masters.bank);
  const { indirect_expenses } = await read('profit-and-loss', '&as_on_date=2025-04-01');
  // The bank's balance is in debit, which on the profit and loss side makes it an expense.
  expect(indirect_expenses).toEqual([expect.objectContaining({ account_id: masters.bank, amount: 50 })]);
});

test('unequal openings are mended on the stock first, else on the capital, which is never in debit', async () => {
  const { database, books, masters } = await closingShop();
  const check = 'financial-reports/unbalanced-documents?start_date=2025-04-01&end_date=2025-12-31';
  const mended = async () => (await books.read(check)).openings;
  expect(await mended()).toBeUndefined();

  const change = new Change(database);
  change.update('accounts_master', masters.bank, { opening_balance: 100_00 });
  const { unbooked_opening_stock: stock, capital } = await mended();
  expect(stock.opening_balance).toBeGreaterThan(0);
  // The proposal comes in rupees and is stored in paise with its sign turned. Entering it on the
  // capital alone is enough to make the openings equal.
  change.update('accounts_master', capital.account_id, { opening_balance: -capital.opening_balance * 100 });
  expect(await mended()).toBeUndefined();

  // Without the debit openings the credits are in excess. Capital could only make up for that with
  // a balance in debit, so no account is named for it.
  run(database, "UPDATE accounts_master SET opening_balance = 0 WHERE opening_balance_type = 'debit'");
  expect(await mended()).not.toHaveProperty('capital.account_id');
});

test('the check finds what saving would never let in', async () => {
  const { database, books, masters } = await closingShop();
  const check = async () =>
    (await books.read('financial-reports/unbalanced-documents?start_date=2025-04-01&end_date=2025-12-31'))
      .data;
  expect(await check()).toEqual([]);

  const invoice = value(database, "SELECT id FROM invoice_master WHERE invoice_type = 'SIN'");
  // The ledger couldn't be pointed at an account that doesn't exist while foreign keys are
  // enforced.
  database.pragma('foreign_keys = OFF');
  const rowsOf = 'entry = (SELECT entry FROM invoice_master WHERE id = ?)';
  // Adds 500 paise to the debit side only, which is the difference of 5 rupees expected for the
  // sale.
  run(database, `UPDATE ledger SET debit = debit + 500 WHERE ${rowsOf} AND debit > 0`, invoice);
  const purchase = value(database, "SELECT id FROM invoice_master WHERE invoice_type = 'PIN'");
  // Changes the accounts of two rows but no amounts, so this bill is found by its missing accounts
  // while its difference stays 0.
  run(database, `UPDATE ledger SET account = 'gone' WHERE ${rowsOf} AND position <= 2`, purchase);
  new Change(database).update('accounts_master', masters.bank, { opening_balance: 0 });
  // The order is by date: the openings on the first day of the year, then the purchase of June and
  // the sale of July. The openings are below zero because a debit of 425,000 rupees went missing.
  expect(await check()).toEqual([
    expect.objectContaining({ date: '2025-04-01', voucher_type: 'OB', difference: -425_000 }),
    expect.objectContaining({
      invoice_id: purchase,
      voucher_type: 'PIN',
      difference: 0,
      missing_accounts: 2,
    }),
    expect.objectContaining({
      invoice_id: invoice,
      voucher_type: 'SIN',
      difference: 5,
      voucher_entry_id: '',
    }),
  ]);
});

test('without a GSTIN the tax on purchases is a part of what the goods cost, until the company has one', async () => {
  const { database, masters, read } = readingShop();
  emptyShelves(database);
  run(database, "UPDATE company_info SET value = '' WHERE key = 'gstin'");
  const [item] = masters.items;
  const [batch] = item?.batches ?? [];
  const [supplier] = masters.suppliers;
  if (!item || !batch || !supplier) throw new Error('The sample has no goods.');
  saveInvoice(new Change(database), masters, {
    ...{ type: 'PIN', date: '2025-06-01', payment: 'credit' },
    party: { ...supplier, gstin: '37AAAAA0000A1Z5' },
    lines: [{ item, batch, units: 10, rate: 100, gst_rate: 18 }],
  });
  const names = (entries: { account_name: string }[]) => entries.map(entry => entry.account_name);
  const { entries } = await read('trading-account');
  // closeBooks puts the tax right behind the last account of the type "Purchases", and the order
  // is checked for that reason.
  expect(names(entries).slice(0, 3)).toEqual(['Purchases', 'Input CGST', 'Input SGST']);
  // The goods cost 1000 and 180 of tax. Nothing was sold, so the closing stock has to be worth the
  // same 1180 for the result to be zero; valued without tax it would show a loss of 180.
  expect(amountsOf(entries, 'gross_profit')).toEqual([0]);
  expect(names((await read('balance-sheet')).entries)).not.toContain('Input CGST');

  // The bill isn't saved again: the same entries move to the balance sheet, because the place of
  // the tax is decided at each reading.
  run(database, "UPDATE company_info SET value = '37ABCPG4821K1ZN' WHERE key = 'gstin'");
  expect(names((await read('trading-account')).entries)).not.toContain('Input CGST');
  expect(names((await read('balance-sheet')).entries)).toContain('Input CGST');
});

test('the first purchase of what opened without a price tells that the opening stock lacks its value', async () => {
  const { database, masters, read } = readingShop();
  emptyShelves(database);
  const change = new Change(database);
  const [item] = masters.items;
  const [batch] = item?.batches ?? [];
  const [party] = masters.suppliers;
  if (!item || !batch || !party) throw new Error('The sample has no goods.');
  change.update('stock', item.id, { price: 0, purchase_price: 0 });
  change.insert('inventory_opening_lots', { item: item.id, batch: batch.id, quantity: 100_000 });
  moveStock(change, { kind: 'opening_balance', id: item.id });
  const told = async () => (await read('trading-account')).unbooked_opening_stock;
  // Without any price the lot is worth 0, which equals the 0 that is booked, so there is no note
  // yet.
  expect(await told()).toBeUndefined();
  const lines = [{ item, batch, units: 1, rate: 100 }];
  saveInvoice(change, masters, { type: 'PIN', date: '2025-05-10', party, payment: 'credit', lines });
  // The later purchase gives the opening lot its price: 100 units at 100 are 10,000 rupees, though
  // the purchase itself was of one unit.
  expect(await told()).toMatchObject({ booked: 0, value: 10_000, opening_balance: 10_000 });
});
