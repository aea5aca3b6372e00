import type { InvoiceSeriesEntry } from '@zarvo/native-contract/books/reports/gst/invoice-series-status';
import { type BooksDatabase, rows } from '@zarvo/service/database';
import { isPortalNumber } from '@zarvo/values/document-number';
import { GST_DATE } from '../../figures/gst-lines';
import { type Period, yearBounds } from '../../figures/year-bounds';
import type { InvoiceType } from '../../schema/invoice-type';
import { groupRows } from './group-rows';

interface NumberedDocument {
  document_series: string;
  invoice_type: InvoiceType;
  /** The series' text when the document was numbered. */
  series: string;
  book: string;
  number: number;
  /** In place of the series' own number; only other sales have one. */
  typed_number: string;
  is_deleted: 0 | 1;
}

/** Numbers one after the other that a series gave to documents of a period. */
export interface IssuedRange {
  invoice_type: InvoiceType;
  document_series: string;
  /** What the numbers begin with, and the bill book. */
  series: string;
  book: string;
  first: number;
  last: number;
  from: string;
  to: string;
  total: number;
  /** Of them those whose documents were deleted. */
  cancelled: number;
}

const PRESENT = `
  SELECT id, invoice_type, document_series, series, series_number, invoice_number, date, invoice_date, 0 AS is_deleted
  FROM invoice_master`;
const IS_ASKED = `${GST_DATE} BETWEEN @start AND @end`;
/**
 * A deleted number that is given again was not cancelled. Somebody may set a series back; the number of an other sale
 * is typed, and may be that of a bill.
 */
const DELETED = `
  SELECT invoice_id, ${['invoice_type', 'document_series', 'series', 'series_number', 'invoice_number']
    .map(field => `document ->> '${field}'`)
    .join(', ')},
    coalesce(nullif(document ->> 'posting_date', ''), document ->> 'invoice_date'), document ->> 'invoice_date', 1
  FROM altered_invoices WHERE status = 'D' AND NOT EXISTS (
    SELECT 1 FROM invoice_master given
    WHERE given.document_series = document ->> 'document_series' AND given.series_number = document ->> 'series_number')
  AND CASE document ->> 'invoice_type'
    WHEN 'SIN' THEN upper(document ->> 'invoice_number') NOT IN (
      SELECT upper(invoice_number) FROM invoice_master WHERE invoice_type = 'OSL')
    WHEN 'OSL' THEN NOT EXISTS (
      SELECT 1 FROM invoice_master WHERE invoice_type IN ('SIN', 'OSL') AND upper(invoice_number) = upper(document ->> 'invoice_number'))
    ELSE true END`;

const DOCUMENTS = `${PRESENT} UNION ALL ${DELETED}`;

/** All documents of the period whose series numbered a wanted one in it, by book, series and number. */
function numberedDocuments(database: BooksDatabase, period: Period, wanted: string): NumberedDocument[] {
  return rows(
    database,
    `WITH asked AS MATERIALIZED (SELECT * FROM (${DOCUMENTS}) WHERE ${IS_ASKED})
     SELECT document_series, bill.invoice_type, bill.series, description AS book, series_number AS number, is_deleted,
       iif(bill.invoice_type = 'OSL' AND invoice_number <> bill.series || series_number, invoice_number, '') AS typed_number
     FROM asked bill
     JOIN document_series ON document_series.id = document_series
     JOIN transaction_types book ON book.id = transaction_type
     WHERE document_series IN (SELECT document_series FROM asked GROUP BY document_series HAVING max(${wanted}))
     ORDER BY description, document_series.series, document_series, series_number`,
    { ...period, yearStart: yearBounds(database).start, purchaseDate: 'posting' },
  );
}

/** Of sales, sales returns, and credit notes for goods: the same ranges that the return tells. */
export function invoiceSeriesStatus(database: BooksDatabase, period: Period): InvoiceSeriesEntry[] {
  const ranges = issuedRanges(
    database,
    period,
    `(invoice_type IN ('SIN', 'SR') OR invoice_type = 'CNI' AND EXISTS (
       SELECT 1 FROM invoice_items WHERE invoice = asked.id AND line_type = 'ITEM' AND product_id IS NOT NULL))`,
  );
  return ranges.map(({ document_series, series, book, first, last, total, cancelled }) => ({
    document_series_id: document_series,
    series,
    description: book,
    min_series_number: first,
    max_series_number: last,
    span: total,
    missing_count: cancelled,
    used_count: total - cancelled,
  }));
}

/**
 * What the return tells of issued documents. Only a deleted document is a cancelled one: a number that none bore, or
 * one of another month, ends the range, and another begins behind it.
 */
export function issuedRanges(
  database: BooksDatabase,
  period: Period,
  wanted = "invoice_type IN ('SIN', 'OSL', 'DNI', 'CNI', 'SR')",
): IssuedRange[] {
  const documents = numberedDocuments(database, period, wanted);
  const typed = documents.filter(({ typed_number }) => typed_number).filter(isToldFirst);
  const numbered = documents.filter(({ typed_number }) => !typed_number);
  return [
    ...groupRows(numbered, ({ document_series, series }) => `${document_series} ${series}`).flatMap(rangesOf),
    ...typed.map(({ typed_number, ...document }) =>
      rangeOf([document], { from: typed_number, to: typed_number }),
    ),
  ];
}

/** A typed number may be deleted several times, but is cancelled once. */
function isToldFirst(
  { typed_number, is_deleted }: NumberedDocument,
  place: number,
  typed: readonly NumberedDocument[],
): boolean {
  const number = typed_number.toUpperCase();
  return !is_deleted || typed.findIndex(other => other.typed_number.toUpperCase() === number) === place;
}

type Numbered = Omit<NumberedDocument, 'typed_number'>;

function rangesOf(documents: readonly Numbered[]): IssuedRange[] {
  const ranges: [Numbered, ...Numbered[]][] = [];
  for (const document of documents) {
    const range = ranges.at(-1);
    const last = range?.at(-1);
    // A number that was given again and deleted again stands there twice.
    if (last?.number === document.number) continue;
    const goesOn = last?.number === document.number - 1 && isTaken(last) === isTaken(document);
    if (range && goesOn) range.push(document);
    else ranges.push([document]);
  }
  return ranges.map(range => rangeOf(range));
}

/** A long series outgrows what the portal takes, and only the numbers before that can be told. */
function isTaken({ series, number }: Numbered): boolean {
  return isPortalNumber(`${series}${number}`);
}

function rangeOf(
  documents: readonly [Numbered, ...Numbered[]],
  typed?: Pick<IssuedRange, 'from' | 'to'>,
): IssuedRange {
  const [{ invoice_type, document_series, series, book, number: first }] = documents;
  const last = first + documents.length - 1;
  return {
    ...{ invoice_type, document_series, series, book, first, last },
    from: `${series}${first}`,
    to: `${series}${last}`,
    ...typed,
    total: documents.length,
    cancelled: documents.filter(({ is_deleted }) => is_deleted).length,
  };
}
