import { InvoiceDecimal } from './invoice-decimal';

// Every operation works exactly and rounds its result once, to the paisa, halves away from zero. Nearly all
// figures of a bill have few digits; they are computed as whole numbers, the others as exact fractions.

const MOST_DECIMALS = 1e6;
/** Up to 15 digits a number and its shortest text stand for each other. */
const WHOLE_LIMIT = 1e15;

export interface PricePair {
  included: number;
  excluded: number;
}

export interface TaxSplit {
  cgst_amount: number;
  sgst_amount: number;
  igst_amount: number;
  taxable_amount: number;
}

export function roundAmount(amount: number): number {
  // Adding 0 makes a plain 0 of −0, here and below.
  return isWholePaise(amount) ? amount + 0 : mulDivAmount(amount, 1, 1);
}

export function isAmount(value: number): boolean {
  return Number.isFinite(value) && value >= 0;
}

export function addAmounts(a: number, b: number): number {
  if (isWholePaise(a) && isWholePaise(b)) return (Math.round(a * 100) + Math.round(b * 100)) / 100;
  return InvoiceDecimal.from(a).add(InvoiceDecimal.from(b)).round();
}

export function subtractAmounts(a: number, b: number): number {
  return addAmounts(a, -b);
}

export function multiplyAmounts(a: number, b: number): number {
  return mulDivAmount(a, b, 1);
}

/** a × b ÷ c */
export function mulDivAmount(a: number, b: number, c: number): number {
  return (
    wholeNumberRatio(a, b, c) ??
    InvoiceDecimal.from(a).multiply(InvoiceDecimal.from(b)).divide(InvoiceDecimal.from(c)).round()
  );
}

const MOST_PRICE_DECIMALS = 10;

/** The price of a unit, with as many decimals as it takes for all of them together to be worth the total. */
export function priceForTotal(total: number, quantity: number): number {
  const exact = total / quantity;
  for (let decimals = 2; decimals < MOST_PRICE_DECIMALS; decimals++) {
    const price = Number(exact.toFixed(decimals));
    if (multiplyAmounts(price, quantity) === total) return price;
  }
  return exact;
}

/** How much a quantity is in the item's converted unit, such as litres for bottles. */
export function convertQuantity(quantity: number, factor: number, precision: number, pieces = 1): number {
  if (![quantity, factor, pieces].every(Number.isFinite)) return 0;
  if (!Number.isInteger(precision) || precision < 0 || precision > 6) return 0;
  if (!quantity || !factor || !pieces) return 0;
  return InvoiceDecimal.from(quantity)
    .multiply(InvoiceDecimal.from(pieces))
    .multiply(InvoiceDecimal.from(factor))
    .round(precision);
}

export function fromInclusive(price: number, gstRate: number): PricePair {
  return { included: price, excluded: mulDivAmount(price, 100, 100 + gstRate) };
}

export function fromExclusive(price: number, gstRate: number): PricePair {
  return { included: mulDivAmount(price, 100 + gstRate, 100), excluded: price };
}

/** The taxable value takes what rounding the taxes leaves over: all four add up to the amount. */
export function splitInclusive(
  amount: number,
  cgstRate: number,
  sgstRate: number,
  igstRate: number,
): TaxSplit {
  const whole = 100 + cgstRate + sgstRate + igstRate;
  const cgst_amount = mulDivAmount(amount, cgstRate, whole);
  const sgst_amount = mulDivAmount(amount, sgstRate, whole);
  const igst_amount = mulDivAmount(amount, igstRate, whole);
  const taxes = addAmounts(addAmounts(cgst_amount, sgst_amount), igst_amount);
  return { cgst_amount, sgst_amount, igst_amount, taxable_amount: subtractAmounts(amount, taxes) };
}

function isWholePaise(amount: number): boolean {
  const paise = Math.round(amount * 100);
  return paise / 100 === amount && Math.abs(paise) < WHOLE_LIMIT;
}

/** The power of ten that makes a number whole; 0 for one with too many digits for the quick way. */
function wholeBy(value: number): number {
  for (let power = 1; power <= MOST_DECIMALS; power *= 10) {
    const whole = Math.round(value * power);
    if (whole / power === value) return Math.abs(whole) < WHOLE_LIMIT ? power : 0;
  }
  return 0;
}

/** a × b ÷ c in whole numbers, or nothing when a step of it would need more digits than a number holds. */
function wholeNumberRatio(a: number, b: number, c: number): number | undefined {
  const powerA = wholeBy(a);
  const powerB = wholeBy(b);
  const powerC = wholeBy(c);
  if (!powerA || !powerB || !powerC || !c) return undefined;

  const shift = (powerC * 100) / (powerA * powerB);
  const product = Math.round(a * powerA) * Math.round(b * powerB) * Math.max(shift, 1);
  const divisor = Math.round(c * powerC) * Math.max(Math.round(1 / shift), 1);
  const dividend = Math.abs(product);
  const by = Math.abs(divisor);
  if (dividend > Number.MAX_SAFE_INTEGER || by * 2 > Number.MAX_SAFE_INTEGER) return undefined;

  const rest = dividend % by;
  const paise = (dividend - rest) / by + (rest * 2 >= by ? 1 : 0);
  return (product < 0 === divisor < 0 ? paise : -paise) / 100 + 0;
}
