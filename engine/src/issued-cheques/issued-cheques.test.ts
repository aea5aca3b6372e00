/*
 * Tests issued cheques mostly through the routes of a sample shop, from writing a cheque to
 * clearing, cancelling and reopening it. `oneCheque` gives most tests a shop with a single pending
 * cheque and short calls for acting on it. Where a state can't be reached through the routes, or a
 * voucher is to look entered by hand, the tests write with a `Change` of their own. Balances are
 * in paise, so 500_25 there is the 500.25 rupees of the form.
 */
import { emptyJournalEntry, emptyVoucher } from '@zarvo/bill-model/voucher';
import type { ListedCheque } from '@zarvo/native-contract/books/issued-cheques/issued-cheques';
import { expect, test } from 'vitest';
import { sampleShop } from '../../testing/sample-shop';
import { saveVoucher } from '../sample/save-voucher';
import { Change } from '../writing/change';

test('a cheque is listed as it stood on the asked day', async () => {
  const { books, database, masters } = sampleShop();
  const payee_account = masters.suppliers[0]?.account ?? '';
  const change = new Change(database);
  // Inserts rows directly, past the checks of the routes, so that a cheque can start out cleared
  // or cancelled. The amount is in paise here.
  const issue = (cheque_number: string, issued_date: string, fields: Record<string, string> = {}) =>
    change.insert('issued_cheques', {
      bank_account: masters.bank,
      payee_account,
      amount: 12_345,
      cheque_number,
      issued_date,
      ...fields,
    });
  issue('10', '2025-09-01', { cleared_date: '2025-09-05' });
  issue('9', '2025-09-01', { cancelled_date: '2025-09-03' });
  issue('11', '2025-09-04');

  const listed = async (query: string) => {
    const { data } = await books.read(`issued-cheques?${query}`);
    return data.map(
      (cheque: { cheque_number: string; status: string }) => `${cheque.cheque_number} ${cheque.status}`,
    );
  };
  // 9 comes before 10 although both were issued on one day, since numbers are sorted as integers;
  // as text, 10 would come first.
  expect(await listed('')).toEqual(['9 cancelled', '10 cleared', '11 pending']);
  // Cheque 10 was cleared on the 5th, so on the 4th it is still pending, while 9 has been
  // cancelled since the 3rd.
  expect(await listed('as_of=2025-09-04')).toEqual(['9 cancelled', '10 pending', '11 pending']);
  // On the 2nd neither the cancelling nor the clearing has happened, and cheque 11 isn't issued
  // yet.
  expect(await listed('as_of=2025-09-02&status=pending')).toEqual(['9 pending', '10 pending']);
  expect(await listed(`status=pending&bank=${masters.bank}`)).toEqual(['11 pending']);
  expect(await listed(`payee=${masters.bank}`)).toEqual([]);
});

/** A shop that has written one cheque, and what can be done with it. */
async function oneCheque() {
  const shop = sampleShop();
  const { books, masters } = shop;
  const payee_account = masters.suppliers[0]?.account ?? '';
  const form = {
    bank_account: masters.bank,
    payee_account,
    cheque_number: '000123',
    issued_date: '2025-09-01',
    cheque_date: '2025-09-02',
    amount: 500.25,
    narration: 'For July',
  };
  await books.write('POST', 'issued-cheques', form);
  // Reads the list anew on each call, so a test sees the cheque as it stands after its last step.
  const cheque = async () => (await books.read('issued-cheques')).data[0];
  const { id } = await cheque();
  const act = (deed: string, body?: object) => books.write('POST', `issued-cheques/${id}/${deed}`, body);
  // Fields are laid over the first form, not over what is saved: a second edit without a narration
  // brings "For July" back.
  const edit = (fields: object) => books.write('PUT', `issued-cheques/${id}`, { ...form, ...fields });
  return { ...shop, form, cheque, act, edit, payee_account };
}

/**
 * Clears without posting a payment, three days after the date of the cheque. Tests spread it and
 * change what they need.
 */
const cleared = { cleared_date: '2025-09-05', post_payment: false, document_series: '' };

test('clearing a cheque posts its payment, and reopening takes both back', async () => {
  const { books, masters, balance, cheque, act, payee_account } = await oneCheque();
  expect(balance(masters.bank)).toBe(0);
  const post_payment = true;
  await expect(act('clear', { ...cleared, post_payment })).rejects.toThrow('Select the series');
  // A journal series exists, so it passes the check for a missing series and fails only when the
  // voucher is created.
  const journals = { ...cleared, post_payment, document_series: masters.voucherSeries('JV') };
  await expect(act('clear', journals)).rejects.toThrow('belongs to another kind of voucher');
  // Neither refused clearing has left a trace on the cheque.
  expect(await cheque()).toMatchObject({ status: 'pending', payment_voucher: '' });

  await act('clear', { ...cleared, post_payment, document_series: masters.voucherSeries('BP') });
  // The bank is credited and so goes below zero by 50025 paise; the payee is debited with the
  // same.
  expect([balance(masters.bank), balance(payee_account)]).toEqual([-500_25, 500_25]);
  const { status, payment_voucher } = await cheque();
  expect(status).toBe('cleared');
  const payment = await books.read(`accounting-vouchers/${payment_voucher}`);
  expect(payment).toMatchObject({
    voucher_type: 'BP',
    voucher_date: '2025-09-05',
    narration: 'For July',
    cheque_number: '000123',
    cheque_date: '2025-09-02',
  });

  // Saves the posted payment again with the values of the cheque, so that each call below differs
  // from it in just one thing.
  const change = (header: object, amount = 500.25) =>
    books.write('PUT', `accounting-vouchers/${payment_voucher}`, {
      ...emptyVoucher('2025-09-05'),
      transaction_type: 'BP',
      document_series: payment.document_series,
      payment_mode: 'Bank',
      cash_bank_account: masters.bank,
      journal_entries: [{ ...emptyJournalEntry(), account: payee_account, debit: amount }],
      ...header,
    });
  // Amount and date are bound to the cheque while it is cleared. The narration may change, and the
  // voucher can't be deleted on its own.
  await expect(change({}, 501)).rejects.toThrow('stay those of the cheque');
  await expect(change({ transaction_date: '2025-09-06' })).rejects.toThrow('stay those of the cheque');
  await change({ narration: 'By cheque' });
  await expect(books.write('DELETE', `accounting-vouchers/${payment_voucher}`)).rejects.toThrow(
    'reopen the cheque',
  );

  await act('reopen');
  expect(await cheque()).toMatchObject({ status: 'pending', cleared_date: '', payment_voucher: '' });
  expect([balance(masters.bank), balance(payee_account)]).toEqual([0, 0]);
  // The voucher itself is gone, not merely cut off from its cheque.
  await expect(books.read(`accounting-vouchers/${payment_voucher}`)).rejects.toThrow('meanwhile');
});

test('the list tells which payment the books have for a cheque, whoever made it', async () => {
  const { books, masters, act, payee_account, database } = await oneCheque();
  // Gives one entry for each cheque found: `[null]` is a cheque without a payment, `[]` means that
  // no cheque has the number.
  const paid = async (number: string) => {
    const { data } = await books.read(`issued-cheques?bank=${masters.bank}&number=${number}`);
    return data.map(({ payment }: ListedCheque) => payment && [payment.number, payment.date, payment.amount]);
  };
  expect(await paid('123')).toEqual([null]);
  // Only zeros before a number are ignored: 123 finds 000123, 1230 doesn't.
  expect(await paid('1230')).toEqual([]);
  await act('clear', { ...cleared, post_payment: true, document_series: masters.voucherSeries('BP') });
  expect(await paid('0123')).toEqual([['PV-1', '2025-09-05', 500.25]]);
  await act('reopen');
  // Differs from the cheque by 25 paise and by the zeros of its number. It is still taken as the
  // payment, since bank, payee and number decide and the amount isn't compared.
  const row = { account: payee_account, debit: 500, cheque_number: '123' };
  saveVoucher(new Change(database), masters, { type: 'BP', date: '2025-09-03', rows: [row] });
  // PV-1 went when the cheque was reopened, and its number isn't given out again.
  expect(await paid('000123')).toEqual([['PV-2', '2025-09-03', 500]]);
});

test('a cheque is reopened without the admin PIN, unless its payment goes with it', async () => {
  const { books, masters, act } = await oneCheque();
  const payment = { post_payment: true, document_series: masters.voucherSeries('BP') };
  await books.write('PUT', 'admin-lock', { pin: '2468', current: '' });
  // With a PIN set, clearing and reopening pass without it as long as no voucher was posted.
  await act('clear', cleared);
  await act('reopen');
  await act('clear', { ...cleared, ...payment });
  // This reopening would remove a posted voucher, which needs the PIN. The cheque must then stay
  // cleared, with its payment.
  await expect(act('reopen')).rejects.toMatchObject({ status: 403, code: 'admin_lock_required' });
  expect((await books.read('issued-cheques')).data[0].status).toBe('cleared');
});

test('two cheques of one number, from banks that were merged, can both be changed', async () => {
  const { database, books, form, payee_account, edit } = await oneCheque();
  // Bank and payee change places, so the same number passes as that of another bank.
  const other = { ...form, bank_account: payee_account, payee_account: form.bank_account };
  await books.write('POST', 'issued-cheques', other);
  // Does to the cheque what merging the banks would: afterwards both cheques have one bank and the
  // number 000123.
  new Change(database).updateWhere(
    'issued_cheques',
    { bank_account: payee_account },
    {
      bank_account: form.bank_account,
      payee_account,
    },
  );
  // Bank and number stay as saved, so the double is let through. Another spelling of the number
  // counts as a change and is refused.
  await edit({ amount: 7 });
  await expect(edit({ cheque_number: '0123' })).rejects.toThrow('already issued');
});

test('a cheque only goes the ways that are open to it', async () => {
  const { cheque, act, edit } = await oneCheque();
  await edit({ amount: 7, narration: '' });
  expect(await cheque()).toMatchObject({ amount: 7, narration: '' });
  await expect(act('reopen')).rejects.toMatchObject({
    status: 409,
    message: 'Cheque 000123 is not cleared.',
  });
  // The refusals name the date that stands in the way: first the day of issue, then the day on the
  // cheque.
  await expect(act('clear', { ...cleared, cleared_date: '2025-08-31' })).rejects.toThrow('01-09-2025');
  // No bank pays a cheque before the day that stands on it.
  await expect(act('clear', { ...cleared, cleared_date: '2025-09-01' })).rejects.toThrow('02-09-2025');
  // Lies after the end of the year that the books cover.
  await expect(act('clear', { ...cleared, cleared_date: '2026-04-05' })).rejects.toThrow(
    'not in these books',
  );
  await act('clear', cleared);
  await expect(edit({ amount: 8 })).rejects.toMatchObject({ status: 409 });
  await expect(act('cancel', { cancelled_date: '2025-09-06' })).rejects.toThrow('is cleared already');
  await act('reopen');
  await act('cancel', { cancelled_date: '2025-09-06' });
  // Nothing leads out of cancelled: neither clearing nor reopening.
  await expect(act('clear', cleared)).rejects.toThrow('is cancelled');
  await expect(act('reopen')).rejects.toThrow('is cancelled');
});

// The last two cases use the free number 124, so that it is the amount or the payee that gets
// refused. The first shows that a cancelled cheque 000123 still holds its number.
test.each([
  [{ cheque_number: '123' }, 'Cheque 123 of this bank is already issued.'],
  [{ cheque_number: ' ' }, 'number of the cheque'],
  [{ cheque_number: '124', amount: 0.004 }, 'greater than zero'],
  [{ cheque_number: '124', payee_account: 'gone' }, 'deleted meanwhile'],
])('refuses a cheque with %o, though the other was cancelled', async (fields, sentence) => {
  const { books, form, act } = await oneCheque();
  await act('cancel', { cancelled_date: '2025-09-06' });
  await expect(books.write('POST', 'issued-cheques', { ...form, ...fields })).rejects.toThrow(sentence);
});

test('a payment that was entered by hand is that of its cheque, which is then paid once', async () => {
  const { books, database, masters, act, payee_account, balance } = await oneCheque();
  // Counts the payee's pending cheques in the account summary up to the given day.
  const pending = async (end: string) => {
    const asked = `account=${payee_account}&start_date=2025-04-01&end_date=${end}`;
    const { data } = await books.read(`special-reports/account-summary?${asked}`);
    return data.position.pending_cheques.length;
  };
  expect(await pending('2025-09-30')).toBe(1);
  const row = { account: payee_account, debit: 500.25, cheque_number: '123' };
  saveVoucher(new Change(database), masters, { type: 'BP', date: '2025-09-03', rows: [row] });
  // The payment is of the 3rd: up to the 2nd the cheque still counts as pending, by the end of the
  // month it doesn't, though nobody has cleared it.
  expect([await pending('2025-09-02'), await pending('2025-09-30')]).toEqual([1, 0]);

  const payment = { post_payment: true, document_series: masters.voucherSeries('BP') };
  await expect(act('clear', { ...cleared, ...payment })).rejects.toThrow(
    /Cheque 000123 is paid already by PV-1 of 03-09-2025, ₹500.25/,
  );
  await act('clear', cleared);
  // One debit of 500.25 rupees, not two: the clearing only set the date.
  expect(balance(payee_account)).toBe(500_25);
});
