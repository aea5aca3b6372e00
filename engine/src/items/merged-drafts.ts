/*
 * Swaps one stock item for another in bills still under entry, ahead of a merge. Drafts whose
 * stored JSON mentions the outgoing item are parsed, their matching lines rewritten and their
 * totals worked out again, so that the amount kept beside a draft agrees with its lines.
 */
import type { BillLine, BillTax } from '@zarvo/bill-model/bill-line';
import { billTotals } from '@zarvo/bill-model/bill-totals';
import { lineOfMergedItem } from '@zarvo/bill-model/merged-item';
import type { BillType } from '@zarvo/native-contract/books/document-fields';
import { rows } from '@zarvo/service/database';
import type { Change } from '../writing/change';
import { allItems } from './list-items';
import type { ItemPair } from './mergeable-items';

/** A bill under entry, as its page keeps it. */
interface BillDraft {
  lines?: BillLine[];
  tax?: BillTax;
}

/** Before the item goes: bills under entry take the kept one in its place. What was saved keeps what it printed. */
export function takeMergedItem(change: Change, pair: ItemPair): void {
  // The text search is only a coarse sieve, since the id may stand anywhere in the JSON; the test
  // on product_id below decides.
  const drafts = rows<{ id: string; kind: BillType; value: string }>(
    change.database,
    "SELECT id, kind, value FROM entry_drafts WHERE family = 'bill' AND instr(value, ?) > 0",
    pair.from,
  );
  if (!drafts.length) return;
  const items = allItems(change.database);
  const from = items.find(({ id }) => id === pair.from);
  const into = items.find(({ id }) => id === pair.into);
  if (!from || !into) return;
  for (const { id, kind, value } of drafts) {
    const bill: BillDraft = JSON.parse(value);
    const { lines, tax } = bill;
    if (!lines || !tax) continue;
    // A line that carries an invoice_item_id keeps its old item even when the product matches.
    const merged = lines.map(line =>
      line.product_id === from.id && !line.invoice_item_id
        ? lineOfMergedItem(line, { from, into }, kind, tax)
        : line,
    );
    const amount = billTotals(merged, tax).net;
    change.update('entry_drafts', id, { value: JSON.stringify({ ...bill, lines: merged }), amount });
  }
}
