/*
 * Brings the cash, bank, journal and day books into one shape, MoneyBookSource, so that the rest
 * of the program can treat them alike. moneyBookQuery asks for a period in parts, bookQuery picks
 * the call and the reader for the kind of book, and joinSources puts the parts together again.
 * Cash and day books wrap each entry in a DocumentLine, while bank and journal rows are copied
 * into plain objects.
 */
import { joined, recordsOfDays } from '@zarvo/native-contract/books/columns';
import { type BankBook, getBankBook } from '@zarvo/native-contract/books/reports/money/bank-book';
import {
  type CashBook,
  type CashBookEntry,
  getCashBook,
} from '@zarvo/native-contract/books/reports/money/cash-book';
import {
  type DayBookVariant,
  dayBookEntries,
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

// Makes a book's lines from the engine's answers.

export interface MoneyBookLine {
  date: string;
  ref: string;
  type: string;
  /** The name of the account on the other side. */
  account: string;
  /**
   * Empty in the bank book, whose lines take the account's name from the particulars.
   */
  accountId: string;
  narration: string;
  cheque: string;
  /**
   * Filled by the journal; the other readers leave it empty.
   */
  subaccount: string;
  /**
   * Bank and journal lines have just debit and credit; a DocumentLine has all four figures.
   */
  figures: Partial<MoneyFigures>;
  voucherId: string;
  invoiceId: string;
}

export interface MoneyBookSource {
  /** The opening balance, above zero in debit; a book without balances has none. */
  opening?: number;
  /**
   * In the order of the answers, one part of the period after the other.
   */
  lines: readonly MoneyBookLine[];
  /** The id of the account, for a book of one. */
  accountId?: string;
  accountName?: string;
  /** What the book's closing balance has more than the ledger's. */
  difference?: number;
}

interface BookChoice extends AskedPeriod {
  account: string;
}

/**
 * The key is that of the whole choice although the question may go out in several parts, so the
 * joined book is kept as one result.
 */
export function moneyBookQuery(kind: MoneyBookKind, choice: BookChoice): ShownQuery<MoneyBookSource> {
  return {
    queryKey: bookQuery(kind, choice).queryKey,
    // The part is spread last, so its dates replace those of the whole period while the account
    // stays.
    queryFn: async asking =>
      joinSources(await askInParts(choice, part => bookQuery(kind, { ...choice, ...part }).queryFn(asking))),
  };
}

/** Joins the parts of a book. The first of them has its opening. */
function joinSources(sources: readonly MoneyBookSource[]): MoneyBookSource {
  // A source without a difference counts as 0, so a joined bank book has 0 here and not undefined.
  const difference = sources.reduce((sum, source) => sum + (source.difference ?? 0), 0);
  // Opening and account come from the first source, so the sources must stay in order of time.
  // Rounding takes off what adding fractions leaves behind, as when 0.1 + 0.2 gives
  // 0.30000000000000004.
  return {
    ...sources[0],
    lines: joined(sources.map(({ lines }) => lines)),
    difference: roundToPaise(difference),
  };
}

/**
 * Splits the account from the period, because journals and day books are asked without one. For
 * cash and bank an empty account is left out of the query.
 */
function bookQuery(kind: MoneyBookKind, { account, ...period }: BookChoice): ShownQuery<MoneyBookSource> {
  const query = { ...period, ...(account && { account }) };
  const dayBook = (variant: DayBookVariant) =>
    shownQuery(booksQuery(getFourColumnDayBook, { query: { ...period, variant } }), ({ data }) =>
      readFourColumnDayBook(data),
    );
  // There is no default, so a new kind of book needs a case of its own here.
  switch (kind) {
    case 'cash':
      return shownQuery(booksQuery(getCashBook, { query }), ({ data }) => readCashBook(data));
    case 'bank':
      return shownQuery(booksQuery(getBankBook, { query }), ({ data }) => readBankBook(data));
    case 'journal':
      return shownQuery(booksQuery(getJournalBook, { query: { ...period, class: 'journals' } }), ({ data }) =>
        readJournalBook(recordsOfDays(data.rows)),
      );
    case 'four':
      return dayBook('standard');
    case 'cashday':
      return dayBook('cash');
    case 'bills':
      return dayBook('bills');
  }
}

/**
 * Figures and cheque fields are optional because not every entry has them; the getters below fill
 * the gaps.
 */
type DocumentEntry = AnsweredLine &
  Partial<MoneyFigures & Pick<CashBookEntry, 'cheque_number' | 'cheque_date'>>;

/**
 * A line of the book. It reads what it tells when that is asked for: of a year's 150,000 lines few are ever in view.
 */
class DocumentLine implements MoneyBookLine {
  readonly subaccount = '';

  /**
   * The entry is kept, not copied, so a later change to it would show in the line. Apart from
   * subaccount, what a line tells comes from getters on the class: spreading a line into a new
   * object would lose them.
   */
  constructor(private readonly entry: DocumentEntry) {}

  get date() {
    return this.entry.date;
  }
  get ref() {
    const { invoice_no, voucher_number, voucher_reference } = this.entry;
    // Takes the first that is not empty: without an invoice number, a voucher numbered 12 reads
    // 12.
    return invoice_no || voucher_number || voucher_reference;
  }
  get type() {
    return this.entry.voucher_type;
  }
  get account() {
    return this.entry.account_name;
  }
  get accountId() {
    return this.entry.account_id;
  }
  get narration() {
    return this.entry.narration;
  }
  get cheque() {
    const { cheque_number = '', cheque_date = '' } = this.entry;
    // With neither number nor date the text is empty, and no formatting is done.
    return cheque_number || cheque_date ? bookChequeText(cheque_number, cheque_date) : '';
  }
  get figures() {
    // Missing figures read as 0. Each read makes a new object, so two reads are equal in content
    // but not the same object.
    const { receipt = 0, credit = 0, debit = 0, payment = 0 } = this.entry;
    return { receipt, credit, debit, payment };
  }
  get voucherId() {
    return this.entry.voucher_id;
  }
  get invoiceId() {
    return this.entry.invoice_id;
  }
}

/**
 * The entries come packed by day, and recordsOfDays opens them into single records. Of the
 * readers, this one alone passes on a difference.
 */
export function readCashBook(book: CashBook): MoneyBookSource {
  return {
    opening: openingOf(book),
    lines: recordsOfDays(book.entries).map(entry => new DocumentLine(entry)),
    accountId: book.account_id,
    accountName: book.account_name,
    difference: book.reconciliation_difference,
  };
}

/**
 * A deposit raises the balance of the bank account and so stands as debit; a withdrawal stands as
 * credit.
 */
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

/**
 * Spreading false adds nothing, so a book that shows no cash balances has no opening at all, which
 * is not the same as an opening of 0.
 */
export function readFourColumnDayBook(book: FourColumnDayBook): MoneyBookSource {
  return {
    ...(book.show_cash_balances && { opening: openingOf(book) }),
    lines: dayBookEntries(book).map(entry => new DocumentLine(entry)),
  };
}

/**
 * Expects rows already unpacked from their days, which bookQuery does. There is no opening, and
 * each line has the fixed type JV.
 */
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

/**
 * Folds the amount and its credit flag into one number, above zero in debit.
 */
function openingOf({ opening_balance, opening_balance_is_credit }: OpeningBalance): number {
  return signedBalance(opening_balance, opening_balance_is_credit);
}

/**
 * Empty parts are dropped before joining, so a cheque without a number shows its date with no
 * space in front.
 */
export function bookChequeText(number: string, date: string): string {
  return [number.trim(), formatDate(date)].filter(Boolean).join(' ');
}
