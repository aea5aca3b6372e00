/*
 * Holds the answers that a page under test gets when the test itself says nothing else: a set-up
 * company in a year without accounts, items, bills or drafts. Most answers are fixed values. Two
 * are worked out at the call: the runtime status, which follows the active session, and the saving
 * of a draft, which returns the revision sent plus one, so 3 comes back as 4. `COMPANY_INFO` and
 * the day of the taken stock come from the same particulars and so agree.
 */
import type { Authority } from '@zarvo/native-contract/authority';
import type { BackupStatus } from '@zarvo/native-contract/backup-record';
import { listAccounts } from '@zarvo/native-contract/books/accounts/accounts';
import { listBillReturns } from '@zarvo/native-contract/books/bills/bill-lookups';
import { getInvoice } from '@zarvo/native-contract/books/bills/bills';
import { listReferenceOptions } from '@zarvo/native-contract/books/company/reference-options';
import { listDocumentBooks } from '@zarvo/native-contract/books/document-books/document-books';
import {
  listEntryDrafts,
  removeEntryDraft,
  saveEntryDraft,
} from '@zarvo/native-contract/books/entry-drafts/entry-drafts';
import { listCategories, listGstRates, listItems } from '@zarvo/native-contract/books/items/items';
import { type LastYearState, readLastYear } from '@zarvo/native-contract/books/next-year/last-year';
import { readTakenStock } from '@zarvo/native-contract/books/next-year/taken-stock';
import { type OnboardingStatus, readOnboarding } from '@zarvo/native-contract/books/onboarding/onboarding';
import { listPlaces } from '@zarvo/native-contract/books/places/places';
import { getPrintSettings } from '@zarvo/native-contract/books/print-settings/print-settings';
import { listGodowns, readGodownStock } from '@zarvo/native-contract/books/stock-pools/stock-pools';
import { readAuthority } from '@zarvo/native-contract/control/authority';
import {
  type RuntimeStatus,
  readBackupStatus,
  readBuild,
  readRuntimeStatus,
} from '@zarvo/native-contract/runtime';
import { Refusal } from '@zarvo/service/refusal';
import { activeSession } from '~/runtime/session/active-session';
import { type Answered, answered, recorded } from './answered';

/**
 * With `active` off, each step done and nothing missing, the setup is over.
 */
export const FINISHED_STEPS: OnboardingStatus = {
  active: false,
  steps: { details: true, account: true, item: true, bill: true, finished: true },
  books: true,
  first_bill: '',
  missing: [],
  categories: [],
};

/**
 * Empty throughout: there is no previous year, so there is nothing to finish or compare.
 */
export const NOTHING_FROM_LAST_YEAR: LastYearState = {
  previous_year: '',
  notice: '',
  unfinished: [],
  differences: [],
  notices: [],
};

/**
 * These belong together: the first two digits of the GSTIN are the state code, and the two dates
 * span one financial year of twelve months. Change one and its partner has to follow.
 */
const PARTICULARS = {
  name: 'Sri Lakshmi Traders',
  place: 'GUNTUR',
  gstin: '37ABCDE1234F1Z5',
  state_code: '37',
  fy_start_date: '2026-04-01',
  fy_end_date: '2027-03-31',
};

/**
 * The company's particulars are answered as rows and not as one object, for example `{ key:
 * 'place', value: 'GUNTUR' }`.
 */
export const COMPANY_INFO = Object.entries(PARTICULARS).map(([key, value]) => ({ key, value }));

/** The session stays as the test has set it. Without an answer a page trusts it for half a minute only. */
function unchangedStatus(): RuntimeStatus {
  // Read at each call, so a session that the test changes midway shows in the next answer. What
  // the session leaves out, or no session at all, means a main device that may write: a session
  // with only `offline: true` gives `write_allowed` true, `replaced` false and `offline` true.
  const { writeAllowed = true, replaced = false, offline = false } = activeSession() ?? {};
  return {
    ...{ store_id: 's1', device_id: 'd1', epoch: 1, role: 'primary', ready: true },
    ...{ write_allowed: writeAllowed, replaced, offline },
  };
}

/** Of the main device that a page edits through. */
const AUTHORITY: Authority = {
  ...{ epoch: 1, primary_device_id: 'd1', primary_label: 'Counter', status: 'active' },
  ...{ lease_expires_at: '2026-05-02T09:10:00.000Z', lease_valid: true },
  ...{ last_verified_backup_id: '', ledgers: [] },
};

/**
 * A backup at rest: the last one went through, nothing has changed since and none is running or
 * planned.
 */
const BACKED_UP: BackupStatus = {
  ...{ unavailable: false, backing_up: false, dirty: false, assumed: false },
  ...{ failures: 0, last_error: '', dirty_since: '', next_at: '', last_at: '2026-05-02T09:00:00.000Z' },
};

/**
 * Stands as the answer for an invoice, since a new year has none. A test that opens a bill has to
 * bring its own answer.
 */
const NOT_THERE = new Refusal(404, 'It is not in this test.');

/** What the application asks by itself whatever screen is open, and the lists that most screens choose from: a new year. */
export const USUAL_ANSWERS: readonly Answered[] = [
  recorded('company_info', COMPANY_INFO),
  answered(readRuntimeStatus, unchangedStatus),
  answered(readAuthority, AUTHORITY),
  answered(readTakenStock, { data: { day: PARTICULARS.fy_end_date, next_year: '', amount: null } }),
  answered(readBackupStatus, BACKED_UP),
  answered(readBuild, { product: 'desktop', version: '1.4.2', commit: '', schema: '' }),
  answered(readOnboarding, { data: FINISHED_STEPS }),
  answered(readLastYear, { data: NOTHING_FROM_LAST_YEAR }),
  answered(getPrintSettings, { bills: '', vouchers: '', reports: '', fonts: [] }),
  answered(listEntryDrafts, { data: [] }),
  answered(saveEntryDraft, ({ body }) => ({ data: { revision: body.revision + 1, kept: '' } })),
  answered(removeEntryDraft, undefined),
  answered(listAccounts, []),
  answered(listItems, []),
  answered(listCategories, []),
  answered(listGstRates, { data: [] }),
  answered(listPlaces, { data: [] }),
  answered(listDocumentBooks, { data: { books: [], voucher_books: [], series: [] } }),
  answered(listGodowns, { data: [] }),
  answered(readGodownStock, { data: { locations: [], balances: [], last_inward: {}, last_outward: {} } }),
  answered(listReferenceOptions, { data: { items: [], total: 0, page: 1, per_page: 30 } }),
  answered(getInvoice, NOT_THERE),
  answered(listBillReturns, { data: [] }),
  recorded('account_types', []),
  recorded('accounting_transaction_types', []),
  recorded('document_series', []),
  recorded('transaction_types', []),
];
