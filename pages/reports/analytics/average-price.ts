import { roundSixDecimals } from '@zarvo/values/rounding';

/** What a unit, a litre or a kilogram came to. Goods without a price count neither in the amount nor in the quantity. */
export function averagePrice(amount = 0, pricedQuantity = 0): number {
  return pricedQuantity ? roundSixDecimals(amount / pricedQuantity) : 0;
}
