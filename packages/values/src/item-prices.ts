export interface ItemPrices {
  /** With GST; the alternate one is before it. */
  sale_price: number;
  alternate_sale_price: number | null;
  mrp: number;
}

/** Prices are typed to the paisa: less than this isn't a difference. */
const TOLERANCE = 0.001;

/** Why changed prices can't be saved; empty when they can. Prices that broke the rules before may stay. */
export function checkItemPrices(name: string, prices: ItemPrices, saved?: ItemPrices): string {
  const { sale_price: sale, alternate_sale_price: before, mrp } = prices;
  const isChanged = (...fields: (keyof ItemPrices)[]) =>
    fields.some(field => (prices[field] ?? 0) !== (saved?.[field] ?? 0));
  if (isChanged('sale_price', 'mrp') && mrp > 0 && sale > mrp + TOLERANCE) {
    return `${name}: the sale price ${sale.toFixed(2)} is above the MRP ${mrp.toFixed(2)}.`;
  }
  const isAbove = before !== null && sale > 0 && before > sale + TOLERANCE;
  if (isAbove && isChanged('alternate_sale_price', 'sale_price')) {
    return `${name}: the price before GST ${before.toFixed(2)} is above the price with GST ${sale.toFixed(2)}.`;
  }
  return '';
}
