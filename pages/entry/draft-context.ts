import type { DraftSummary, LoadedEntryDraft } from '~/runtime/drafts/draft-keeper';

/** What the draft host gives the entry on its screen. */
export interface EntryDraftContext {
  /** The draft that the entry goes on with. */
  loaded: LoadedEntryDraft | undefined;
  /** The address that opened the entry, without its draft: there the draft opens again. */
  opener: DraftSummary['opener'];
  /** The entry's draft was stored for the first time. */
  adopt: (id: string) => Promise<void>;
  /** The entry is saved, and its draft gone, which the address may name. */
  finish: (draft: string | undefined) => Promise<void>;
  /** Starts a blank entry on the same screen. */
  restart: () => void;
}
