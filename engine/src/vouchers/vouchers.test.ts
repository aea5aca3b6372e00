/*
 * Saves vouchers through the write route of a sample shop, then checks what the reading routes,
 * the balances and the tables hold. `row` makes one journal line and `voucher` a whole body around
 * such lines; a test spreads further fields over that body to make it a note. Each test calls
 * `sampleShop` for itself and expects numbers to begin from the start. Amounts go in as rupees
 * with decimals, while `balance` answers in paise.
 */
import { emptyJournalEntry, emptyVoucher } from '@zarvo/bill-model/voucher';
import { recordsOfDays } from '@zarvo/native-contract/books/columns';
import type { SavedInvoice } from '@zarvo/native-contract/books/documents/saved-invoice';
import type { VoucherRegisterRow } from '@zarvo/native-contract/books/vouchers/voucher-register';
import type {
  AccountingVoucherBody,
  JournalEntry,
  VoucherCode,
} from '@zarvo/native-contract/books/vouchers/vouchers';
import { value } from '@zarvo/service/database';
import { expect, test } from 'vitest';
import { type SampleShop, sampleShop } from '../../testing/sample-shop';

/**
 * The empty voucher is spread first, so that the fields after it win. A JV carries no cash or bank
 * account, since its own rows name both sides; any other code gets the bank, even CR.
 */
function voucher(
  { masters, database }: SampleShop,
  transaction_type: VoucherCode,
  journal_entries: JournalEntry[],
): AccountingVoucherBody {
  const document_series = masters.voucherSeries(transaction_type);
  // The type id is read from the row of the chosen series, so that the two agree; `pluck` makes
  // `get` return the bare column value instead of a row object.
  const book = database
    .prepare('SELECT accounting_transaction_type FROM document_series WHERE id = ?')
    .pluck();
  return {
    ...emptyVoucher('2025-09-12'),
    transaction_type,
    document_series,
    transaction_type_id: String(book.get(document_series)),
    cash_bank_account: transaction_type === 'JV' ? '' : masters.bank,
    narration: 'September',
    journal_entries,
  };
}

const row = (account: string, fields: Partial<JournalEntry>) => ({
  ...emptyJournalEntry(),
  account,
  ...fields,
});

test('each row of a receipt is a voucher with its own number, narration and cheque', async () => {
  const shop = sampleShop();
  const { books, masters, balance } = shop;
  const [first = '', second = ''] = masters.customers.map(({ account }) => account);
  // Only the first row brings a narration and a cheque; the second must fall back to the body's
  // "September" and an empty cheque number.
  const body = voucher(shop, 'BR', [
    row(first, { credit: 500.1, narration: 'Advance', cheque_number: '00123', cheque_date: '2025-09-10' }),
    row(second, { credit: 0.2 }),
  ]);
  const { data } = await books.write('POST', 'accounting-vouchers', body);
  const [one, two] = await Promise.all(data.map((id: string) => books.read(`accounting-vouchers/${id}`)));
  expect(one).toMatchObject({
    voucher_number: 'R-1',
    narration: 'Advance',
    mode: 'Bank',
    cheque_number: '00123',
  });
  expect(two).toMatchObject({ voucher_number: 'R-2', narration: 'September', cheque_number: '' });
  expect(one.entries).toMatchObject([
    { account: masters.bank, debit: 500.1, credit: 0 },
    { account: first, debit: 0, credit: 500.1 },
  ]);
  // In paise, over both vouchers: 500.10 + 0.20 rupees = 50,030.
  expect(balance(masters.bank)).toBe(50_030);
  // The id of an entry leads to the id of its voucher; an unknown one gives an empty text, not an
  // error.
  expect(await books.read(`accounting-vouchers/entry/${one.entries[1].id}`)).toEqual({ data: one.id });
  expect(await books.read('accounting-vouchers/entry/gone')).toEqual({ data: '' });

  await books.write('DELETE', `accounting-vouchers/${one.id}`);
  expect(balance(first)).toBe(0);
});

test("a supplier's note outside GST is known as entered, by the number on his paper", async () => {
  const shop = sampleShop();
  const { books, masters } = shop;
  const [party = '', other = ''] = masters.suppliers.map(({ account }) => account);
  const rows = [row(party, { debit: 50 }), row(masters.expenses[0] ?? '', { credit: 50 })];
  const note = { adjustment_type: 'CNR', external_reference: 'CN/88', external_reference_date: '2025-09-10' };
  const { data } = await books.write('POST', 'accounting-vouchers', {
    ...voucher(shop, 'JV', rows),
    ...note,
  });
  const entered = async (account: string, more = '') =>
    (await books.read(`entered-bills?paper=CNR&account=${account}${more}`)).data;
  expect(await entered(party)).toEqual([{ number: 'CN/88', date: '2025-09-10' }]);
  // `exclude` leaves out the voucher that holds the number, so the same question now finds
  // nothing.
  expect(await entered(party, `&exclude=${data[0]}`)).toEqual([]);
  expect(await entered(other)).toEqual([]);
});

test('what made a voucher is the only way to change or delete it', async () => {
  const shop = sampleShop();
  const { books, database, page } = shop;
  const id = await page.save(await page.plainBill('SIN', '2025-09-12', 1));
  // The posting of a bill is a row of `journal_master` too, tied to the bill by `invoice`, so the
  // voucher route can be asked to delete it.
  const posting = value(database, 'SELECT id FROM journal_master WHERE invoice = ?', id);
  await expect(books.write('DELETE', `accounting-vouchers/${posting}`)).rejects.toThrow(
    'Delete the bill instead.',
  );
});

test('refuses in the words of the page, and takes no number', async () => {
  const shop = sampleShop();
  const { books, masters, database } = shop;
  const [account = '', other = ''] = masters.customers.map(({ account }) => account);
  const save = (body: AccountingVoucherBody) => books.write('POST', 'accounting-vouchers', body);
  // One paisa apart, 500 against 499.99, is enough to be refused.
  const journal = voucher(shop, 'JV', [row(account, { debit: 500 }), row(other, { credit: 499.99 })]);
  await expect(save(journal)).rejects.toThrow('Balance the debit and credit amounts before saving.');
  await expect(save({ ...journal, document_series: masters.voucherSeries('CR') })).rejects.toThrow();
  // Balanced, but with one account on both sides. The three note cases below start from this body,
  // and only the last replaces its rows.
  const note = voucher(shop, 'JV', [row(account, { debit: 5 }), row(account, { credit: 5 })]);
  await expect(save({ ...note, adjustment_type: 'DNI' })).rejects.toThrow('must differ from the party');
  await expect(save({ ...note, adjustment_type: 'SIN' })).rejects.toThrow('only a bill makes its posting');
  // These balance, 5 = 2 + 3, so that the refusal can't come from the amounts.
  const three = [row(account, { debit: 5 }), row(other, { credit: 2 }), row(masters.bank, { credit: 3 })];
  await expect(save({ ...note, adjustment_type: 'DNI', journal_entries: three })).rejects.toThrow(
    'between one party and one note account',
  );
  const ownMoney = voucher(shop, 'BR', [row(masters.bank, { credit: 5 })]);
  await expect(save(ownMoney)).rejects.toThrow('select another account than the cash or bank account');
  // The first row is good, so the count of 0 below also shows that one bad row keeps the whole
  // receipt out.
  const receipt = voucher(shop, 'CR', [row(account, { credit: 5 }), row('gone', { credit: 5 })]);
  await expect(save(receipt)).rejects.toThrow('Entry 2: this account is not in the books any more.');
  expect(value(database, 'SELECT count(*) FROM journal_master')).toBe(0);
  // The highest counter of all series still stands at 1: a refused save that used up a number
  // would leave a gap.
  const next = value(database, 'SELECT max(current_number) FROM document_series');
  expect(next).toBe(1);
});

test('the register lists vouchers and the postings of bills, each by what it is', async () => {
  const shop = sampleShop();
  const { books, masters, page } = shop;
  const [one, two] = masters.customers;
  const save = (body: AccountingVoucherBody) => books.write('POST', 'accounting-vouchers', body);
  const rows = [row(one?.account ?? '', { debit: 5 }), row(two?.account ?? '', { credit: 2 })];
  const journal = voucher(shop, 'JV', [...rows, row(masters.bank, { credit: 3 })]);
  await save(journal);
  await save({
    ...voucher(shop, 'JV', [rows[0] ?? row('', {}), row(masters.bank, { credit: 5 })]),
    adjustment_type: 'DNI',
  });
  await save(voucher(shop, 'BR', [row(one?.account ?? '', { credit: 7.5 })]));
  await page.save(await page.plainBill('SIN', '2025-09-11', 1));

  const kinds = async (types: string) => {
    // Both ends count: the bill is of the 11th and the vouchers are of the 12th.
    const period = 'start_date=2025-09-11&end_date=2025-09-12';
    const { data } = await books.read(`voucher-register?${period}&types=${types}`);
    return recordsOfDays<VoucherRegisterRow>(data)
      .map(({ kind }) => kind)
      .join();
  };
  // Empty `types` filters nothing. The bill was saved last but comes first, as its date is a day
  // earlier.
  expect(await kinds('')).toBe('SIN,JV,DNI,BR');
  // A JV with an adjustment type is listed as that type, so the DNI doesn't show here.
  expect(await kinds('JV')).toBe('JV');
  expect(await kinds('BR,CR')).toBe('BR');
  expect(await kinds('DNI,DNR')).toBe('DNI');
  const returned = await page.save(await page.plainBill('SR', '2025-09-13', 1));
  const bill: SavedInvoice = await books.read(`invoice/${returned}`);
  const listed = await books.read('voucher-register?start_date=2025-09-13&end_date=2025-09-13');
  expect(recordsOfDays(listed.data)).toMatchObject([
    { number: `${bill.series}${bill.series_number}`, external_reference: bill.invoice_number },
  ]);
  // Three rows make one line of the register, and its amount is the total of one side, 5 = 2 + 3,
  // not 10.
  const { data } = await books.read('voucher-register?start_date=2025-09-12&end_date=2025-09-12&types=JV');
  expect(recordsOfDays(data)).toMatchObject([
    { amount: 5, debit_lines: 1, credit_lines: 2, narration: 'September' },
  ]);
});
