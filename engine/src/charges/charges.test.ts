/*
 * Runs the charge routes against a sample shop and follows a charge into bills, account balances
 * and the value of the stock. Bills are saved before and after a change, to show which records the
 * change reaches.
 */
import { blankBillLine } from '@zarvo/bill-model/bill-line';
import { lineForItem } from '@zarvo/bill-model/item-line';
import { setChargeAmount } from '@zarvo/bill-model/line-changes';
import type { Charge } from '@zarvo/native-contract/books/charges/charges';
import { value } from '@zarvo/service/database';
import { expect, test } from 'vitest';
import { accountsOf, expectBooksToAgree } from '../../testing/agreeing-books';
import { sampleShop } from '../../testing/sample-shop';

/**
 * Valid as it stands: no GST with a rate of 0, and no posting account. The tests below override
 * only the fields that they are about.
 */
const CHARGE = { name: 'Packing', kind: 'ADD', gst_rate: 0, hsn: '', posting_account: '' };

test('a changed charge holds for the next bill, and a used one stays', async () => {
  const { books, database, page, masters, balance } = sampleShop();
  const [hamali, rent] = [masters.charges.hamali, masters.expenses[0] ?? ''];
  const find = async (id: string) =>
    (await books.read('charges')).items.find((charge: Charge) => charge.id === id);
  const bill = await page.plainBill('SIN', '2025-09-12', 2);
  const line = setChargeAmount(lineForItem(blankBillLine('2'), hamali, 'SIN', bill.tax, []), 40, bill.tax);
  await page.save({ ...bill, lines: [...bill.lines, line] });
  const before = await find(hamali.id);
  expect(before).toMatchObject({ name: 'Hamali', kind: 'ADD', lines: 1, posting_account_name: 'Hamali' });

  await books.write('PUT', `charges/${hamali.id}`, { ...CHARGE, name: 'Loading', posting_account: rent });
  // The bill saved earlier keeps posting to its old account, so nothing has reached the rent
  // account yet.
  expect(balance(rent)).toBe(0);
  expect(value(database, 'SELECT name FROM invoice_items WHERE product_id = ?', hamali.id)).toBe('Hamali');
  await page.save({ ...bill, lines: [...bill.lines, line] });
  // The second bill reuses the line built from the old charge, and its 40 still goes to the new
  // account: the account is looked up at saving. Balances are in hundredths, with credits
  // negative.
  expect([balance(hamali.posting_account), balance(rent)]).toEqual([-40_00, -40_00]);
  expectBooksToAgree(database, '2025-09-30');

  // Lines are counted by the charge's id, so the one saved under the name Hamali counts too.
  const sentence = 'Loading is on 2 bill lines and cannot be deleted.';
  await expect(books.write('DELETE', `charges/${hamali.id}`)).rejects.toThrow(sentence);
  const { data: id } = await books.write('POST', 'charges', CHARGE);
  // The empty posting account is stored as null and comes back as an empty string.
  expect(await find(id)).toEqual({ ...CHARGE, id, posting_account_name: '', lines: 0 });
  await books.write('DELETE', `charges/${id}`);
  expect(await find(id)).toBeUndefined();
});

test('tax that comes back is no cost of the goods, from the day on which its account says so', async () => {
  const { books, database, page, masters } = sampleShop();
  const { hamali } = masters.charges;
  const bill = await page.plainBill('PIN', '2025-09-12', 100);
  const line = setChargeAmount(lineForItem(blankBillLine('2'), hamali, 'PIN', bill.tax, []), 365.8, bill.tax);
  const worth = async () => {
    const { data } = await books.read(
      'financial-reports/balance-sheet?as_on_date=2025-09-12&tax_mode=exclusive',
    );
    // Whole hundredths, so that `toBe` doesn't stumble over the fractions of floating point: 365.8
    // becomes 365_80.
    return Math.round(data.closing_stock * 100);
  };
  const id = await page.save(bill);
  const goods = await worth();
  // The same purchase is saved again with one more line, so the difference in stock value is that
  // of the charge alone.
  await books.write('DELETE', `invoice/${id}`);
  await page.save({ ...bill, lines: [...bill.lines, line] });
  expect(await worth()).toBe(goods + 365_80);

  const account = accountsOf(database).find(one => one.id === hamali.posting_account);
  const placed = { ...account, financial_statement: 'balance_sheet' };
  await books.write('PUT', `accounts/${hamali.posting_account}`, placed);
  // No bill was saved again: changing the account is enough to take the charge out of the goods'
  // value.
  expect(await worth()).toBe(goods);
  expectBooksToAgree(database, '2025-09-30');
});

// The checks come one after another, so a row must pass those before the one it aims at. ADDG with
// a rate of 0 gets past the list of known rates and fails for the missing rate; 18 is a known rate
// too, but fails because the kind is still ADD.
test.each([
  [{ name: ' ' }, 'Enter the charge name.'],
  [{ kind: 'ADDG' }, 'Enter the GST rate'],
  [{ gst_rate: 18 }, 'Only a charge that is added with GST'],
  [{ kind: 'ADDG', gst_rate: 100.5 }, 'at most 100%'],
  [{ kind: 'ADDG', gst_rate: 7 }, 'GST 7% is not a rate the books post.'],
  [{ hsn: '123456789' }, 'up to 8 digits'],
  [{ hsn: '99651' }, '4, 6 or 8 digits'],
])('refuses a charge with %o', async (fields, sentence) => {
  const { books } = sampleShop();
  await expect(books.write('POST', 'charges', { ...CHARGE, ...fields })).rejects.toThrow(sentence);
});

// The item's id does exist in the `stock` table, but `findCharge` looks only among charges, so
// both requests end as if the record were gone.
test('an item is no charge', async () => {
  const { books, masters } = sampleShop();
  const item = `charges/${masters.items[0]?.id}`;
  await expect(books.write('PUT', item, CHARGE)).rejects.toThrow('meanwhile');
  await expect(books.write('DELETE', item)).rejects.toThrow('meanwhile');
});
