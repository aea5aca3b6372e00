import type {
  EntryDraft,
  ListedEntryDraft,
  NewEntryDraft,
  StoredDraft,
  Typist,
} from '@zarvo/native-contract/books/entry-drafts/entry-drafts';
import {
  DRAFT_GONE,
  DRAFT_MAY_BE_LOST,
  type DraftRevision,
} from '@zarvo/native-contract/books/entry-drafts/finished-draft';
import { type BooksDatabase, row, rows, run, value } from '@zarvo/service/database';
import { Refusal } from '@zarvo/service/refusal';
import { localTimestamp } from '@zarvo/values/format';
import { originOf } from '../books-origin';

const LISTED = 'id, family, kind, document_id, number, party, lines, amount, opener, revision, updated';

type ListedRow = Omit<ListedEntryDraft, 'opener' | 'typist'> & { opener: string };
type DraftRow = ListedRow & { value: string; source: string | null };

export function isDraftTable(name: string): boolean {
  return name === 'entry_drafts';
}

/** All drafts, or those of one saved document. */
export function listDrafts(database: BooksDatabase, document?: string): ListedEntryDraft[] {
  const sql = `SELECT ${LISTED} FROM entry_drafts
    WHERE :document IS NULL OR document_id = :document ORDER BY updated DESC, rowid DESC`;
  const found = rows<ListedRow>(database, sql, { document: document ?? null });
  return found.map(row => ({ ...row, ...readOpener(row) }));
}

export function findDraft(database: BooksDatabase, id: string): EntryDraft {
  const sql = `SELECT ${LISTED}, value, source FROM entry_drafts WHERE id = ?`;
  const found = row<DraftRow>(database, sql, id);
  if (!found) throw missingDraft(database);
  const kept = keptMark(database, new Date(found.updated.replace(' ', 'T')));
  return { ...found, ...readOpener(found), value: JSON.parse(found.value), kept };
}

/** A main device that was killed comes back to the entry on its screen, which the books of its successor never had. */
function missingDraft(database: BooksDatabase): Refusal {
  const { lostAfter, hasMoved } = originOf(database);
  if (!hasMoved || Number.isNaN(lostAfter)) return new Refusal(404, 'This draft was finished or deleted.');
  return new Refusal(
    404,
    'That draft is not in these books. It was saved or deleted, or typed on the earlier main device after its last backup.',
    DRAFT_MAY_BE_LOST,
  );
}

/** Is given back by whoever types the draft, perhaps to books that have taken the place of these. */
function keptMark(database: BooksDatabase, at: Date): string {
  return `${at.getTime()}_${originOf(database).books}`;
}

/**
 * Whether a draft that was kept in the books before these is missing only because they come from an older backup. A copy
 * of it from that backup may be there, as nobody has touched it since.
 */
function isLost(database: BooksDatabase, id: string, kept: string): boolean {
  const [at, books] = kept.split('_');
  const origin = originOf(database);
  if (books === undefined || books === origin.books || !(Number(at) > origin.lostAfter)) return false;
  const sql = 'SELECT 1 FROM entry_drafts WHERE id = ? AND updated > ?';
  return !row(database, sql, id, localTimestamp(new Date(origin.lostAfter)));
}

function dropDraft(database: BooksDatabase, id: string): void {
  run(database, 'DELETE FROM entry_drafts WHERE id = ?', id);
}

/** An edit needs its document. */
export const HAS_DOCUMENT = `
  SELECT @document = '' OR EXISTS (SELECT 1 FROM invoice_master WHERE id = @document)
    OR EXISTS (SELECT 1 FROM journal_master WHERE id = @document)`;

/** Beside the address that leads back to the entry stands who typed it there. */
function readOpener({ opener }: ListedRow): Pick<EntryDraft, 'opener' | 'typist'> {
  const { typist, ...address } = JSON.parse(opener);
  const isKnown = typist?.name || typist?.device;
  return { opener: address, ...(isKnown && { typist: { device_id: '', ...typist } }) };
}

const COLUMNS = [
  'family',
  'kind',
  'document_id',
  'number',
  'party',
  'lines',
  'amount',
  'opener',
  'value',
  'source',
  'updated',
  'revision',
] as const;

/** Compares and raises the revision in one statement: of two windows that write the same draft, one is refused. */
const STORE = `INSERT INTO entry_drafts (id, ${COLUMNS.join(', ')})
  SELECT :id, ${COLUMNS.map(column => `:${column}`).join(', ')}
  WHERE :revision = 1 OR EXISTS (SELECT 1 FROM entry_drafts WHERE id = :id)
  ON CONFLICT (id) DO UPDATE SET ${COLUMNS.map(column => `${column} = excluded.${column}`).join(', ')}
  WHERE revision = excluded.revision - 1`;

export function storeDraft(
  database: BooksDatabase,
  id: string,
  { kept = '', ...draft }: NewEntryDraft,
  { now, typist }: { now: Date; typist: Typist },
): StoredDraft {
  const wasLost = isLost(database, id, kept);
  if (wasLost) dropDraft(database, id);
  const revision = wasLost ? 1 : draft.revision + 1;
  const { changes } = run(database, STORE, {
    ...draft,
    id,
    revision,
    opener: JSON.stringify({ ...draft.opener, typist }),
    value: JSON.stringify(draft.value),
    updated: localTimestamp(now),
  });
  if (!changes) throw new Refusal(409, 'This draft was changed or finished in another window.');
  const stored = { revision, kept: keptMark(database, now) };
  if (!wasLost) return stored;
  const hasDocument = value(database, HAS_DOCUMENT, { document: draft.document_id }) === 1;
  return { ...stored, lost: hasDocument ? 'draft' : 'document' };
}

/** Its revision stays: somebody may have opened it a moment ago. */
export function putAside(database: BooksDatabase, id: string, revision: number): void {
  const sql = `UPDATE entry_drafts SET opener = json_set(opener, '$.typist.aside', json('true'))
    WHERE id = ? AND revision = ?`;
  run(database, sql, id, revision);
}

/** Part of the deletion of a saved document: nobody can finish a change of what is gone. */
export function dropDraftsOf(database: BooksDatabase, document: string): void {
  run(database, 'DELETE FROM entry_drafts WHERE document_id = ?', document);
}

export type FinishedDraft = Pick<EntryDraft, 'family' | 'document_id' | 'source'>;

/**
 * Part of the save that the draft was for: of two saves of one entry, the second is refused. Gives the draft, unless
 * these books never had it.
 */
export function finishDraft(
  database: BooksDatabase,
  { id, revision, kept = '' }: DraftRevision,
): FinishedDraft | undefined {
  if (isLost(database, id, kept)) {
    dropDraft(database, id);
    return undefined;
  }
  const sql = 'DELETE FROM entry_drafts WHERE id = ? AND revision = ? RETURNING family, document_id, source';
  const finished = row<FinishedDraft>(database, sql, id, revision);
  if (finished) return finished;
  throw new Refusal(
    409,
    'This entry was already saved, or was changed in another window. Look for it in the list and in Drafts (1 Z) before you save it again.',
    DRAFT_GONE,
  );
}
