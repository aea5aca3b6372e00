/*
 * Creates, changes and deletes number series and keeps two documents of one kind from getting the
 * same number. A series is written first and then checked by queries that take its id, so they see
 * the text, key and book as saved. A refusal therefore comes after the write, and the change must
 * not be kept once one is thrown. Changing the kind of a book uses two of these checks again for
 * its series.
 */
import {
  type BookSeries,
  type BookSeriesFields,
  isFiledKind,
} from '@zarvo/native-contract/books/document-books/document-books';
import { type BooksDatabase, row, values } from '@zarvo/service/database';
import { Refusal } from '@zarvo/service/refusal';
import { seriesProblem } from '@zarvo/values/document-number';
import { companyValue } from '../company-value';
import type { Change } from '../writing/change';
import { listSeries } from './list-books';

export function createSeries(
  change: Change,
  { book, voucher_book, ...fields }: BookSeriesFields & { book: string; voucher_book: string },
): string {
  // Exactly one of the two must be named: the comparison holds when both are empty and when both
  // are given.
  if (!book === !voucher_book) throw new Refusal(400, 'Choose the book of this series.');
  const id = change.insert('document_series', {
    ...fields,
    transaction_type: book || null,
    accounting_transaction_type: voucher_book || null,
  });
  // The checks need the row with its book, so they cannot come before the insert.
  refuseTakenText(change.database, id);
  refuseUnfiledText(change.database, id);
  refuseStrayKey(change.database, id);
  takeFooterLines(change, id);
  return id;
}

/** Bills of one book print the same lines at their foot, whichever series numbers them. */
function takeFooterLines(change: Change, id: string): void {
  // Takes the lines from the oldest other series of the book. Voucher series have no transaction
  // type, and null never joins to null, so they get none.
  const messages = values<string>(
    change.database,
    `SELECT message FROM footer_message_series WHERE series = (
       SELECT other.id FROM document_series own JOIN document_series other USING (transaction_type)
       WHERE own.id = ? AND other.id <> own.id ORDER BY other.rowid LIMIT 1)`,
    id,
  );
  for (const message of messages) change.insert('footer_message_series', { message, series: id });
}

export function updateSeries(change: Change, id: string, fields: BookSeriesFields): void {
  const saved = findSeries(change.database, id);
  // A next number equal to the last one used would give it out twice: after 7, the lowest allowed
  // is 8.
  if (fields.current_number <= saved.last_number) {
    const name = fields.series || 'this series';
    throw new Refusal(
      400,
      `The next number of ${name} must be after ${saved.last_number}, the last number used.`,
    );
  }
  change.update('document_series', id, { ...fields });
  // An unchanged text is not judged again, so the next number of an old series can be set even if
  // its text would be refused today.
  if (fields.series !== saved.series) {
    refuseTakenText(change.database, id);
    refuseUnfiledText(change.database, id);
  }
  // Checked at every update, since the key can change while the text stays.
  refuseStrayKey(change.database, id);
}

export function removeSeries(change: Change, id: string): void {
  const { series, documents } = findSeries(change.database, id);
  if (documents) {
    const count = documents === 1 ? '1 document' : `${documents} documents`;
    throw new Refusal(400, `${series || 'This series'} has ${count} and cannot be deleted.`);
  }
  refuseCancelledNumbers(change.database, id, series);
  // The footer lines that point to the series go before the series itself.
  change.deleteWhere('footer_message_series', { series: id });
  change.delete('document_series', id);
}

/** The GST return tells of the numbers of deleted documents as cancelled, by their series. */
function refuseCancelledNumbers(database: BooksDatabase, id: string, name: string): void {
  // Without a GSTIN there is no return in which the numbers could stand.
  if (!companyValue(database, 'gstin')) return;
  // The deleted documents are kept as JSON, and their kind and series are read out of it. One of a
  // filed kind is enough to hold the series.
  const kinds = values<string>(
    database,
    `SELECT document ->> 'invoice_type' FROM altered_invoices
     WHERE status = 'D' AND document ->> 'document_series' = ?`,
    id,
  );
  if (!kinds.some(isFiledKind)) return;
  throw new Refusal(
    400,
    `${name || 'This series'} cannot be deleted: its deleted documents stand in the GST return as cancelled numbers.`,
  );
}

/**
 * Gives each series its kinds as a JSON array, so that both sorts of book compare alike: a bill
 * book has one kind, such as ["SIN"], a voucher book its whole list. A condition can be added
 * behind it.
 */
const KINDS = `
  SELECT document_series.id, series, iif(invoice_type IS NULL, voucher_types, json_array(invoice_type)) AS kinds
  FROM document_series
  LEFT JOIN transaction_types ON transaction_types.id = transaction_type
  LEFT JOIN accounting_transaction_types ON accounting_transaction_types.id = accounting_transaction_type`;

/** The texts that numbers of documents begin with, also where their series has been renamed since. */
const NUMBERED = `
  SELECT document_series AS id, series, json_array(invoice_type) AS kinds FROM invoice_master
  UNION SELECT document_series, series, json_array(voucher_type) FROM journal_master WHERE invoice IS NULL`;

/** Whether the longer text is the shorter one, with digits at the most behind it. */
const goesOnInDigits = (shorter: string, longer: string) => `
  (substr(${longer}, 1, length(${shorter})) = ${shorter} COLLATE NOCASE
   AND substr(${longer}, length(${shorter}) + 1) NOT GLOB '*[^0-9]*')`;

/**
 * Two documents of one kind would otherwise get one number: with the series "A" and "A1", A11 is the eleventh of the
 * one and the first of the other.
 */
export function refuseTakenText(database: BooksDatabase, id: string): void {
  // Compares the series with all others, by their present texts and by those on their documents.
  // Either text may be the longer, so both directions are tried. "S" and "S1" clash, while "S" and
  // "S-" do not, as the rest is no digit; equal texts leave an empty rest and clash too. The kinds
  // must overlap. An equal text sorts first, so the plainer message wins.
  const taken = row<{ series: string; isSame: number }>(
    database,
    `WITH own AS (${KINDS} WHERE document_series.id = @id), others AS (${KINDS} UNION ${NUMBERED})
     SELECT others.series, others.series = own.series COLLATE NOCASE AS isSame
     FROM own JOIN others ON others.id <> own.id
     WHERE (${goesOnInDigits('own.series', 'others.series')} OR ${goesOnInDigits('others.series', 'own.series')})
       AND EXISTS (SELECT value FROM json_each(own.kinds) INTERSECT SELECT value FROM json_each(others.kinds))
     ORDER BY isSame DESC`,
    { id },
  );
  if (!taken) return;
  throw new Refusal(
    400,
    taken.isSame
      ? `Another book of this kind already has the series "${taken.series}".`
      : `Its numbers could be those of the series "${taken.series}": end it with a character such as "-".`,
  );
}

/** An old series may stay as it is: its next number is told of where it is given. */
export function refuseUnfiledText(database: BooksDatabase, id: string): void {
  const saved = row<{ series: string; kind: string }>(
    database,
    `SELECT series, invoice_type AS kind FROM document_series
     JOIN transaction_types ON transaction_types.id = transaction_type WHERE document_series.id = ?`,
    id,
  );
  // The inner join finds no row for a voucher series, so its text is not judged here.
  const problem = saved && isFiledKind(saved.kind) && seriesProblem(saved.series);
  if (problem) throw new Refusal(400, problem);
}

function refuseStrayKey(database: BooksDatabase, id: string): void {
  // IS NOT also holds for null, so a voucher series, which has no invoice type, may not have a key
  // either.
  const stray = row(
    database,
    `SELECT 1 FROM document_series LEFT JOIN transaction_types ON transaction_types.id = transaction_type
     WHERE document_series.id = ? AND multi_key <> '' AND invoice_type IS NOT 'SIN'`,
    id,
  );
  if (stray) throw new Refusal(400, 'Only the series of sale books have a multiple-bill key.');
}

function findSeries(database: BooksDatabase, id: string): BookSeries {
  // Goes through the full list because the callers need the document count and the last number,
  // which are worked out there and not stored in the series.
  const series = listSeries(database).find(one => one.id === id);
  if (!series) throw new Refusal(404, 'This series was deleted meanwhile. Choose another.');
  return series;
}
