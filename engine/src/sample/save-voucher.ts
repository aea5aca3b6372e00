import type { VoucherCode } from '@zarvo/native-contract/books/vouchers/vouchers';
import type { Change } from '../change';
import { takeEntry, takeNumber } from '../figures/take-number';
import { moneyRows, post, unpost, type VoucherRow } from '../journals/post';
import type { Masters } from './masters';
import type { Random } from './random';

interface VoucherDraft {
  type: VoucherCode;
  date: string;
  narration: string;
  rows: VoucherRow[];
}

/** Money from a customer, money to a supplier, or an expense that is owed or paid. */
export function draftVoucher(random: Random, masters: Masters, date: string): VoucherDraft {
  const money = random.pick([masters.cash, masters.bank]);
  const code = money === masters.cash ? 'C' : 'B';
  const amount = random.between(500, 40_000) * 100;
  const choice = random.fraction();
  if (choice < 0.6) {
    const account = random.pickFavourite(masters.customers).account;
    const rows = moneyRows('receipt', money, { account, amount });
    return { type: `${code}R`, date, narration: 'Received on account', rows };
  }
  if (choice < 0.9) {
    const account = random.chance(0.7)
      ? random.pickFavourite(masters.suppliers).account
      : random.pick(masters.expenses);
    return {
      type: `${code}P`,
      date,
      narration: 'Paid',
      rows: moneyRows('payment', money, { account, amount }),
    };
  }
  const owed = Math.round(amount / 10);
  return {
    type: 'JV',
    date,
    narration: 'Charges of the month',
    rows: [
      { account: random.pick(masters.expenses), debit: amount, credit: 0 },
      { account: random.pick(masters.suppliers).account, debit: 0, credit: amount - owed },
      { account: masters.chargeAccounts.hamali, debit: 0, credit: owed },
    ],
  };
}

export function saveVoucher(change: Change, masters: Masters, draft: VoucherDraft, saved?: string): string {
  const { date, narration } = draft;
  const id = saved ?? insertVoucher(change, masters, draft);
  if (saved) change.update('journal_master', saved, { date, narration });
  post(change, { kind: 'voucher', id, rows: draft.rows });
  return id;
}

export function deleteVoucher(change: Change, id: string): void {
  unpost(change, { kind: 'voucher', id });
  change.delete('journal_master', id);
}

function insertVoucher(change: Change, masters: Masters, draft: VoucherDraft): string {
  const { type, date, narration } = draft;
  const document_series = masters.voucherSeries(type);
  const { number, ...taken } = takeNumber(change, document_series);
  return change.insert('journal_master', {
    entry: takeEntry(change),
    voucher_type: type,
    mode: type === 'JV' ? 'JV' : type.startsWith('C') ? 'Cash' : 'Bank',
    document_series,
    ...taken,
    voucher_number: number,
    date,
    narration,
  });
}
