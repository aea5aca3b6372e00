/*
 * Reads the register's bills from the books, with the period split into parts by `daysInParts`.
 * `listedDocuments` returns a query for the screen to run; `ratedDocuments` runs its own at once
 * and returns the promise.
 */
import {
  type RatedDocumentRow,
  readDocumentRegister,
  readRatedDocuments,
} from '@zarvo/native-contract/books/documents/document-register';
import { type AskedPeriod, daysInParts } from '~/kit/report/ask-in-parts';
import type { ShownQuery } from '~/kit/report/report-answer';
import { booksQuery } from '~/runtime/books/call-books';
import type { RegisterRow } from './model';

interface DocumentChoice extends AskedPeriod {
  types: string;
}

export function listedDocuments(
  { types, ...period }: DocumentChoice,
  changed: boolean,
): ShownQuery<RegisterRow[]> {
  // Goes into both the key and the request, so bills and changes never share an answer.
  const choice = { types, changed: changed ? 'true' : '' };
  return daysInParts([readDocumentRegister.path, choice], period, part =>
    booksQuery(readDocumentRegister, { query: { ...part, ...choice } }),
  );
}

export function ratedDocuments({ types, ...period }: DocumentChoice): Promise<RatedDocumentRow[]> {
  return daysInParts([readRatedDocuments.path, types], period, part =>
    booksQuery(readRatedDocuments, { query: { ...part, types } }),
  ).queryFn();
}
