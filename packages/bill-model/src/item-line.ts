/*
 * Builds the bill line that stands for a stock item or charge, and rebuilds it when the bill
 * changes type. The item's prices go first into a blank line along with its other fields, then a
 * batch is set, and the figures come last because they depend on rate and quantity. The bill type
 * steers the prices, the batch and the original bills on offer: a sale reads the sale price, a
 * purchase the purchase price, and other types start at zero. No state is shared, and the line
 * passed in is left unchanged.
 */
import type { ReturnBillLine } from '@zarvo/native-contract/books/bills/bill-lookups';
import type { BillType, LineType } from '@zarvo/native-contract/books/document-fields';
import { fromExclusive, fromInclusive, type PricePair } from './amounts';
import { type BillLine, type BillTax, blankBillLine, isReturnType, type StockBatch } from './bill-line';
import { CHARGE_TYPE_LABELS } from './document-types';
import { setLineBatch } from './line-batches';
import { recomputeLine } from './line-figures';
import { chooseOriginalBill } from './original-bills';

/** What a bill reads of a stock item or charge. */
export interface BillItem {
  id: string;
  entry_type: LineType;
  name: string;
  sku: string;
  hsn: string;
  category: string;
  gst_rate: number;
  pieces_per_case: number;
  quantity_conversion_factor: number;
  converted_unit: string;
  /** With GST, and the one before GST where it was given. */
  sale_price: number;
  alternate_sale_price: number | null;
  purchase_price: number;
  /**
   * Only "inclusive" and "exclusive" are understood. With a GSTIN, other text makes the purchase
   * price unknown.
   */
  purchase_price_tax_basis: string;
  batches: StockBatch[];
}

export const CHARGE_TYPE_OPTIONS = (['ADD', 'LESS', 'ADDG'] as const).map(value => ({
  value,
  label: CHARGE_TYPE_LABELS[value],
}));

const NO_PRICE: PricePair = { included: 0, excluded: 0 };

export function isChargeItem(item: Pick<BillItem, 'entry_type'>): boolean {
  return item.entry_type !== 'ITEM';
}

export function salePrice(
  item: Pick<BillItem, 'sale_price' | 'alternate_sale_price' | 'gst_rate'>,
): PricePair {
  const excluded = item.alternate_sale_price ?? 0;
  // A null, zero, negative or non-finite price before GST counts as not given, so the pair is
  // worked out from the sale price.
  if (!Number.isFinite(excluded) || excluded <= 0) return fromInclusive(item.sale_price, item.gst_rate);
  if (!item.sale_price) return fromExclusive(excluded, item.gst_rate);
  // Two given prices stand as they are: 118 with 99 stays that pair, whatever the GST rate.
  return { included: item.sale_price, excluded };
}

export function purchasePrice(
  item: Pick<BillItem, 'purchase_price' | 'purchase_price_tax_basis' | 'gst_rate'>,
  hasGstin: boolean,
): PricePair | null {
  const price = item.purchase_price;
  if (!Number.isFinite(price) || price < 0) return null;
  // Without a GSTIN the basis is not consulted, and one price serves for both.
  if (!hasGstin) return { included: price, excluded: price };
  if (item.purchase_price_tax_basis === 'inclusive') return fromInclusive(price, item.gst_rate);
  if (item.purchase_price_tax_basis === 'exclusive') return fromExclusive(price, item.gst_rate);
  return null;
}

/** The line starts afresh with the item; only its id stays, and on a purchase a batch typed ahead. */
export function lineForItem(
  line: BillLine,
  item: BillItem,
  docType: BillType,
  tax: BillTax,
  returnLines: readonly ReturnBillLine[] = [],
): BillLine {
  const prices = startPrices(item, docType, tax);
  const isPurchase = docType === 'PIN';
  // The typed batch is spread last so that it overrides the blank fields. A line that already had
  // an item loses its batch, since that belonged to the earlier item.
  const started: BillLine = {
    ...blankBillLine(line.id),
    product_id: item.id,
    line_type: item.entry_type,
    sku: item.sku,
    hsn: item.hsn,
    name: item.name,
    category_id: item.category,
    gst_rate: item.gst_rate,
    quantity: isChargeItem(item) ? 1 : 0,
    pieces_per_case: item.pieces_per_case,
    quantity_conversion_factor: item.quantity_conversion_factor,
    converted_unit: item.converted_unit,
    unit_price: prices.excluded,
    included_unit_price: prices.included,
    discount_tax_basis: tax.hasGstin ? 'exclusive' : 'inclusive',
    batches: isPurchase ? [] : item.batches,
    ref_invoices: isReturnType(docType) ? returnLines.filter(({ product_id }) => product_id === item.id) : [],
    ...(isPurchase && !line.product_id && typedBatch(line)),
  };
  // A purchase skips this step: its list of batches is empty, so setLineBatch would clear the
  // typed number and dates.
  const batched = isPurchase ? started : setLineBatch(started, obviousBatch(item.batches, docType)?.id ?? '');
  const [original, ...others] = batched.ref_invoices;
  // A single original bill is chosen at once; with none or several, the line is only recomputed.
  return original && !others.length
    ? chooseOriginalBill(batched, original.key, tax)
    : recomputeLine(batched, tax);
}

/**
 * The item once more, for a bill that has become one of another type: price, batches and original bill are chosen
 * anew, the units stay.
 */
export function lineForType(line: BillLine, item: BillItem, docType: BillType, tax: BillTax): BillLine {
  const { quantity, case_quantity, conversion_basis, stock_location } = line;
  const units = { quantity, case_quantity, conversion_basis };
  // The key is left out when undefined, so that it can't overwrite what the fresh line holds.
  const godown = stock_location === undefined ? undefined : { stock_location };
  // lineForItem has computed figures for its own starting quantity, so they are computed again
  // once the old units are back.
  return recomputeLine({ ...lineForItem(line, item, docType, tax), ...units, ...godown }, tax);
}

/** A return takes its rate from the bill that the goods come back from. */
function startPrices(item: BillItem, docType: BillType, tax: BillTax): PricePair {
  if (docType === 'SIN') return salePrice(item);
  // Zeros result both from a null purchase price and from the types that are neither sale nor
  // purchase.
  return (docType === 'PIN' && purchasePrice(item, tax.hasGstin)) || NO_PRICE;
}

function typedBatch({ batch_number, manufactured, expiry }: BillLine) {
  // Dates typed without a number are dropped, and a number of spaces counts as none.
  return batch_number.trim() ? { batch_number, manufactured, expiry } : undefined;
}

/** The only batch; on a sale also the only one with stock. */
export function obviousBatch(batches: readonly StockBatch[], docType: BillType): StockBatch | undefined {
  // An only batch is taken even when sold out. With stocks of 0 and 5, a sale gets the second
  // batch and other types get none.
  if (batches.length === 1) return batches[0];
  const stocked = batches.filter(batch => batch.closing_stock > 0);
  return docType === 'SIN' && stocked.length === 1 ? stocked[0] : undefined;
}

export function newChargeLine(id: string, tax: BillTax): BillLine {
  return {
    ...blankBillLine(id),
    line_type: 'ADD',
    quantity: 1,
    discount_tax_basis: tax.hasGstin ? 'exclusive' : 'inclusive',
  };
}
