import type { EntryDraft } from '@zarvo/native-contract/books/entry-drafts';
import { type DraftHolder, getDraftPresence } from './draft-presence';
import { entryDraftsApi } from './entry-drafts-api';

export class DraftElsewhereError extends Error {
  override readonly name = 'DraftElsewhereError';

  constructor(readonly where: DraftHolder) {
    super('This draft is open in another tab.');
  }
}

/** Reads a draft that no other tab is typing. */
export async function loadEntryDraft(id: string): Promise<EntryDraft> {
  const where = await getDraftPresence().holder(id);
  if (where) throw new DraftElsewhereError(where);
  return entryDraftsApi.get(id);
}
