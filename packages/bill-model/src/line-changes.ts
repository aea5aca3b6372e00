import type { BillType, DiscountStage, LineType } from '@zarvo/native-contract/books/document-fields';
import { fromExclusive, fromInclusive, type PricePair, priceForTotal, roundAmount } from './amounts';
import { type BillLine, type BillTax, roundQuantity } from './bill-line';
import { computeLine, lineRate, recomputeLine } from './line-figures';

// What a typed value does to a line; each gives the new line with its figures worked out.

export function setLineUnits(line: BillLine, units: number, tax: BillTax): BillLine {
  const quantity = roundQuantity(units);
  const changed = withQuantity(line, quantity);
  return recomputeLine({ ...changed, case_quantity: 0, conversion_basis: 'units' }, tax);
}

export function setLineCases(line: BillLine, cases: number, tax: BillTax): BillLine {
  const case_quantity = roundQuantity(cases);
  const quantity = roundQuantity(case_quantity * (line.pieces_per_case || 1));
  return recomputeLine({ ...withQuantity(line, quantity), case_quantity, conversion_basis: 'cases' }, tax);
}

/** What GST a bill has left for its last goods is another one for more or fewer of them. */
function withQuantity(line: BillLine, quantity: number): BillLine {
  const isSame = quantity === line.quantity;
  return { ...line, quantity, ...(!isSame && line.takes_gst_left && { takes_gst_left: undefined }) };
}

/** The rate as the bill shows it. */
export function setLineRate(line: BillLine, rate: number, tax: BillTax): BillLine {
  return withRate(line, shownPrices(rate, line.gst_rate, tax), tax);
}

export function setLineInclusiveRate(line: BillLine, rate: number, tax: BillTax): BillLine {
  return withRate(line, fromInclusive(rate, line.gst_rate), tax);
}

/**
 * The bill is taxed in another way, such as for another party. On a purchase the rate that the user sees stays, since
 * it was typed from the supplier's bill or is what the item costs; sales have a price before GST and one with it.
 */
export function setLineTax(line: BillLine, docType: BillType, tax: BillTax, before: BillTax): BillLine {
  if (tax.hasGstin === before.hasGstin) return recomputeLine(line, tax);
  const basis = tax.hasGstin ? 'exclusive' : 'inclusive';
  const prices =
    docType === 'PIN' ? unitPrices(shownPrices(lineRate(line, before), line.gst_rate, tax)) : undefined;
  return recomputeLine({ ...line, ...prices, discount_tax_basis: basis, amount_tax_basis: basis }, tax);
}

/**
 * A saved bill is taxed in another way. What its lines come to with GST was agreed, posted and perhaps paid: it stays,
 * and the rate that the bill shows from now on follows. Typed totals and discounts know whether GST is in them.
 */
export function setSavedLineTax(line: BillLine, tax: BillTax, before: BillTax): BillLine {
  if (tax.hasGstin === before.hasGstin || line.calculation_mode !== 'quantity')
    return recomputeLine(line, tax);
  const undiscounted = (hasGstin: boolean) => computeLine({ ...line, discounts: [] }, hasGstin, tax.isIgst);
  const agreed = undiscounted(before.hasGstin);
  // A rate that leads there already may have been typed: one that is worked out would have other decimals.
  if (undiscounted(tax.hasGstin).taxable_amount === agreed.taxable_amount) return recomputeLine(line, tax);
  const rate = tax.hasGstin
    ? { unit_price: priceForTotal(agreed.taxable_amount, line.quantity) }
    : { included_unit_price: priceForTotal(agreed.net_amount, line.quantity) };
  return recomputeLine({ ...line, ...rate }, tax);
}

/** A typed rate frees a line from its typed total. */
function withRate(line: BillLine, prices: PricePair, tax: BillTax): BillLine {
  const freed =
    line.calculation_mode === 'line_total'
      ? ({ calculation_mode: 'quantity', entered_amount: 0 } as const)
      : undefined;
  return recomputeLine({ ...line, ...freed, ...unitPrices(prices) }, tax);
}

/** Fixes the line at a total, or with none goes back to units × rate. */
export function setLineTotal(line: BillLine, total: number | null, tax: BillTax): BillLine {
  const isAmount = line.calculation_mode === 'amount';
  if (total === null) {
    const calculation_mode = isAmount ? 'amount' : 'quantity';
    return recomputeLine({ ...line, calculation_mode, entered_amount: 0 }, tax);
  }
  return recomputeLine(
    {
      ...line,
      calculation_mode: isAmount ? 'amount' : 'line_total',
      entered_amount: roundAmount(total),
      amount_tax_basis: tax.hasGstin ? 'exclusive' : 'inclusive',
    },
    tax,
  );
}

/** The rate that the bill shows stays; the other one follows. */
export function setLineGstRate(line: BillLine, gst_rate: number, tax: BillTax): BillLine {
  const shown = tax.hasGstin ? line.unit_price : line.included_unit_price;
  return recomputeLine({ ...line, gst_rate, ...unitPrices(shownPrices(shown, gst_rate, tax)) }, tax);
}

export function setChargeAmount(line: BillLine, amount: number, tax: BillTax): BillLine {
  const prices = unitPrices(shownPrices(amount, line.gst_rate, tax));
  return recomputeLine({ ...line, quantity: 1, ...prices }, tax);
}

export function setChargeType(line: BillLine, line_type: LineType, tax: BillTax): BillLine {
  return recomputeLine({ ...line, line_type, gst_rate: line_type === 'ADDG' ? line.gst_rate : 0 }, tax);
}

function shownPrices(price: number, gstRate: number, tax: BillTax): PricePair {
  return tax.hasGstin ? fromExclusive(price, gstRate) : fromInclusive(price, gstRate);
}

function unitPrices({ included, excluded }: PricePair) {
  return { unit_price: excluded, included_unit_price: included, takes_gst_left: undefined };
}

export function setLineDiscounts(line: BillLine, discounts: DiscountStage[], tax: BillTax): BillLine {
  return recomputeLine({ ...line, discounts }, tax);
}

/** Empty stages fill the places before the index; none are kept at the end. */
export function setDiscountStage(
  line: BillLine,
  index: number,
  stage: DiscountStage,
  tax: BillTax,
): BillLine {
  const stages = [...line.discounts];
  while (stages.length < index) stages.push({ basis: 'amount', value: 0 });
  stages[index] = stage;
  const last = stages.findLastIndex(({ value }) => value !== 0);
  return setLineDiscounts(line, stages.slice(0, last + 1), tax);
}

export function setDiscountPercent(line: BillLine, value: number, tax: BillTax, index = 0): BillLine {
  return setDiscountStage(line, index, { basis: 'percent', value }, tax);
}

export function setDiscountAmount(line: BillLine, value: number, tax: BillTax, index = 0): BillLine {
  return setDiscountStage(line, index, { basis: 'amount', value: roundAmount(value) }, tax);
}
