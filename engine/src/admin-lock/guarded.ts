import type { Endpoint } from '@zarvo/native-contract/endpoint';
import type { Change } from '../writing/change';

// What the admin PIN protects, as the help of the admin lock tells it: changing and deleting saved work, and setting
// up the books. New entries, drafts and prints never ask for it.

const CHANGES_OF_SAVED_WORK = [
  'PUT invoice/*',
  'POST invoice/*/cancel-irn',
  'POST invoice/*/cancel-ewb',
  'PUT notes/*',
  'PUT other-purchases/*',
  'PUT other-sales/*',
  'PUT accounting-vouchers/*',
  'PUT stock-adjustments/*',
  'PUT inventory-movements/*',
  'PUT stock-pools/allocations/*',
  'PUT stock-pools/transfers/*',
  'POST account-merge',
  'POST items/*/merge',
  'PUT account-grouping',
];

const CHANGES_OF_SETUP = [
  'PUT company-particulars',
  'PUT company-gstin',
  'POST document-books',
  'PUT document-books/*',
  'POST document-series',
  'PUT document-series/*',
  'POST charges',
  'PUT charges/*',
  'PUT footer-messages',
  'PUT account-types/order',
  'POST taken-stock',
];

const GUARDED = new Set([...CHANGES_OF_SAVED_WORK, ...CHANGES_OF_SETUP]);

/** The new year follows the old one, which has asked for the PIN already, while nobody is there to type it. */
const FOLLOWS_LAST_YEAR = 'POST last-year/follow';

/** These prove themselves by the PIN, or throw away what was never saved. */
const FREE_TO_DELETE = /\/(admin-lock|entry-drafts)(\/|$)/;

/** What was never saved, and what goes by itself with a change of what it follows from. */
const FREE_RECORDS = new Set([
  'consolidated_account_members',
  'entry_drafts',
  'inventory_stock_allocations',
  'invoice_goods_allocations',
  'irn_details',
  'ledger',
  'stock_batches',
  'supplier_items',
]);

/**
 * What shows only once a save is made. Lists are saved whole, and a cheque that is reopened takes its payment along, so
 * that any may remove a record or merge it into another; and an account's form has its phone number beside what the
 * account opens with.
 */
export function changesSavedWork(endpoint: Address, { notes, hasChangedFigures }: Change): boolean {
  if (nameOf(endpoint) === FOLLOWS_LAST_YEAR) return false;
  return hasChangedFigures || notes.some(({ op, table }) => op === 'deleted' && !FREE_RECORDS.has(table));
}

export function isGuarded(endpoint: Address): boolean {
  if (endpoint.method === 'DELETE') return !FREE_TO_DELETE.test(endpoint.path);
  return GUARDED.has(nameOf(endpoint));
}

type Address = Pick<Endpoint, 'method' | 'path'>;

function nameOf({ method, path }: Address): string {
  return `${method} ${path.replace('/api/zarvo/', '').replace(/:\w+/g, '*')}`;
}
