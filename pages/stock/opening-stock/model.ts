import type { StockBatch } from '@zarvo/native-contract/books/items/items';
import type { OpeningLot, OpeningLotFields } from '@zarvo/native-contract/books/opening-stock/opening-lots';
import { batchDatesWithoutNumberError, checkBatchDates } from '@zarvo/values/batch-dates';
import { counted } from '@zarvo/values/format';
import { roundSixDecimals } from '@zarvo/values/rounding';
import { newRowId } from '~/kit/edit-grid/new-row';
import { formatReportQuantity } from '~/kit/figures/formats';

/** An opening batch as it is edited. */
export interface LotRow extends OpeningLotFields {
  key: string;
  lines: number;
  out: number;
  /** How much of the batch is there; missing for one that isn't saved. */
  on_hand?: number;
}

export const lotIdentity = {
  rowKey: ({ key }: LotRow) => key,
  isSame: (row: LotRow, loaded: LotRow) => LOT_FIELDS.every(field => row[field] === loaded[field]),
  titleOf: lotLabel,
  refoundBy: (row: LotRow) => LOT_FIELDS.map(field => row[field]).join(),
  /** What is left of a lot that somebody else has deleted: its batch may have gone with it, and is made anew. */
  whenGone: ({ id, ...row }: LotRow): LotRow => ({ ...row, stock_batch: '' }),
};

const LOT_FIELDS = ['batch', 'manufactured', 'expiry', 'quantity'] as const;

export function isLotCellChanged(row: LotRow, loaded: LotRow | undefined, column: string): boolean {
  const field = LOT_FIELDS.find(name => name === column);
  return !loaded || (field !== undefined && row[field] !== loaded[field]);
}

/** The item's opening lots, or what its batches opened with where the books have none. */
export function lotRows(lots: readonly OpeningLot[], batches: readonly StockBatch[]): LotRow[] {
  if (lots.length > 0) return lots.map(lot => ({ ...lot, key: lot.id }));
  return batches
    .filter(batch => batch.opening_stock !== 0)
    .map(batch => ({
      key: batch.id,
      stock_batch: batch.id,
      batch: batch.number,
      manufactured: batch.manufacturing_date,
      expiry: batch.expiry_date,
      quantity: batch.opening_stock,
      lines: 0,
      out: 0,
    }));
}

export function blankLot(): LotRow {
  const texts = { stock_batch: '', batch: '', manufactured: '', expiry: '' };
  return { key: newRowId(), ...texts, quantity: 0, lines: 0, out: 0 };
}

/** Whether bills or stock documents are on the lot's batch, with its number and dates. */
export function isUsedLot({ lines }: LotRow): boolean {
  return lines > 0;
}

export function lotLabel({ batch }: LotRow): string {
  return batch ? `Batch ${batch}` : 'The stock without a batch';
}

export function lotUse(row: LotRow): string {
  return `${lotLabel(row)} is on ${counted(row.lines, 'bill or stock line')}`;
}

export function sumQuantities(rows: readonly LotRow[]): number {
  return roundSixDecimals(rows.reduce((sum, { quantity }) => sum + quantity, 0));
}

/**
 * Whether a used batch would open with less than went out of it. One that was sold below its stock before may
 * stay so: only its opening can't be lowered further.
 */
function isBelowUse(rows: readonly LotRow[], loaded: readonly LotRow[], lot: LotRow): boolean {
  const opening = (lots: readonly LotRow[]) =>
    sumQuantities(lots.filter(({ stock_batch }) => stock_batch === lot.stock_batch));
  const least = Math.min(lot.out, opening(loaded));
  return isUsedLot(lot) && lot.stock_batch !== '' && opening(rows) < least;
}

/** Why a lot can't have its new quantity; several lots of one batch are looked at together, when they are saved. */
export function quantityProblem(rows: readonly LotRow[], loaded: readonly LotRow[], lot: LotRow): string {
  const isOnly = !rows.some(({ key, stock_batch }) => key !== lot.key && stock_batch === lot.stock_batch);
  if (!isOnly || !isBelowUse([lot], loaded, lot)) return '';
  const out = formatReportQuantity(lot.out);
  return `${out} have gone out of ${lotLabel(lot).replace(/^\w/, first => first.toLowerCase())} on bills; its opening cannot be less.`;
}

/** Sentences on all that keeps the lots from being saved. */
export function lotProblems(rows: readonly LotRow[], loaded: readonly LotRow[]): string[] {
  const dates = rows.flatMap(({ batch, manufactured, expiry }, index) =>
    [...checkBatchDates(manufactured, expiry), batchDatesWithoutNumberError(batch, manufactured, expiry)]
      .filter(Boolean)
      .map(problem => `Batch ${batch || index + 1}: ${problem}`),
  );
  const used = new Map(rows.filter(isUsedLot).map(lot => [lot.stock_batch, lot]));
  const short = [...used.values()]
    .filter(lot => isBelowUse(rows, loaded, lot))
    .map(lot => {
      const out = formatReportQuantity(lot.out);
      return `${lotLabel(lot)}: ${out} have gone out of it on bills, so it cannot open with less.`;
    });
  return [...dates, ...short];
}

export function savedLot({ key, lines, out, on_hand, ...lot }: LotRow): OpeningLotFields {
  return lot;
}
