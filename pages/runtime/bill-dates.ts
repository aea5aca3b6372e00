import { laterDate } from '@zarvo/values/calendar-date';
import { workingDate } from './working-date';

// How the dates of a bill or note under entry hang together. Dates are YYYY-MM-DD.

interface BillDates {
  invoice_date: string;
  /** When an inward bill was received: the day it enters the books. */
  posting_date: string;
  due_date: string;
  delivery_date: string;
}

export function receivedDateDefault(inward: boolean, saved?: string | null): string | undefined {
  if (!inward) return undefined;
  return saved?.slice(0, 10) || workingDate();
}

interface TypedDates {
  invoice_date?: string;
  posting_date?: string | undefined;
}

/** The date of a party's paper goes along with the day on which it came, also when that is corrected, until it is typed. */
export class PaperDate {
  #follows = false;

  /** Changes the typed dates of an entry by `write`; `read` answers the paper's date. */
  change<Dates extends TypedDates>(typed: Dates, read: () => string, write: (dates: Dates) => void): void {
    const before = read();
    const { posting_date: received } = typed;
    const [invoice_date] = this.#follows && received ? [received, workingDate()].sort() : [];
    write(invoice_date ? { invoice_date, ...typed } : typed);
    this.#follows = typed.invoice_date === undefined && (this.#follows || read() !== before);
  }
}

/** After a change of the working date, moves those dates along that still stand on the old one. */
export function followWorkingDate<Header extends BillDates>(
  header: Header,
  previous: string,
  next: string,
  inward = false,
): Header {
  const invoiceMoves = header.invoice_date === previous;
  const postingMoves = header.posting_date === previous;
  if (!invoiceMoves && !postingMoves) return header;

  const invoiceDate = invoiceMoves ? next : header.invoice_date;
  const postingDate = postingMoves ? next : header.posting_date;
  const earliestDue = laterDate(invoiceDate, inward ? postingDate : null);
  const dueMoves = header.due_date === previous && (invoiceMoves || inward);
  return {
    ...header,
    invoice_date: invoiceDate,
    posting_date: postingDate,
    due_date: dueMoves ? next : laterDate(earliestDue, header.due_date),
    delivery_date: invoiceMoves && header.delivery_date === previous ? next : header.delivery_date,
  };
}
