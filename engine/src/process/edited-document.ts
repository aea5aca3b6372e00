import { isDeepStrictEqual } from 'node:util';
import {
  DOCUMENT_CHANGED,
  DOCUMENT_CHANGED_SENTENCE,
} from '@zarvo/native-contract/books/entry-drafts/finished-draft';
import type { BooksDatabase } from '@zarvo/service/database';
import { Refusal } from '@zarvo/service/refusal';
import { readJson } from '@zarvo/values/read-json';
import { readInvoice } from '../documents/saved-invoice';
import type { FinishedDraft } from '../entry-drafts/drafts';
import { readVoucher } from '../vouchers/read-voucher';

/**
 * Refuses the save of an edit whose document is no longer as the edit found it. Pages look themselves before they send
 * the edit, but only here can no other save come in between.
 */
export function refuseChangedDocument(
  database: BooksDatabase,
  { family, document_id, source }: FinishedDraft,
): void {
  if (source === null) return;
  const read = family === 'voucher' ? readVoucher : readInvoice;
  const saved = JSON.stringify(read(database, document_id));
  if (isDeepStrictEqual(readJson(saved), readJson(source))) return;
  throw new Refusal(409, DOCUMENT_CHANGED_SENTENCE, DOCUMENT_CHANGED);
}
