import {
  type EntryDraft,
  type ListedEntryDraft,
  listEntryDrafts,
  type NewEntryDraft,
  readEntryDraft,
  removeEntryDraft,
  saveEntryDraft,
} from '@zarvo/native-contract/books/entry-drafts/entry-drafts';
import { isNotFound } from '../books/api-error';
import { callBooks } from '../books/call-books';

export type EntryDraftFamily = EntryDraft['family'];

const ID_ALPHABET = 'abcdefghijklmnopqrstuvwxyz0123456789';
const ID_LENGTH = 15;

/** The page names a draft before the books have seen it, so that a repeated first write makes no second one. */
export function newDraftId(): string {
  const bytes = crypto.getRandomValues(new Uint8Array(ID_LENGTH));
  return Array.from(bytes, byte => ID_ALPHABET[byte % ID_ALPHABET.length]).join('');
}

/** The unfinished entries that stand with the books. */
export const entryDraftsApi = {
  /** All of them, or those of one saved document. */
  async list(document?: string): Promise<ListedEntryDraft[]> {
    const { data } = await callBooks(listEntryDrafts, { query: document ? { document } : {} });
    return data;
  },

  async get(id: string): Promise<EntryDraft> {
    const { data } = await callBooks(readEntryDraft, { parameters: { id } });
    return data;
  },

  /** Null for a draft that was finished or deleted. */
  async read(id: string): Promise<EntryDraft | null> {
    try {
      return await entryDraftsApi.get(id);
    } catch (error) {
      if (isNotFound(error)) return null;
      throw error;
    }
  },

  /** Answers the new revision. */
  async save(id: string, body: NewEntryDraft, keepalive = false): Promise<number> {
    const { data } = await callBooks(saveEntryDraft, { parameters: { id }, body, keepalive, quiet: true });
    return data.revision;
  },

  async remove(id: string): Promise<void> {
    await callBooks(removeEntryDraft, { parameters: { id }, quiet: true });
  },
};

export type DraftStore = Pick<typeof entryDraftsApi, 'read' | 'save' | 'remove'>;
