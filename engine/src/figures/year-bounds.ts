import type { BooksDatabase } from '@zarvo/service/database';
import { wrongField } from '@zarvo/service/refusal';
import { formatDate } from '@zarvo/values/format';
import { companyValue } from '../company-value';
import { type InvoiceType, isReceived } from '../schema/invoice-type';

/** The first and the last day of the financial year; a period holds both its days. */
export interface Period {
  start: string;
  end: string;
}

/** The period that a report is asked for. */
export function askedPeriod(query: { start_date: string; end_date: string }): Period {
  return { start: query.start_date, end: query.end_date };
}

export function yearBounds(database: BooksDatabase): Period {
  return { start: companyValue(database, 'fy_start_date'), end: companyValue(database, 'fy_end_date') };
}

interface DatedDocument {
  invoice_type: InvoiceType;
  invoice_date: string;
  posting_date: string;
}

/** The day on which the books take a document; the party's own date may lie before the year. */
export function bookDate(year: Period, document: DatedDocument): string {
  const date = isReceived(document.invoice_type) ? document.posting_date : document.invoice_date;
  return dateInYear(year, date);
}

/** For vouchers and stock documents, which have one date. Pages name its field `book_date`. */
export function dateInYear(year: Period, date: string): string {
  if (date < year.start || date > year.end) {
    throw wrongField(
      'book_date',
      `${formatDate(date) || 'The date'} is not in these books, which go from ${formatDate(year.start)} to ${formatDate(year.end)}.`,
    );
  }
  return date;
}
