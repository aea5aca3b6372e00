import type { EntryDraft } from '@zarvo/native-contract/books/entry-drafts/entry-drafts';
import { type DraftHolder, getDraftPresence } from './draft-presence';
import { entryDraftsApi } from './entry-drafts-api';
import { storeOpenEntries } from './open-entries';

export class DraftElsewhereError extends Error {
  override readonly name = 'DraftElsewhereError';

  constructor(readonly where: DraftHolder) {
    super('This draft is open in another tab.');
  }
}

/** Reads a draft that no other tab is typing. */
export async function loadEntryDraft(id: string): Promise<EntryDraft> {
  const presence = getDraftPresence();
  const where = await presence.holder(id);
  if (where) throw new DraftElsewhereError(where);
  await storeOpenEntries();
  const draft = await entryDraftsApi.get(id);
  // On a busy computer the tab that types the draft may have answered only now.
  const late = presence.elsewhere(id);
  if (late) throw new DraftElsewhereError(late);
  return draft;
}
