/*
 * Works out from a list of meant documents what the books ought to show, and reads the matching
 * figures from a shop, so that a test can compare the two. The meant side adds up postings in
 * memory; the booked side asks the shop for its items, ledgers, cash reports and day book over one
 * fixed year. Both sides turn amounts into text through `postingText`, with debit above zero and
 * credit below, so equal books give equal strings. Lists whose order could differ between the
 * sides are sorted as text.
 */
import type { Account } from '@zarvo/native-contract/books/accounts/accounts';
import { recordsOfDays } from '@zarvo/native-contract/books/columns';
import type { StockItem } from '@zarvo/native-contract/books/items/items';
import type { AccountLedgerEntry } from '@zarvo/native-contract/books/reports/ledgers/account-ledger';
import type { CashBalanceBreakup } from '@zarvo/native-contract/books/reports/money/cash-balance-breakup';
import type { CashBook, CashBookEntry } from '@zarvo/native-contract/books/reports/money/cash-book';
import {
  dayBookEntries,
  type FourColumnDayBook,
} from '@zarvo/native-contract/books/reports/money/four-column-day-book';
import { groupBy } from '@zarvo/values/group-by';
import { roundToPaise } from '@zarvo/values/rounding';
import type { Shop } from '../shop';

export const TILLS = ['Cash', 'Petty Cash'] as const;
export type Till = (typeof TILLS)[number];
export const CUSTOMERS = ['Ravi Kumar', 'Sita Devi', 'Rama Rao'] as const;
export const SUPPLIERS = ['Vindhya Chemicals', 'Coastal Agro'] as const;
export const EXPENSES = ['Salaries', 'Shop Rent'] as const;
const YEAR = 'start_date=2026-04-01&end_date=2027-03-31';
/**
 * Both sides walk this one list, so their records have the same keys in the same order. A posting
 * to an account outside it would drop out of the comparison.
 */
const ACCOUNTS = [...TILLS, ...CUSTOMERS, ...SUPPLIERS, ...EXPENSES];
type AccountName = (typeof ACCOUNTS)[number];

/** A document as the clerk means it. */
export interface MeantDocument {
  /** YYYY-MM-DD */
  date: string;
  /** Rupees, above zero in debit. */
  postings: readonly Posting[];
  /** By how much it changes the units on hand. */
  units: number;
  /** Of the documents that are looked for again. */
  kind?: 'receipt' | 'credit sale' | 'journal';
}
export type Posting = readonly [account: AccountName, amount: number];

interface Figures {
  units: number;
  /** Every posting of each account, with its day. */
  postings: Record<string, string[]>;
}

export function meantFigures(documents: readonly MeantDocument[]): Figures {
  const postings = documents.flatMap(({ date, postings }) =>
    postings.map(([account, amount]) => ({ account, text: postingText(date, amount) })),
  );
  // An account without postings is absent from this map. It still gets an empty list below, as the
  // booked side gives for a ledger without moves.
  const byAccount = groupBy(postings, ({ account }) => account);
  return {
    units: documents.reduce((sum, { units }) => sum + units, 0),
    postings: Object.fromEntries(
      ACCOUNTS.map(name => [name, (byAccount.get(name) ?? []).map(({ text }) => text).sort()]),
    ),
  };
}

export async function bookedFigures(shop: Shop): Promise<Figures> {
  // Units come from the first item alone, and a shop without items counts as zero units.
  const [item]: StockItem[] = await shop.read('items');
  const postings = ACCOUNTS.map(async name => {
    const rows: AccountLedgerEntry[] = await readOfAccount(shop, 'reports/ledger', name);
    // Rows of type OB and CB have no counterpart among the meant postings, so they must go before
    // the comparison.
    const moves = rows.filter(({ voucher_type }) => voucher_type !== 'OB' && voucher_type !== 'CB');
    return [name, moves.map(row => postingText(row.date, row.is_credit ? -row.amount : row.amount)).sort()];
  });
  return { units: item?.quantity_on_hand ?? 0, postings: Object.fromEntries(await Promise.all(postings)) };
}

/** What a till holds now. */
export function meantCash(documents: readonly MeantDocument[], till: Till): number {
  const moved = documents.flatMap(({ postings }) => postings.filter(([account]) => account === till));
  // Rounded once, after the sum: 0.1 + 0.2 gives 0.30000000000000004 in floating point, which
  // would not equal 0.3.
  return roundToPaise(moved.reduce((sum, [, amount]) => sum + amount, 0));
}

/** What a till holds behind each day on which it was used. */
export function meantTill(documents: readonly MeantDocument[], till: Till): string[] {
  // Documents of one day are netted first, since the report gives one closing balance for a day
  // however often the till was used.
  const byDay = new Map<string, number>();
  for (const { date, postings } of documents) {
    for (const [account, amount] of postings) {
      if (account === till) byDay.set(date, (byDay.get(date) ?? 0) + amount);
    }
  }
  let balance = 0;
  // The pairs sort as text that begins with the date, and YYYY-MM-DD sorts by day. The balance
  // runs on from zero: 500 on 2026-04-01 and -200 on 2026-04-03 give "2026-04-01 500.00" and
  // "2026-04-03 300.00".
  return [...byDay].sort().map(([date, moved]) => {
    balance += moved;
    return postingText(date, balance);
  });
}

export async function bookedTill(shop: Shop, till: Till): Promise<string[]> {
  const { days }: CashBalanceBreakup = await readOfAccount(
    shop,
    'financial-reports/cash-balance-breakup',
    till,
  );
  return days.map(({ date, closing_balance, closing_balance_is_credit }) =>
    postingText(date, closing_balance_is_credit ? -closing_balance : closing_balance),
  );
}

/** What the cash journals move, as the Cash Book and as the 4 Col Day Book tell it row by row. */
export async function bookedCashOfJournals(shop: Shop): Promise<Record<'cashBook' | 'dayBook', string[]>> {
  const cashBook: CashBook = await readOfAccount(shop, 'financial-reports/cash-book', 'Cash');
  const dayBook: FourColumnDayBook = (await shop.read(`financial-reports/four-column-day-book?${YEAR}`)).data;
  return {
    cashBook: cashRowsOfJournals(recordsOfDays(cashBook.entries)),
    dayBook: cashRowsOfJournals(dayBookEntries(dayBook)),
  };
}

type CashRow = Pick<CashBookEntry, 'voucher_type' | 'date' | 'account_name' | 'receipt' | 'payment'>;

function cashRowsOfJournals(rows: readonly CashRow[]): string[] {
  // Journal rows with neither a receipt nor a payment move no cash, so they are left out.
  return rows
    .filter(({ voucher_type, receipt, payment }) => voucher_type === 'JV' && (receipt || payment))
    .map(({ date, account_name, receipt, payment }) => {
      // The books name an account with its place.
      const [name] = account_name.split(',');
      // Money into cash comes out above zero and money out of it below, the same sign as the meant
      // cash posting.
      return `${name} ${postingText(date, receipt - payment)}`;
    })
    .sort();
}

/**
 * What cash journals move, row by row: their rows take their parts of the cash one after the other, and what is left of
 * them balances.
 */
export function meantCashOfJournals(documents: readonly MeantDocument[]): string[] {
  return documents
    .filter(({ kind }) => kind === 'journal')
    .flatMap(({ date, postings }) => {
      // The signed amount of cash still to be shared out. Without a cash posting it is zero, and
      // the journal yields no rows.
      let left = postings.find(([account]) => account === 'Cash')?.[1] ?? 0;
      return postings.flatMap(([account, amount]) => {
        // Rows on the same side as the cash can't balance it. Rounding keeps a floating-point
        // remainder from counting as cash that is left.
        if (account === 'Cash' || Math.sign(amount) === Math.sign(left) || !roundToPaise(left)) return [];
        // With Cash 500, Ravi Kumar -300 and Sita Devi -400, the first part is 300 and leaves 200;
        // the second is min(400, 200) = 200 and leaves nothing. The parts carry the sign of the
        // cash.
        const part = Math.sign(left) * Math.min(Math.abs(amount), Math.abs(left));
        left -= part;
        return `${account} ${postingText(date, part)}`;
      });
    })
    .sort();
}

async function readOfAccount(shop: Shop, report: string, name: string) {
  // Reports want an id, while the tests know accounts by name, so the name is looked up by an
  // exact match on `legal_name`.
  const accounts: Account[] = await shop.read('accounts');
  const id = accounts.find(({ legal_name }) => legal_name === name)?.id;
  return (await shop.read(`${report}?${YEAR}&account=${id}`)).data;
}

function postingText(date: string, amount: number): string {
  // Cutting to ten characters drops a time behind the day, so dates with and without one compare
  // as equal.
  return `${date.slice(0, 10)} ${roundToPaise(amount).toFixed(2)}`;
}
