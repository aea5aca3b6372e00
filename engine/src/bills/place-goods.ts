import { type BillLine, lineUnits } from '@zarvo/bill-model/bill-line';
import type { GoodsAllocation } from '@zarvo/native-contract/books/document-fields';
import type { SavedInvoiceLine } from '@zarvo/native-contract/books/documents/saved-invoice';
import type { Change } from '../change';
import { thousandths } from '../figures/amounts';

/**
 * Notes the godown that a line's goods leave or enter. A saved line that names none keeps those it had, which may be
 * several, as long as the same goods move.
 */
export function placeGoods(change: Change, id: string, line: BillLine, saved?: SavedInvoiceLine): void {
  const quantity = movedUnits(lineUnits(line), line.goods_allocations);
  if (saved) {
    if (hasSameGoods(line, saved, quantity) && liesThere(line.stock_location, saved, quantity)) return;
    change.deleteWhere('inventory_stock_allocations', { source_type: 'invoice_item', source_id: id });
  }
  if (!line.stock_location || quantity <= 0) return;
  change.insert('inventory_stock_allocations', {
    source_type: 'invoice_item',
    source_id: id,
    location: line.stock_location,
    quantity,
  });
}

/** In thousandths; goods that came or went earlier lie where they were put then. */
function movedUnits(billed: number, taken: readonly GoodsAllocation[]): number {
  return taken.reduce((left, part) => left - thousandths(part.quantity), thousandths(billed));
}

function hasSameGoods(line: BillLine, saved: SavedInvoiceLine, quantity: number): boolean {
  const isSameBatch =
    line.batch_number === saved.batch_number &&
    line.manufactured === saved.manufactured &&
    line.expiry === saved.expiry;
  return (
    line.product_id === saved.product_id &&
    isSameBatch &&
    movedUnits(saved.quantity, saved.goods_allocations) === quantity
  );
}

function liesThere(godown: string | undefined, { stock_locations }: SavedInvoiceLine, quantity: number) {
  if (godown === undefined) return true;
  const [only, ...others] = stock_locations;
  if (!only) return godown === '';
  return others.length === 0 && only.location === godown && thousandths(only.quantity) === quantity;
}
