import type { InvoiceSeriesEntry } from '@zarvo/native-contract/books/reports/gst/invoice-series-status';
import { type BooksDatabase, rows } from '@zarvo/service/database';
import { GST_DATE } from '../../figures/gst-lines';
import { type Period, yearBounds } from '../../figures/year-bounds';
import type { InvoiceType } from '../../schema/invoice-type';
import { groupRows } from './group-rows';

interface NumberedDocument {
  document_series: string;
  invoice_type: InvoiceType;
  /** The series' text now, and when the document was numbered. */
  name: string;
  series: string;
  book: string;
  number: number;
  /** In place of the series' own number; only other sales have one. */
  typed_number: string;
  /** Whether the document counts in the period. */
  is_asked: 0 | 1;
  is_deleted: 0 | 1;
}

/** Numbers one after the other that a series gave in a period. */
export interface IssuedRange {
  invoice_type: InvoiceType;
  from: string;
  to: string;
  total: number;
  /** Of them those that no document bears. */
  cancelled: number;
}

const DOCUMENTS = `
  SELECT id, invoice_type, document_series, series, series_number, invoice_number, date, invoice_date, 0 AS is_deleted
  FROM invoice_master`;
const IS_ASKED = `${GST_DATE} BETWEEN @start AND @end`;
/** Their numbers are given again only where somebody sets a series back. */
const DELETED = `
  SELECT invoice_id, ${['invoice_type', 'document_series', 'series', 'series_number', 'invoice_number']
    .map(field => `document ->> '${field}'`)
    .join(', ')},
    coalesce(nullif(document ->> 'posting_date', ''), document ->> 'invoice_date'), document ->> 'invoice_date', 1
  FROM altered_invoices WHERE status = 'D' AND NOT EXISTS (
    SELECT 1 FROM invoice_master given
    WHERE given.document_series = document ->> 'document_series' AND given.series_number = document ->> 'series_number')`;

/**
 * Of each series that numbered a wanted document in the period all documents from its first number in it to its last,
 * by book, series and number.
 */
function numberedDocuments(
  database: BooksDatabase,
  period: Period,
  wanted: string,
  documents = DOCUMENTS,
): NumberedDocument[] {
  return rows(
    database,
    `WITH asked AS MATERIALIZED (
       SELECT document_series AS id, min(series_number) AS first, max(series_number) AS last
       FROM (${documents}) WHERE ${IS_ASKED} GROUP BY document_series HAVING max(${wanted}))
     SELECT document_series, bill.invoice_type, document_series.series AS name, bill.series, description AS book,
       series_number AS number, is_asked, is_deleted,
       iif(bill.invoice_type = 'OSL' AND invoice_number <> bill.series || series_number, invoice_number, '') AS typed_number
     FROM asked
     CROSS JOIN (SELECT *, ${IS_ASKED} AS is_asked FROM (${documents})) bill ON document_series = asked.id AND series_number BETWEEN first AND last
     JOIN document_series ON document_series.id = document_series
     JOIN transaction_types book ON book.id = transaction_type
     ORDER BY description, name, document_series, series_number`,
    { ...period, yearStart: yearBounds(database).start, purchaseDate: 'posting' },
  );
}

/** Of sales, sales returns, and credit notes for goods. */
export function invoiceSeriesStatus(database: BooksDatabase, period: Period): InvoiceSeriesEntry[] {
  const documents = numberedDocuments(
    database,
    period,
    `(invoice_type IN ('SIN', 'SR') OR invoice_type = 'CNI' AND EXISTS (
       SELECT 1 FROM invoice_items WHERE invoice = id AND line_type = 'ITEM' AND product_id IS NOT NULL))`,
  );
  return groupRows(documents, ({ document_series }) => document_series).map(series => {
    const [{ document_series, name, book }] = series;
    const { first, last, asked, others } = numbersOf(series);
    const span = last - first + 1;
    return {
      document_series_id: document_series,
      series: name,
      description: book,
      min_series_number: first,
      max_series_number: last,
      span,
      missing_count: span - asked.length - others.length,
      used_count: asked.length,
    };
  });
}

/**
 * What the return tells of issued documents. A number that a bill of another month bears isn't cancelled: the range
 * ends before it, and another begins behind it.
 */
export function issuedRanges(database: BooksDatabase, period: Period): IssuedRange[] {
  const documents = numberedDocuments(
    database,
    period,
    "invoice_type IN ('SIN', 'OSL', 'DNI', 'CNI', 'SR')",
    `${DOCUMENTS} UNION ALL ${DELETED}`,
  );
  const typed = documents.filter(({ is_asked, typed_number }) => is_asked && typed_number);
  const numbered = documents.map(document =>
    document.typed_number ? { ...document, is_asked: 0 as const } : document,
  );
  return [
    ...groupRows(numbered, ({ document_series, series }) => `${document_series} ${series}`).flatMap(rangesOf),
    ...typed.map(({ invoice_type, typed_number, is_deleted }) => {
      return { invoice_type, from: typed_number, to: typed_number, total: 1, cancelled: is_deleted };
    }),
  ];
}

function rangesOf(documents: readonly [NumberedDocument, ...NumberedDocument[]]): IssuedRange[] {
  const [{ invoice_type, series }] = documents;
  const { first, last, asked, others } = numbersOf(documents);
  if (!asked.length) return [];
  const deleted = new Set(documents.filter(({ is_deleted }) => is_deleted).map(({ number }) => number));
  const ends = [...others, last + 1];
  return ends.flatMap((end, index) => {
    const start = index === 0 ? first : (ends[index - 1] ?? 0) + 1;
    if (start >= end) return [];
    const used = asked.filter(number => number >= start && number < end && !deleted.has(number)).length;
    const total = end - start;
    return {
      invoice_type,
      from: `${series}${start}`,
      to: `${series}${end - 1}`,
      total,
      cancelled: total - used,
    };
  });
}

/** The numbers of the period's documents, and those between them that documents of other periods bear. */
function numbersOf(series: readonly NumberedDocument[]) {
  const asked = series.filter(({ is_asked }) => is_asked).map(({ number }) => number);
  const [first = 0, last = 0] = [asked[0], asked.at(-1)];
  const others = series
    .filter(({ is_asked, number }) => !is_asked && number > first && number < last)
    .map(({ number }) => number);
  return { first, last, asked, others };
}
