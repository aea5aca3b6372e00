// Rules that every screen which moves stock by hand shares.

export type StockOperation = 'receipt' | 'delivery' | 'add' | 'remove';

/** A quantity with its sign: above zero for what comes in, below it for what goes out. */
export function signedQuantity(quantity: number, operation: StockOperation): number {
  const size = Math.abs(quantity);
  return size && (operation === 'delivery' || operation === 'remove') ? -size : size;
}

interface CaseCount {
  case_quantity: number;
  pieces_per_case: number;
}

/** The changes of an entry, and with them whether its quantity now counts in cases or in units. */
export function withConversionBasis<Changes extends Partial<CaseCount>>(
  record: CaseCount,
  changes: Changes,
): Changes & { conversion_basis: 'cases' | 'units' } {
  const { case_quantity, pieces_per_case } = { ...record, ...changes };
  return { ...changes, conversion_basis: case_quantity !== 0 && pieces_per_case > 0 ? 'cases' : 'units' };
}

/** A smaller quantity is only what adding binary fractions leaves. */
const NO_QUANTITY = 1e-9;

/** What of an entry no allocation has taken; below zero when they took too much. One of them may be left out. */
export function remainingQuantity(
  total: number,
  allocations: readonly { id: string; quantity: number }[],
  exceptId?: string,
): number {
  const taken = allocations.reduce((sum, { id, quantity }) => (id === exceptId ? sum : sum + quantity), 0);
  const remaining = Math.abs(total) - taken;
  return Math.abs(remaining) < NO_QUANTITY ? 0 : remaining;
}

export interface LotRow {
  /** The batch's id; empty while the row belongs to none. */
  stock_batch: string;
  manufactured: string;
  expiry: string;
}

/** Changes one row; the dates of a batch are the same on all its rows. */
export function updateLot<Row extends LotRow>(
  rows: readonly Row[],
  index: number,
  changes: Partial<Row>,
): Row[] {
  const batch = rows[index]?.stock_batch;
  const { manufactured, expiry } = changes;
  return rows.map((row, place) => {
    if (place === index) return { ...row, ...changes };
    if (!batch || row.stock_batch !== batch) return row;
    return { ...row, manufactured: manufactured ?? row.manufactured, expiry: expiry ?? row.expiry };
  });
}
