import { type BankBook, getBankBook } from '@zarvo/native-contract/books/reports/money/bank-book';
import { type CashBook, getCashBook } from '@zarvo/native-contract/books/reports/money/cash-book';
import {
  type DayBookVariant,
  type FourColumnDayBook,
  getFourColumnDayBook,
} from '@zarvo/native-contract/books/reports/money/four-column-day-book';
import { getJournalBook, type JournalBookRow } from '@zarvo/native-contract/books/reports/money/journal-book';
import type {
  MoneyBookLine as AnsweredLine,
  OpeningBalance,
} from '@zarvo/native-contract/books/reports/money/money-book-line';
import { formatDate } from '@zarvo/values/format';
import { roundToPaise } from '@zarvo/values/rounding';
import { type AskedPeriod, askInParts } from '~/kit/report/ask-in-parts';
import { type ShownQuery, shownQuery } from '~/kit/report/report-answer';
import { booksQuery } from '~/runtime/books/call-books';
import { signedBalance } from '../../ledgers/ledger-answers';
import type { MoneyBookKind, MoneyFigures } from './kinds';

// From the engine's answers to the lines of a book.

export interface MoneyBookLine {
  date: string;
  ref: string;
  type: string;
  /** The account on the other side. */
  account: string;
  accountId: string;
  narration: string;
  cheque: string;
  subaccount: string;
  figures: Partial<MoneyFigures>;
  voucherId: string;
  invoiceId: string;
}

export interface MoneyBookSource {
  /** Above zero in debit; a book without balances has none. */
  opening?: number;
  lines: readonly MoneyBookLine[];
  /** Of the books of one account. */
  accountId?: string;
  accountName?: string;
  /** Closing by the book less that of the ledger. */
  difference?: number;
}

interface BookChoice extends AskedPeriod {
  account: string;
}

export function moneyBookQuery(kind: MoneyBookKind, choice: BookChoice): ShownQuery<MoneyBookSource> {
  return {
    queryKey: bookQuery(kind, choice).queryKey,
    queryFn: async asking =>
      joinSources(await askInParts(choice, part => bookQuery(kind, { ...choice, ...part }).queryFn(asking))),
  };
}

/** The first of them opens the book. */
function joinSources(sources: readonly MoneyBookSource[]): MoneyBookSource {
  const difference = sources.reduce((sum, source) => sum + (source.difference ?? 0), 0);
  return {
    ...sources[0],
    lines: sources.flatMap(({ lines }) => lines),
    difference: roundToPaise(difference),
  };
}

function bookQuery(kind: MoneyBookKind, { account, ...period }: BookChoice): ShownQuery<MoneyBookSource> {
  const query = { ...period, ...(account && { account }) };
  const dayBook = (variant: DayBookVariant) =>
    shownQuery(booksQuery(getFourColumnDayBook, { query: { ...period, variant } }), ({ data }) =>
      readFourColumnDayBook(data),
    );
  switch (kind) {
    case 'cash':
      return shownQuery(booksQuery(getCashBook, { query }), ({ data }) => readCashBook(data));
    case 'bank':
      return shownQuery(booksQuery(getBankBook, { query }), ({ data }) => readBankBook(data));
    case 'journal':
      return shownQuery(booksQuery(getJournalBook, { query: { ...period, class: 'journals' } }), ({ data }) =>
        readJournalBook(data.rows),
      );
    case 'four':
      return dayBook('standard');
    case 'cashday':
      return dayBook('cash');
    case 'bills':
      return dayBook('bills');
  }
}

export function readCashBook(book: CashBook): MoneyBookSource {
  return {
    opening: openingOf(book),
    lines: book.entries.map(entry => ({
      ...readLine(entry),
      cheque: bookChequeText(entry.cheque_number, entry.cheque_date),
      figures: { receipt: entry.receipt, payment: entry.payment },
    })),
    accountId: book.account_id,
    accountName: book.account_name,
    difference: book.reconciliation_difference,
  };
}

export function readBankBook(book: BankBook): MoneyBookSource {
  return {
    opening: openingOf(book),
    lines: book.entries.map(entry => ({
      date: entry.date,
      ref: entry.voucher_number,
      type: entry.voucher_type,
      account: entry.particulars,
      accountId: '',
      narration: entry.narration,
      cheque: bookChequeText(entry.cheque_number, entry.cheque_date),
      subaccount: '',
      figures: { debit: entry.deposit, credit: entry.withdrawal },
      voucherId: entry.voucher_id,
      invoiceId: entry.invoice_id,
    })),
    accountId: book.account_id,
    accountName: book.account_name,
  };
}

export function readFourColumnDayBook(book: FourColumnDayBook): MoneyBookSource {
  return {
    ...(book.show_cash_balances && { opening: openingOf(book) }),
    lines: book.days.flatMap(({ entries }) =>
      entries.map(entry => {
        const { receipt, credit, debit, payment } = entry;
        return { ...readLine(entry), cheque: '', figures: { receipt, credit, debit, payment } };
      }),
    ),
  };
}

export function readJournalBook(rows: readonly JournalBookRow[]): MoneyBookSource {
  return {
    lines: rows.map(row => ({
      date: row.date,
      ref: row.voucher_number,
      type: 'JV',
      account: row.account_name,
      accountId: row.account_id,
      narration: row.narration,
      cheque: '',
      subaccount: row.subaccount_name,
      figures: { credit: row.credit, debit: row.debit },
      voucherId: row.voucher_id,
      invoiceId: '',
    })),
  };
}

function readLine(entry: AnsweredLine): Omit<MoneyBookLine, 'cheque' | 'figures'> {
  return {
    date: entry.date,
    ref: entry.invoice_no || entry.voucher_number || entry.voucher_reference,
    type: entry.voucher_type,
    account: entry.account_name,
    accountId: entry.account_id,
    narration: entry.narration,
    subaccount: '',
    voucherId: entry.voucher_id,
    invoiceId: entry.invoice_id,
  };
}

function openingOf({ opening_balance, opening_balance_is_credit }: OpeningBalance): number {
  return signedBalance(opening_balance, opening_balance_is_credit);
}

export function bookChequeText(number: string, date: string): string {
  return [number.trim(), formatDate(date)].filter(Boolean).join(' ');
}
