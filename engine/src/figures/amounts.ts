import { mulDivAmount } from '@zarvo/bill-model/amounts';

// The books count in whole paise and thousandths; people and pages read rupees and units.

/** Beyond it a sum of paise would no longer be exact. */
export const LARGEST_RUPEES = 1_000_000_000_000;

/** Rupees or units, such as a barcode scanned into the field of a quantity. */
export function isTooLarge(figure: number): boolean {
  return !(Math.abs(figure) <= LARGEST_RUPEES);
}

export function rupees(paise: number): number {
  return paise / 100;
}

export function units(quantityMilli: number): number {
  return quantityMilli / 1000;
}

export function paise(rupees: number): number {
  return Math.round(rupees * 100);
}

/** What so many thousandths of a unit are worth at a unit's price, in paise; with a rate of GST, this comes on top. */
export function worth(price: number, quantityMilli: number, gstRate = 0): number {
  return paise(mulDivAmount(price, quantityMilli * (100 + gstRate), 100_000));
}

/** What one unit of so many thousandths comes to, in rupees; 0 without any. */
export function unitPrice(paise: number, quantityMilli: number, decimals = 6): number {
  const power = 10 ** decimals;
  return quantityMilli ? Math.round((paise * 10 * power) / quantityMilli) / power : 0;
}

export function thousandths(units: number): number {
  return Math.round(units * 1000);
}
