import {
  type EntryDraft,
  type ListedEntryDraft,
  listEntryDrafts,
  type NewEntryDraft,
  putDraftAside,
  readEntryDraft,
  removeEntryDraft,
  type StoredDraft,
  saveEntryDraft,
} from '@zarvo/native-contract/books/entry-drafts/entry-drafts';
import type { DraftRevision } from '@zarvo/native-contract/books/entry-drafts/finished-draft';
import { isNotFound } from '../books/api-error';
import { callBooks } from '../books/call-books';
import type { AskingQuery } from '../books/last-answer';
import type { YearBooks } from '../books/open-books';

export type EntryDraftFamily = EntryDraft['family'];

const ID_ALPHABET = 'abcdefghijklmnopqrstuvwxyz0123456789';
const ID_LENGTH = 15;

/**
 * How long an entry waits for an answer before it goes out again under the same id: whoever waits for it has a customer
 * waiting.
 */
export const ENTRY_ANSWER_MS = 20_000;

/**
 * The id of a new draft. The page names it before the books have seen it, so that a repeated first write makes no
 * second one.
 */
export function newDraftId(): string {
  const bytes = crypto.getRandomValues(new Uint8Array(ID_LENGTH));
  return Array.from(bytes, byte => ID_ALPHABET[byte % ID_ALPHABET.length]).join('');
}

/** The unfinished entries that stand with the open books, or with those of one year. */
export class EntryDraftsApi {
  constructor(readonly year?: YearBooks) {}

  /** All unfinished entries, or those of one saved document. */
  async list({
    document,
    asking,
  }: {
    document?: string | undefined;
    asking?: AskingQuery;
  } = {}): Promise<ListedEntryDraft[]> {
    const query = document ? { document } : {};
    const { data } = await callBooks(listEntryDrafts, { query, asking, books: this.year?.access });
    return data;
  }

  async get(id: string): Promise<EntryDraft> {
    const { data } = await callBooks(readEntryDraft, { parameters: { id }, books: this.year?.access });
    return data;
  }

  /** Reads a draft; null where it was finished or deleted. */
  async read(id: string): Promise<EntryDraft | null> {
    try {
      return await this.get(id);
    } catch (error) {
      if (isNotFound(error)) return null;
      throw error;
    }
  }

  async save(id: string, body: NewEntryDraft, keepalive = false): Promise<StoredDraft> {
    const manner = {
      keepalive,
      quiet: true,
      books: this.year?.access,
      answerWithinMs: ENTRY_ANSWER_MS,
    };
    const { data } = await callBooks(saveEntryDraft, { parameters: { id }, body, ...manner });
    return data;
  }

  /** Other computers may open it without a question. Where that fails, they ask for some minutes. */
  async putAside({ id, revision }: DraftRevision): Promise<void> {
    const manner = { quiet: true, books: this.year?.access, answerWithinMs: ENTRY_ANSWER_MS };
    await callBooks(putDraftAside, { parameters: { id }, body: { revision }, ...manner }).catch(
      () => undefined,
    );
  }

  async remove(id: string): Promise<void> {
    const manner = { quiet: true, books: this.year?.access, answerWithinMs: ENTRY_ANSWER_MS };
    await callBooks(removeEntryDraft, { parameters: { id }, ...manner });
  }
}

export const entryDraftsApi = new EntryDraftsApi();

export type DraftStore = Pick<EntryDraftsApi, 'year' | 'read' | 'save' | 'putAside' | 'remove'>;
