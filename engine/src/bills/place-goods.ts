import { type BillLine, lineUnits } from '@zarvo/bill-model/bill-line';
import { godownFromSaved } from '@zarvo/bill-model/line-godowns';
import type { GoodsAllocation } from '@zarvo/native-contract/books/document-fields';
import type { SavedInvoiceLine } from '@zarvo/native-contract/books/documents/saved-invoice';
import { thousandths } from '../figures/amounts';
import { fitAllocations } from '../stock-pools/allocations';
import type { Change } from '../writing/change';

/**
 * Notes the godown that a line's goods leave or enter. A saved line that names none keeps those it had, which may be
 * several, for as many units as it still moves.
 */
export function placeGoods(change: Change, id: string, line: BillLine, saved?: SavedInvoiceLine): void {
  const source = { source_type: 'invoice_item', source_id: id } as const;
  const quantity = movedUnits(lineUnits(line), line.goods_allocations);
  const location = line.stock_location;
  if (saved?.product_id === line.product_id) {
    if (location === undefined || (location === '' && !saved.stock_locations.length)) {
      fitAllocations(change, source.source_type, id, quantity);
      return;
    }
    const before = movedUnits(saved.quantity, saved.goods_allocations);
    if (location && quantity && before && godownFromSaved(saved).stock_location === location) {
      if (quantity !== before) change.updateWhere('inventory_stock_allocations', source, { quantity });
      return;
    }
  }
  if (saved) change.deleteWhere('inventory_stock_allocations', source);
  if (location && quantity) change.insert('inventory_stock_allocations', { ...source, location, quantity });
}

/** In thousandths; goods that came or went earlier lie where they were put then. */
function movedUnits(billed: number, taken: readonly GoodsAllocation[]): number {
  return Math.max(
    0,
    taken.reduce((left, part) => left - thousandths(part.quantity), thousandths(billed)),
  );
}
