import type { Endpoint } from '@zarvo/native-contract/endpoint';
import type { ChangeNote } from '../writing/change';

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
];

const GUARDED = new Set([...CHANGES_OF_SAVED_WORK, ...CHANGES_OF_SETUP]);

/** These prove themselves by the PIN, or throw away what was never saved. */
const FREE_TO_DELETE = /\/(admin-lock|entry-drafts)(\/|$)/;

/** What was never saved, and what goes by itself with a change of what it follows from. */
const FREE_RECORDS = new Set([
  'consolidated_account_members',
  'entry_drafts',
  'inventory_stock_allocations',
  'invoice_goods_allocations',
  'ledger',
  'stock_batches',
  'supplier_items',
]);

/**
 * Lists are saved whole, and a cheque that is reopened takes its payment along: that a save removes a record, or
 * merges it into another, shows only once it is made.
 */
export function removesRecords(notes: readonly ChangeNote[]): boolean {
  return notes.some(({ op, table }) => op === 'deleted' && !FREE_RECORDS.has(table));
}

export function isGuarded({ method, path }: Pick<Endpoint, 'method' | 'path'>): boolean {
  if (method === 'DELETE') return !FREE_TO_DELETE.test(path);
  return GUARDED.has(`${method} ${path.replace('/api/zarvo/', '').replace(/:\w+/g, '*')}`);
}
