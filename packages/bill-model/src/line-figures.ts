import {
  addAmounts,
  convertQuantity,
  fromExclusive,
  fromInclusive,
  mulDivAmount,
  multiplyAmounts,
  roundAmount,
  splitInclusive,
  subtractAmounts,
  type TaxSplit,
} from './amounts';
import { type BillLine, type BillTax, isBlankLine, isSamePrice, lineUnits } from './bill-line';
import { applyDiscountStages } from './discounts';

type TaxRates = Pick<BillLine, 'cgst_rate' | 'sgst_rate' | 'igst_rate'>;
type TaxedAmount = TaxSplit & { net_amount: number };

/** In rupees: as much GST may be left of rounding where a billed line comes back in many parts. */
const MOST_GST_ROUNDED = 0.2;

/** Every change of a line ends here. */
export function recomputeLine(line: BillLine, tax: BillTax): BillLine {
  if (isBlankLine(line)) return line;
  const quantity = lineUnits(line) || line.quantity;
  return computeLine({ ...line, quantity, ...fixedRates(line, quantity) }, tax.hasGstin, tax.isIgst);
}

/** The rates that follow from a typed total. */
function fixedRates(line: BillLine, quantity: number) {
  const { calculation_mode, entered_amount, amount_tax_basis, gst_rate } = line;
  if (calculation_mode !== 'line_total' || !(quantity > 0) || !(entered_amount > 0)) return undefined;
  const rate = mulDivAmount(entered_amount, 1, quantity);
  const pair =
    amount_tax_basis === 'inclusive' ? fromInclusive(rate, gst_rate) : fromExclusive(rate, gst_rate);
  return { unit_price: pair.excluded, included_unit_price: pair.included };
}

export function computeLine(line: BillLine, hasGstin: boolean, isIgst: boolean): BillLine {
  const rates = taxRates(line.gst_rate, isIgst);
  const full = undiscounted(line, rates, hasGstin);

  const onNet = line.discount_tax_basis === 'inclusive';
  const base = onNet ? full.net_amount : full.taxable_amount;
  const { stages, total, error } = applyDiscountStages(base, convertedQuantity(line), line.discounts);

  const discounted = error === '' && stages.length > 0;
  const left = subtractAmounts(base, total);
  const figures = !discounted ? full : onNet ? taxWithin(left, rates) : taxOnTop(left, rates);
  return {
    ...line,
    ...rates,
    ...figures,
    gross_amount: full.taxable_amount,
    discounts: stages,
    discount_error: error,
    discount_amount: total,
    discount_percentage: base === 0 ? 0 : mulDivAmount(total, 100, base),
  };
}

function undiscounted(line: BillLine, rates: TaxRates, hasGstin: boolean): TaxedAmount {
  const entered = line.calculation_mode === 'quantity' ? undefined : roundAmount(line.entered_amount);
  const beforeGst = entered === undefined ? hasGstin : line.amount_tax_basis === 'exclusive';
  const amount = entered ?? unitsAtRate(line, beforeGst);
  const whole = beforeGst ? taxOnTop(amount, rates) : taxWithin(amount, rates);
  return entered === undefined && isAllLeft(line) ? withTaxLeft(line, whole, rates) : whole;
}

/** Whether the goods are all that a line of their bill has left, at its price, or the last of them. */
function isAllLeft(line: BillLine): boolean {
  const { ref_invoices, original_invoice_number, quantity } = line;
  if (original_invoice_number === '') return false;
  return (
    line.takes_gst_left === true ||
    ref_invoices.some(original => original.left === quantity && isSamePrice(original, line))
  );
}

/**
 * They come back with the GST that is left of the bill's, which both prices tell together: what came back before had a GST
 * of its own, rounded by itself.
 */
function withTaxLeft(line: BillLine, whole: TaxedAmount, rates: TaxRates): TaxedAmount {
  const [taxable_amount, net_amount] = [unitsAtRate(line, true), unitsAtRate(line, false)];
  const tax = subtractAmounts(net_amount, taxable_amount);
  const rounded = subtractAmounts(tax, subtractAmounts(whole.net_amount, whole.taxable_amount));
  if (Math.abs(rounded) > MOST_GST_ROUNDED) return whole;
  if (rates.igst_rate) return { ...whole, igst_amount: tax, taxable_amount, net_amount };
  const half = mulDivAmount(tax, 1, 2);
  // Within the state both halves are always the same.
  if (addAmounts(half, half) !== tax) return whole;
  return { ...whole, cgst_amount: half, sgst_amount: half, taxable_amount, net_amount };
}

function unitsAtRate(line: BillLine, beforeGst: boolean): number {
  return multiplyAmounts(line.quantity, beforeGst ? line.unit_price : line.included_unit_price);
}

function taxRates(gstRate: number, isIgst: boolean): TaxRates {
  return isIgst
    ? { cgst_rate: 0, sgst_rate: 0, igst_rate: gstRate }
    : { cgst_rate: gstRate / 2, sgst_rate: gstRate / 2, igst_rate: 0 };
}

function taxOnTop(taxable_amount: number, rates: TaxRates): TaxedAmount {
  const cgst_amount = mulDivAmount(taxable_amount, rates.cgst_rate, 100);
  const sgst_amount = mulDivAmount(taxable_amount, rates.sgst_rate, 100);
  const igst_amount = mulDivAmount(taxable_amount, rates.igst_rate, 100);
  const taxes = addAmounts(addAmounts(cgst_amount, sgst_amount), igst_amount);
  const net_amount = addAmounts(taxable_amount, taxes);
  return { cgst_amount, sgst_amount, igst_amount, taxable_amount, net_amount };
}

/** What a taxable value comes to with its GST. */
export function amountWithGst(taxable: number, gstRate: number, isIgst: boolean): number {
  return taxOnTop(taxable, taxRates(gstRate, isIgst)).net_amount;
}

/**
 * What is left of a billed taxable value, so that the rest of the net amount is the GST that is left. That has two equal
 * halves within the state, and is never another one than its rate makes of the value, but for what was rounded.
 */
export function taxableLeft(net: number, taxable: number, gstRate: number, isIgst: boolean): number {
  const rounded = subtractAmounts(net, amountWithGst(taxable, gstRate, isIgst));
  if (Math.abs(rounded) > MOST_GST_ROUNDED) return taxableWithin(net, taxable, gstRate, isIgst);
  const half = mulDivAmount(subtractAmounts(net, taxable), 1, 2);
  return isIgst || addAmounts(half, half) === subtractAmounts(net, taxable)
    ? taxable
    : addAmounts(taxable, 0.01);
}

/** The taxable value, lowered where the taxes on it would round to more than this net amount has room for. */
function taxableWithin(net: number, taxable: number, gstRate: number, isIgst: boolean): number {
  const isWithin = (value: number) => amountWithGst(value, gstRate, isIgst) <= net;
  if (isWithin(taxable)) return taxable;
  let lower = Math.min(taxable, addAmounts(fromInclusive(net, gstRate).excluded, 0.01));
  while (lower > 0 && !isWithin(lower)) lower = subtractAmounts(lower, 0.01);
  return lower;
}

function taxWithin(net_amount: number, rates: TaxRates): TaxedAmount {
  return {
    ...splitInclusive(net_amount, rates.cgst_rate, rates.sgst_rate, rates.igst_rate),
    net_amount,
  };
}

/** Only discounts by the converted unit ask for it. */
function convertedQuantity(line: BillLine): number {
  if (!line.discounts.some(({ basis }) => basis === 'per_converted_unit')) return 0;
  const { quantity_conversion_factor: factor, conversion_precision: precision } = line;
  return line.conversion_basis === 'cases'
    ? convertQuantity(line.case_quantity, factor, precision, line.pieces_per_case)
    : convertQuantity(line.quantity, factor, precision);
}

/** The rate that the bill shows. */
export function lineRate(line: BillLine, tax: BillTax): number {
  return tax.hasGstin ? line.unit_price : line.included_unit_price;
}

/** Before discounts, as the bill shows amounts: a total with GST inside is typed from retail bills. */
export function lineGross(line: BillLine, tax: BillTax): number {
  if (line.calculation_mode === 'quantity') return unitsAtRate(line, tax.hasGstin);
  const isShown = (line.amount_tax_basis === 'exclusive') === tax.hasGstin;
  if (isShown || line.calculation_mode === 'amount') return line.entered_amount;
  return lineShownAmount(recomputeLine({ ...line, discounts: [] }, tax), tax);
}

export function lineShownAmount(line: BillLine, tax: BillTax): number {
  return tax.hasGstin ? line.taxable_amount : line.net_amount;
}
