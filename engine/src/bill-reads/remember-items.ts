import { gstinProblem } from '@zarvo/bill-model/bill-read/header';
import type { BillReadOutcome } from '@zarvo/native-contract/books/bill-reads/bill-reads';
import { type BooksDatabase, value } from '@zarvo/service/database';
import { cleanGstin } from '@zarvo/values/gstin';
import type { Change } from '../change';
import { groupBy } from '../figures/group-by';
import { type ItemTie, printedKey, readTies } from './supplier';

/** Keeps what each printed line turned out to be: the supplier's next bill will call the items the same. */
export function rememberItems(change: Change, { items, saved, supplier_gstin }: BillReadOutcome): void {
  const { database } = change;
  // His next bill prints the same GSTIN, whatever his account says. One that was misread, only the account can tell.
  const gstin = cleanGstin(gstinProblem(supplier_gstin) ? saved.supplier_gstin : supplier_gstin);
  if (!gstin) return;
  const known = groupBy(readTies(database, gstin), printedAs);
  for (const [printed, told] of groupBy(toldTies(database, items), printedAs)) {
    const chosen = itemsOf(told);
    if (String(chosen) === String(itemsOf(known.get(printed) ?? []))) continue;
    // The last bill is right where two call different items the same.
    const [{ name, code }] = told as [ItemTie];
    const row = { supplier_gstin: gstin, printed_name: name, printed_code: code };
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
