import { countPacks } from '@zarvo/bill-model/bill-read/count-packs';
import { type Measure, measureLike } from '@zarvo/bill-model/bill-read/measures';
import type { PrintedLine } from '@zarvo/native-contract/control/bill-reads';
import { type PrintedName, readPrintedName } from './printed-name';
import type { ShopItem } from './shop-items';
import { printedKey } from './supplier';

export interface PrintedPacks {
  /** What a pack holds, where the bill says it in measures. */
  measures: readonly Measure[];
  /** A column of its own has them, so that the name stands for every packing of the product. */
  areInColumn: boolean;
}

export function readPrintedPacks(line: PrintedLine, { measures }: PrintedName): PrintedPacks {
  const inColumn = readPrintedName(line.printed_pack).measures;
  return inColumn.length
    ? { measures: inColumn, areInColumn: true }
    : { measures: [...measures], areInColumn: false };
}

type PackFit = 'same' | 'other' | 'unknown';

/** Whether the bill says that a pack holds what one of the item does. */
export function packFit(line: PrintedLine, { measures }: PrintedPacks, item: ShopItem): PackFit {
  if (measures.length) {
    if (isPacked(item, measures)) return 'same';
    return item.pack ? 'other' : 'unknown';
  }
  if (!item.pack) return 'same';
  if (!measureLike(item.pack, line.printed_quantity, line.printed_unit)) return 'unknown';
  return Number.isInteger(countPacks(line, item).units) ? 'same' : 'other';
}

/** Whether the line itself names the item's pack, also one of 6 PCS or 400 MTR. */
export function namesPack(line: PrintedLine, { measures }: PrintedPacks, item: ShopItem): boolean {
  if (measures.length) return isPacked(item, measures);
  const label = printedKey(item.label);
  return (
    label !== '' && new RegExp(`(?<!\\d)${label}`).test(printedKey(line.description + line.printed_pack))
  );
}

function isPacked({ packs }: ShopItem, printed: readonly Measure[]): boolean {
  return packs.some(pack =>
    printed.some(
      ({ measure, amount }) =>
        measure === pack.measure && Math.abs(amount - pack.amount) <= pack.amount / 100,
    ),
  );
}
