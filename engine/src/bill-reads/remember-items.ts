import { gstinProblem } from '@zarvo/bill-model/bill-read/header';
import type { BillReadOutcome } from '@zarvo/native-contract/books/bill-reads/bill-reads';
import { type BooksDatabase, value } from '@zarvo/service/database';
import { groupBy } from '@zarvo/values/group-by';
import { cleanGstin } from '@zarvo/values/gstin';
import type { Change } from '../writing/change';
import { type ItemTie, printedKey, readTies, supplierKey } from './supplier';

/** Keeps what each printed line turned out to be: the supplier's next bill will call the items the same. */
export function rememberItems(change: Change, outcome: BillReadOutcome): void {
  const told = groupBy(toldTies(change.database, outcome.items), printedAs);
  for (const supplier of keysOfNextBill(outcome)) rememberFor(change, supplier, told);
}

/** His next bill prints the same GSTIN, whatever his account says. One that wasn't read may be read then. */
function keysOfNextBill({ supplier_gstin: gstin, supplier_name: name, saved }: BillReadOutcome): Set<string> {
  const printed = supplierKey({ gstin, name });
  const next = gstinProblem(gstin) ? [printed, cleanGstin(saved.supplier_gstin)] : [printed];
  return new Set(next.filter(Boolean));
}

function rememberFor(change: Change, supplier: string, told: ReadonlyMap<string, ItemTie[]>): void {
  const known = groupBy(readTies(change.database, supplier), printedAs);
  for (const [printed, ties] of told) {
    const chosen = itemsOf(ties);
    if (String(chosen) === String(itemsOf(known.get(printed) ?? []))) continue;
    // The last bill is right where two call different items the same.
    const [{ name, code }] = ties as [ItemTie];
    const row = { supplier_gstin: supplier, printed_name: name, printed_code: code };
    change.deleteWhere('supplier_items', row);
    for (const item of chosen) change.insert('supplier_items', { ...row, item });
  }
}

function toldTies(database: BooksDatabase, items: BillReadOutcome['items']): ItemTie[] {
  return items
    .map(({ description, code, item_id: item }) => ({
      item,
      name: printedKey(description),
      code: printedKey(code),
    }))
    .filter(({ item, name, code }) => (name || code) && value(database, IS_ITEM, item));
}

const IS_ITEM = "SELECT 1 FROM stock WHERE id = ? AND entry_type = 'ITEM'";

function printedAs({ name, code }: ItemTie): string {
  return `${name} ${code}`;
}

function itemsOf(ties: readonly ItemTie[]): string[] {
  return [...new Set(ties.map(({ item }) => item))].sort();
}
