import { followLastYear } from '@zarvo/native-contract/books/next-year/last-year';
import type { Endpoint } from '@zarvo/native-contract/endpoint';
import type { Change } from '../writing/change';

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
export function changesSavedWork(
  { path }: Pick<Endpoint, 'path'>,
  { notes, hasChangedFigures }: Change,
): boolean {
  // The new year follows the old one, which has asked for the PIN already, while nobody is there to type it.
  if (path === followLastYear.path) return false;
  return hasChangedFigures || notes.some(({ op, table }) => op === 'deleted' && !FREE_RECORDS.has(table));
}
