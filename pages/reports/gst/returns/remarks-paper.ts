/*
 * Lays out the remarks on a month as one printed table. Headings and documents share a single list
 * of rows and are told apart by type alone: a string is a remark, an object is a document. A
 * remark with two documents followed by one with none gives four rows: text, document, document,
 * text.
 */
import type { FilingRemark } from '@zarvo/native-contract/books/reports/gst/gstr-1';
import { formatDate } from '@zarvo/values/format';
import { formatFixedAmount } from '~/kit/figures/formats';
import type { PrintColumn, ReportPrintModel } from '~/kit/report/print/print-model';

type Document = FilingRemark['documents'][number];
type Row = string | Document;

/** The paper of the remarks, each as a heading over all its documents. */
export function remarksPaper(month: string, remarks: readonly FilingRemark[]): ReportPrintModel<Row> {
  return {
    title: 'Before you file this month',
    footer: 'GSTR-1 before filing',
    lines: [{ label: month }],
    columns: [
      column('number', 'Number', 'code', ({ number }) => number),
      column('date', 'Date', 'code', ({ date }) => formatDate(date)),
      { ...column('party', 'Party', 'text', ({ party }) => party), fill: true, minEm: 9 },
      column('gstin', 'GSTIN', 'code', ({ gstin }) => gstin),
      column('value', 'Value', 'figure', ({ value }) => formatFixedAmount(value)),
      column('taxable', 'Taxable', 'figure', ({ taxable }) => formatFixedAmount(taxable)),
      column('tax', 'Tax', 'figure', ({ tax }) => formatFixedAmount(tax)),
    ],
    rows: remarks.flatMap(({ text, documents }): Row[] => [text, ...documents]),
    // Undefined marks a row as a document, to be printed through the columns.
    groupLabel: row => (typeof row === 'string' ? row : undefined),
    groupWide: () => true,
  };
}

/**
 * Wraps a reader of documents so that it can meet every row; a heading gives an empty cell instead
 * of reaching `value`.
 */
function column(
  key: string,
  title: string,
  kind: PrintColumn['kind'],
  value: (document: Document) => string,
): PrintColumn<Row> {
  return { key, title, kind, value: row => (typeof row === 'string' ? '' : value(row)) };
}
