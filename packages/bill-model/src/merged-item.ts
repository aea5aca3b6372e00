/*
 * Builds a fresh line for the item merged away and one for the item that takes its place, and
 * compares the bill's line with the first to tell what was typed by hand.
 */
import type { BillType } from '@zarvo/native-contract/books/document-fields';
import { type BillLine, type BillTax, blankBillLine, isSamePrice } from './bill-line';
import { type BillItem, lineForItem } from './item-line';
import { setLineGstRate } from './line-changes';
import { recomputeLine } from './line-figures';

/** A line whose item was merged into another: it names that one, at its price unless another was typed. */
export function lineOfMergedItem(
  line: BillLine,
  { from, into }: { from: BillItem; into: BillItem },
  docType: BillType,
  tax: BillTax,
): BillLine {
  const before = lineForItem(blankBillLine(line.id), from, docType, tax);
  const after = lineForItem(blankBillLine(line.id), into, docType, tax);
  const { product_id, sku, hsn, name, category_id, gst_rate, unit_price, included_unit_price } = after;
  const named = { ...line, product_id, sku, hsn, name, category_id };
  // A GST rate other than the old item's stays, and the prices and figures with it.
  if (line.gst_rate !== before.gst_rate) return named;
  // A typed price stays as the bill shows it; setLineGstRate works out the other one.
  return isSamePrice(line, before)
    ? recomputeLine({ ...named, gst_rate, unit_price, included_unit_price }, tax)
    : setLineGstRate(named, gst_rate, tax);
}
