import type { Endpoint } from '@zarvo/native-contract/endpoint';
import type { ChangeNote } from '../change';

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

/** These go by themselves with a change of what they follow from. */
const FOLLOWING = new Set([
  'consolidated_account_members',
  'inventory_stock_allocations',
  'ledger',
  'stock_batches',
]);

/** Lists are saved whole: that a save takes a record out, or merges it into another, shows only once it is made. */
export function removesRecords({ method }: Pick<Endpoint, 'method'>, notes: readonly ChangeNote[]): boolean {
  return method !== 'POST' && notes.some(({ op, table }) => op === 'deleted' && !FOLLOWING.has(table));
}

export function isGuarded({ method, path }: Pick<Endpoint, 'method' | 'path'>): boolean {
  if (method === 'DELETE') return !FREE_TO_DELETE.test(path);
  return GUARDED.has(`${method} ${path.replace('/api/zarvo/', '').replace(/:\w+/g, '*')}`);
}
