import { DOC_NAMES } from '@zarvo/bill-model/document-types';
import { financialNoteNames } from '@zarvo/bill-model/financial-note';
import type { ListedEntryDraft } from '@zarvo/native-contract/books/entry-drafts/entry-drafts';
import type { StoreDevice } from '@zarvo/native-contract/bridge';
import type { EntryDraftFamily } from '~/runtime/drafts/entry-drafts-api';

export const draftFamilyWords: Readonly<Record<EntryDraftFamily, string>> = {
  bill: 'bills',
  note: 'notes and other purchases',
  voucher: 'receipts, payments and journals',
};

/** "New sale", "Edit credit note issued", "New multi-book sale". */
export function draftTitle({ family, kind, document_id, opener }: ListedEntryDraft): string {
  const isMulti = opener.path.includes('/new-multi/');
  return `${document_id ? 'Edit' : 'New'} ${isMulti ? 'multi-book ' : ''}${kindWord(family, kind)}`;
}

function kindWord(family: EntryDraftFamily, kind: string): string {
  if (family !== 'voucher') return DOC_NAMES[kind]?.toLowerCase() ?? kind;
  const note = financialNoteNames[kind];
  if (note) return `${note} (non GST)`;
  return kind === 'journal' ? 'journal entry' : kind;
}

const STORED_TIME = /^(\d{4})-(\d{2})-(\d{2})[ T](\d{2}:\d{2})/;

/** Local time as it was stored: 01-05-2026 09:05. */
export function draftTime(updated: string): string {
  const [, year, month, day, time] = STORED_TIME.exec(updated) ?? [];
  return time ? `${day}-${month}-${year} ${time}` : '';
}

/** "ravi@shop.example on Counter"; empty where it isn't known. */
export function draftTypist({ typist }: ListedEntryDraft): string {
  return [typist?.name, typist?.device].filter(Boolean).join(' on ');
}

/** Whoever looks something up for his customer types on after that. */
const STILL_TYPED_MS = 10 * 60_000;

/** Whether somebody is likely to be typing the entry on another device than this one. */
export function isTypedElsewhere(
  { typist, updated }: ListedEntryDraft,
  thisDevice: StoreDevice | null | undefined,
  now = Date.now(),
): boolean {
  if (!typist?.device || typist.aside) return false;
  // A main device or a service of an earlier version tells only the name, which another one may have, too.
  const isHere = typist.device_id ? typist.device_id === thisDevice?.id : typist.device === thisDevice?.label;
  if (isHere) return false;
  return now - new Date(updated.replace(' ', 'T')).getTime() < STILL_TYPED_MS;
}
