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
import { type BillLine, type BillTax, isBlankLine, lineUnits } from './bill-line';
import { applyDiscountStages } from './discounts';

type TaxRates = Pick<BillLine, 'cgst_rate' | 'sgst_rate' | 'igst_rate'>;
type TaxedAmount = TaxSplit & { net_amount: number };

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
  return beforeGst ? taxOnTop(amount, rates) : taxWithin(amount, rates);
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
