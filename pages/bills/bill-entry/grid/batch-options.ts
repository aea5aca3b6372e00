import { type BillLine, isInwardType, type StockBatch } from '@zarvo/bill-model/bill-line';
import { sortBatches } from '@zarvo/bill-model/line-batches';
import { BOUGHT_BATCH_PREFIX, originalBatchQuantities } from '@zarvo/bill-model/original-bills';
import type { BillType } from '@zarvo/native-contract/books/document-fields';
import { batchLabel, formatBatchDate, isExpired } from '@zarvo/values/batch-dates';
import type { PickOption } from '~/kit/choose/fuzzy-search';

export interface BatchOption extends PickOption {
  /** The date as DD/MM/YYYY; empty for none. */
  readonly expiry: string;
  readonly expired: boolean;
  /** What is in stock of the batch; null for one that was bought but isn't there any more. */
  readonly stock: number | null;
  /** How many units of the batch were bought on the bills that the goods go back to. */
  readonly bought: number;
}

type BatchLine = Pick<BillLine, 'batches' | 'ref_invoices'>;

/**
 * The batches that a line can take its item from. `units` has what each has left, in the order of the line's own;
 * on inward bills, where nothing is taken, they show their stock.
 */
export function batchOptions(
  line: BatchLine,
  units: readonly number[],
  docType: BillType,
  today: string,
): BatchOption[] {
  // A batch that other lines of the bill have emptied isn't offered first.
  const batches = isInwardType(docType)
    ? line.batches
    : line.batches.map((batch, index) => ({ ...batch, closing_stock: units[index] ?? 0 }));
  const bought = docType === 'PR' ? originalBatchQuantities(line) : new Map<string, number>();
  const boughtUnits = ({ number }: StockBatch) => bought.get(batchKey(number)) ?? 0;
  const isBought = ({ number }: StockBatch) => bought.has(batchKey(number));

  const sorted = sortBatches(batches, today);
  const inOrder = [...sorted.filter(isBought), ...sorted.filter(batch => !isBought(batch))];
  const known = new Set(line.batches.map(({ number }) => batchKey(number)));
  const gone = [...bought].filter(([number]) => number && !known.has(number));
  return [
    ...inOrder.map(batch => ({
      value: batch.id,
      label: batchLabel(batch.number),
      keywords: formatBatchDate(batch.expiry_date),
      expiry: formatBatchDate(batch.expiry_date),
      expired: isExpired(batch.expiry_date, today),
      stock: batch.closing_stock,
      bought: boughtUnits(batch),
    })),
    ...gone.map(([number, quantity]) => ({
      value: BOUGHT_BATCH_PREFIX + number,
      label: number,
      expiry: '',
      expired: false,
      stock: null,
      bought: quantity,
    })),
  ];
}

/** The value of the batch that the line has taken; empty for none. */
export function batchValue(line: BillLine, docType: BillType): string {
  if (line.batch_id || docType !== 'PR') return line.batch_id;
  const number = batchKey(line.batch_number);
  return number && originalBatchQuantities(line).has(number) ? BOUGHT_BATCH_PREFIX + number : '';
}

function batchKey(number: string): string {
  return number.trim().toUpperCase();
}
