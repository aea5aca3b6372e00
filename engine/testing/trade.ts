import type { BooksDatabase } from '@zarvo/service/database';
import type { Masters, Party } from '../src/sample/masters';
import { saveInvoice } from '../src/sample/save-invoice';
import { saveVoucher } from '../src/sample/save-voucher';
import { Change } from '../src/writing/change';

/** What somebody does who both buys from the shop and sells to it. */
const DEEDS = {
  buys: { type: 'SIN' },
  sells: { type: 'PIN' },
  'pays cash': { type: 'CR', side: 'credit' },
  'pays by bank': { type: 'BR', side: 'credit' },
  'gets cash': { type: 'CP', side: 'debit' },
  'gets by bank': { type: 'BP', side: 'debit' },
  'gets by journal': { type: 'JV', side: 'debit', from: 'bank' },
  'owes by journal': { type: 'JV', side: 'debit', from: 'expense' },
  'earns by journal': { type: 'JV', side: 'credit', from: 'expense' },
} as const;

export type TradeDeed = keyof typeof DEEDS;
export const TRADE_DEEDS = Object.keys(DEEDS) as TradeDeed[];

interface Traded {
  party: Party;
  date: string;
  /** On the party's own bill. */
  dated?: string;
  deed: TradeDeed;
  amount: number;
}

/** Writes it into the books, in rupees. */
export function trade(
  database: BooksDatabase,
  masters: Masters,
  { party, date, dated = date, deed, amount }: Traded,
): void {
  const change = new Change(database);
  const done = DEEDS[deed];
  if (!('side' in done)) {
    const [item] = masters.items;
    const [batch] = item?.batches ?? [];
    if (!item || !batch) throw new Error('The sample has items.');
    const lines = [{ item, batch, rate: amount, units: 1, gst_rate: 0 }];
    saveInvoice(change, masters, { type: done.type, date, dated, payment: 'credit', party, lines });
    return;
  }
  const rows = [{ account: party.account, [done.side]: amount }];
  if ('from' in done) {
    const account = done.from === 'bank' ? masters.bank : (masters.expenses[0] ?? '');
    rows.push({ account, [done.side === 'debit' ? 'credit' : 'debit']: amount });
  }
  saveVoucher(change, masters, { type: done.type, date, rows });
}
