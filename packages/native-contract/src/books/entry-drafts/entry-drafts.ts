import * as z from 'zod/mini';
import { endpoint, LIST_BYTES } from '../../endpoint';

// What is typed before it is saved. Drafts stand with the books, so that every window and device can go on with
// them; they count in no report and in no log.

const text = z.string();

const newDraft = z.object({
  /** Which entry screen opens it. */
  family: z.enum(['bill', 'note', 'voucher']),
  /** Such as "SIN" or "receipt". */
  kind: text,
  /** The saved document that it edits; empty for a new one. */
  document_id: text,
  number: text,
  party: text,
  lines: z.int().check(z.gte(0)),
  amount: z.number(),
  /** The address that the entry was opened by. */
  opener: z.object({ path: text, search: z.record(text, text) }),
  /** The entry itself, in the form that its screen restores from. */
  value: z.unknown().check(z.refine(value => value !== undefined, 'The entry is missing.')),
  /** The saved document as it was when the edit began. */
  source: z.nullable(text),
  /** The one last seen; 0 for a draft that was never stored. */
  revision: z.int().check(z.gte(0)),
  /** As the books gave it with that revision. */
  kept: z.optional(text),
});

export type NewEntryDraft = z.infer<typeof newDraft>;

/** Who typed an entry last, and on which device; what isn't known is empty. */
export interface Typist {
  name: string;
  device: string;
  device_id: string;
  /** He has left it since. */
  aside?: boolean;
}

export interface EntryDraft extends NewEntryDraft {
  /** 15 characters, chosen by the page that wrote it first. */
  id: string;
  /** When it was stored last, in local time: "YYYY-MM-DD HH:MM:SS". */
  updated: string;
  /** None on drafts of earlier versions. */
  typist?: Typist;
}

export type ListedEntryDraft = Omit<EntryDraft, 'value' | 'source'>;

/** Newest first. */
export const listEntryDrafts = endpoint('GET', '/api/zarvo/entry-drafts', {
  query: z.object({ document: z.optional(text) }),
}).answers<{ data: ListedEntryDraft[] }>();

export const readEntryDraft = endpoint('GET', '/api/zarvo/entry-drafts/:id').answers<{ data: EntryDraft }>();

export interface StoredDraft {
  revision: number;
  /** Which books have it since when: by that, others know whether it got lost on the way to them. */
  kept: string;
  /**
   * These books didn't know the draft, which was typed after the backup that they come from. "document": nor do they know
   * the document that it edits.
   */
  lost?: 'draft' | 'document';
}

/** Refused with 409 when another window has stored or finished the draft since. */
export const saveEntryDraft = endpoint('PUT', '/api/zarvo/entry-drafts/:id', {
  body: newDraft,
  maxBodyBytes: LIST_BYTES,
}).answers<{ data: StoredDraft }>();

/** Nobody types the draft any more. One that has another revision by now stays as it is. */
export const putDraftAside = endpoint('PATCH', '/api/zarvo/entry-drafts/:id/aside', {
  body: z.object({ revision: z.int() }),
}).answers();

/** Succeeds for a draft that is gone already, too. */
export const removeEntryDraft = endpoint('DELETE', '/api/zarvo/entry-drafts/:id').answers();
