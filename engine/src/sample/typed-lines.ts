import { fromExclusive } from '@zarvo/bill-model/amounts';
import { type BillLine, type BillTax, blankBillLine } from '@zarvo/bill-model/bill-line';
import { lineForItem } from '@zarvo/bill-model/item-line';
import { patchLineBatch, setLineBatch } from '@zarvo/bill-model/line-batches';
import {
  setChargeAmount,
  setLineCases,
  setLineDiscounts,
  setLineTotal,
  setLineUnits,
} from '@zarvo/bill-model/line-changes';
import { recomputeLine } from '@zarvo/bill-model/line-figures';
import type { ReturnBillLine } from '@zarvo/native-contract/books/bills/bill-lookups';
import type { BillType, DiscountStage, GoodsAllocation } from '@zarvo/native-contract/books/document-fields';
import type { StockItem } from '@zarvo/native-contract/books/items/items';
import type { SampleBatch, SampleItem } from './masters';

/** What somebody types into a line of a bill; money in rupees. */
export interface GoodsLine {
  item: SampleItem;
  units: number;
  /** In place of units. */
  cases?: number;
  batch?: SampleBatch;
  /** Before GST; the item's own when it is left out. */
  rate?: number;
  gst_rate?: number;
  discounts?: DiscountStage[];
  /** Fixes the line, whatever its units and rate come to. */
  total?: number;
  /** The bill line that comes back. */
  original?: ReturnBillLine;
  /** Goods that came or went earlier and are billed now. */
  taken?: GoodsAllocation[];
}

export interface ChargeLine {
  charge: StockItem;
  amount: number;
}

/** The line as the bill's page makes it of what is typed. */
export function typedLine(
  typed: GoodsLine | ChargeLine,
  index: number,
  type: BillType,
  tax: BillTax,
): BillLine {
  const blank = blankBillLine(String(index + 1));
  if ('charge' in typed) {
    return setChargeAmount(lineForItem(blank, typed.charge, type, tax), typed.amount, tax);
  }
  const { item, units, cases, rate, discounts, total, original, taken } = typed;
  let line = lineForItem(blank, item.listed, type, tax, original ? [original] : []);
  if (!original) line = withBatch(line, typed.batch, type);
  if (rate !== undefined || typed.gst_rate !== undefined) {
    const gst_rate = typed.gst_rate ?? line.gst_rate;
    const { included, excluded } = fromExclusive(rate ?? line.unit_price, gst_rate);
    line = recomputeLine({ ...line, gst_rate, unit_price: excluded, included_unit_price: included }, tax);
  }
  line = cases ? setLineCases(line, cases, tax) : setLineUnits(line, units, tax);
  if (discounts) line = setLineDiscounts(line, discounts, tax);
  if (total !== undefined) line = setLineTotal(line, total, tax);
  return taken ? { ...line, goods_allocations: taken } : line;
}

/** Purchases type what stands on the goods; all others choose what the item has. */
function withBatch(line: BillLine, batch: SampleBatch | undefined, type: BillType): BillLine {
  if (type !== 'PIN') return setLineBatch(line, batch?.id ?? '');
  if (!batch) return line;
  const { number: batch_number, manufactured, expiry } = batch;
  return patchLineBatch(line, { batch_number, manufactured, expiry });
}
