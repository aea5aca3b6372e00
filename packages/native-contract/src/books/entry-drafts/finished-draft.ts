import { isRecordId } from '../../identifier';

// A save names the draft that it finishes in its address, so that the name travels through the main device too.
// The books drop the draft in the same step in which they take the document: whatever dies meanwhile, an entry
// is either still a draft or saved, never both.

export const FINISHED_DRAFT = 'finishes_draft';

/** The draft was finished by another save, or another window has typed into it since. */
export const DRAFT_GONE = 'DRAFT_GONE';

/** The saved document that the draft changes has been changed by somebody else since the edit began. */
export const DOCUMENT_CHANGED = 'DOCUMENT_CHANGED';
export const DOCUMENT_CHANGED_SENTENCE =
  'This document changed after this edit started. Your draft is kept. Compare it with the saved document in another tab, or discard the draft and reopen the current version.';

/** The books have no such draft, and come from an earlier main device that may have had it. */
export const DRAFT_MAY_BE_LOST = 'DRAFT_MAY_BE_LOST';

export interface DraftRevision {
  id: string;
  revision: number;
  /** As the books gave it with that revision. */
  kept?: string | undefined;
}

export function finishedDraftText({ id, revision, kept }: DraftRevision): string {
  return [id, revision, ...(kept ? [kept] : [])].join('.');
}

/** Null when the address names none. */
export function readFinishedDraft(url: string): DraftRevision | null {
  const start = url.indexOf('?');
  if (start < 0) return null;
  const [id, revision, kept = ''] = (new URLSearchParams(url.slice(start)).get(FINISHED_DRAFT) ?? '').split(
    '.',
  );
  return isRecordId(id) ? { id, revision: Number(revision), kept } : null;
}
