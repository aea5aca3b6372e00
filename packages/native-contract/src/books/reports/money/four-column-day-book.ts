import * as z from 'zod/mini';
import { endpoint } from '../../../endpoint';
import type { Columns } from '../../columns';
import { type BillTable, placesOfBills } from '../lines/bill-table';
import { periodQuery } from '../report-query';
import type { MoneyBookLine, OpeningBalance } from './money-book-line';

const dayBookVariant = z.enum(['standard', 'cash', 'bills']);
export type DayBookVariant = z.infer<typeof dayBookVariant>;

/** Cash stands in `receipt` and `payment`, all else in `credit` and `debit`. */
interface DayBookAmounts {
  receipt: number;
  credit: number;
  debit: number;
  payment: number;
}

export interface DayBookEntry extends MoneyBookLine, DayBookAmounts {}

type OfPosting = 'date' | 'account_id' | 'account_name';

/** Its amounts are in paise. */
interface DayBookPosting extends DayBookAmounts {
  account_id: string;
  /** Empty where it is that of the document. */
  narration: string;
}

interface DayBookDay extends BillTable<Omit<MoneyBookLine, OfPosting>, DayBookPosting> {
  date: string;
  /** What the sales of the day came to, account by account: no document stands behind a line. */
  sales: Columns<DayBookPosting>;
}

/** The opening is that of all cash accounts together. */
export interface FourColumnDayBook extends OpeningBalance {
  show_cash_balances: boolean;
  account_names: readonly [id: string, name: string][];
  days: readonly DayBookDay[];
}

/** By date. Each reads its fields from the lists when they are asked for: a year has 150,000. */
export function dayBookEntries({ account_names, days }: FourColumnDayBook): DayBookEntry[] {
  const names = new Map(account_names);
  const entries: DayBookEntry[] = [];
  for (const day of days) {
    const { date, sales, bills, lines } = day;
    for (const place of sales.account_id.keys()) {
      entries.push(new ListedEntry(names, date, ALL_SALES, 0, sales, place));
    }
    placesOfBills(day).forEach((bill, place) => {
      entries.push(new ListedEntry(names, date, bills, bill, lines, place));
    });
  }
  return entries;
}

type Documents = Omit<DayBookDay['bills'], 'entry'>;

const ALL_SALES: Documents = {
  invoice_no: [''],
  voucher_number: [''],
  voucher_reference: [''],
  voucher_type: ['SIN'],
  narration: [''],
  voucher_id: [''],
  invoice_id: [''],
};

class ListedEntry implements DayBookEntry {
  // Fields that are private to the engine of the language take several times as long to make.
  constructor(
    private readonly names: ReadonlyMap<string, string>,
    readonly date: string,
    private readonly documents: Documents,
    private readonly documentAt: number,
    private readonly postings: Columns<DayBookPosting>,
    private readonly postingAt: number,
  ) {}

  get invoice_no() {
    return this.documents.invoice_no[this.documentAt] ?? '';
  }
  get voucher_number() {
    return this.documents.voucher_number[this.documentAt] ?? '';
  }
  get voucher_reference() {
    return this.documents.voucher_reference[this.documentAt] ?? '';
  }
  get voucher_type() {
    return this.documents.voucher_type[this.documentAt] ?? '';
  }
  get account_id() {
    return this.postings.account_id[this.postingAt] ?? '';
  }
  get account_name() {
    return this.names.get(this.account_id) ?? '';
  }
  get narration() {
    return this.postings.narration[this.postingAt] || (this.documents.narration[this.documentAt] ?? '');
  }
  get voucher_id() {
    return this.documents.voucher_id[this.documentAt] ?? '';
  }
  get invoice_id() {
    return this.documents.invoice_id[this.documentAt] ?? '';
  }
  get receipt() {
    return (this.postings.receipt[this.postingAt] ?? 0) / 100;
  }
  get credit() {
    return (this.postings.credit[this.postingAt] ?? 0) / 100;
  }
  get debit() {
    return (this.postings.debit[this.postingAt] ?? 0) / 100;
  }
  get payment() {
    return (this.postings.payment[this.postingAt] ?? 0) / 100;
  }
}

/** Every document, all but credit bills and notes that move no cash, or credit bills and notes alone. */
export const getFourColumnDayBook = endpoint('GET', '/api/zarvo/financial-reports/four-column-day-book', {
  query: z.object({ ...periodQuery, variant: z._default(dayBookVariant, 'standard') }),
}).answers<{ data: FourColumnDayBook }>();
