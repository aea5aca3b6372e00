import * as z from 'zod/mini';
import { BACKUP_PAGE_BYTES, type BackupRecord } from '../backup-record';
import { endpoint } from '../endpoint';
import { isSha256 } from '../identifier';
import { identifier, shortText, wholeNumber } from './checks';

// A backup travels as pages of the database file. Its page list is their SHA-256 digests, 32 bytes each, one after
// another; the SHA-256 of that list is the backup's root. Lists and pages are sent and answered as plain bytes.

export const DIGEST_BYTES = 32;

/** 8 MiB of pages: the most that one call sends or asks for. */
export const PAGES_PER_CALL = 2048;

/** The most characters of a company's town. */
export const PLACE_LENGTH = 200;

/** The largest file that can be backed up. */
const MAX_FILE_BYTES = 2 ** 32;
const PAGE_LIST_BYTES = (MAX_FILE_BYTES / BACKUP_PAGE_BYTES) * DIGEST_BYTES;

/** The code of a refusal of a backup that names pages the service doesn't have. Ask again which are missing. */
export const PAGES_MISSING = 'PAGES_MISSING';

/** "latest" in place of the id gives the year's newest backup that isn't of kind `before_restore`. */
export const readBackup = endpoint('GET', '/api/control/stores/:store/backups/:backup', {
  query: z.object({ ledger_id: z.optional(identifier) }),
}).answers<BackupRecord>();

/** Newest first; `next_cursor` is empty on the last page. */
export const listBackups = endpoint('GET', '/api/control/stores/:store/ledgers/:ledger/backups', {
  query: z.object({
    limit: z._default(wholeNumber(1, 200), 200),
    before: z.optional(wholeNumber(1, Number.MAX_SAFE_INTEGER)),
  }),
}).answers<{ items: BackupRecord[]; next_cursor: string }>();

/** Takes digests, answers those whose pages the service lacks. */
export const findMissingPages = endpoint('POST', '/api/control/stores/:store/ledgers/:ledger/pages/missing', {
  maxBodyBytes: PAGE_LIST_BYTES,
}).answers<Uint8Array>();

export const sendPages = endpoint('PUT', '/api/control/stores/:store/ledgers/:ledger/pages', {
  maxBodyBytes: PAGES_PER_CALL * BACKUP_PAGE_BYTES,
}).answers();

/** Takes the page list of a backup whose pages have all been sent. */
export const registerBackup = endpoint('POST', '/api/control/stores/:store/ledgers/:ledger/backups', {
  maxBodyBytes: PAGE_LIST_BYTES,
  query: z.object({
    epoch: wholeNumber(1, Number.MAX_SAFE_INTEGER),
    kind: z.enum(['auto', 'manual', 'final', 'before_restore']),
    sha256: z.string().check(z.refine(isSha256, 'not a SHA-256')),
    source_size: wholeNumber(1, MAX_FILE_BYTES),
    captured_at: z.iso.datetime(),
    /** The company's town as these books have it, by which the lists of companies tell it from others. */
    place: z.optional(shortText(PLACE_LENGTH)),
  }),
}).answers<BackupRecord>();

export type NewBackup = z.infer<NonNullable<typeof registerBackup.query>>;

export const readPageList = endpoint(
  'GET',
  '/api/control/stores/:store/backups/:backup/pages',
).answers<Uint8Array>();

/** Takes digests, answers their pages one after another. */
export const readPages = endpoint('POST', '/api/control/stores/:store/ledgers/:ledger/pages/read', {
  maxBodyBytes: PAGES_PER_CALL * DIGEST_BYTES,
}).answers<Uint8Array>();
