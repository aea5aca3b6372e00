/**
 * What a bill charges for a unit with GST, as `salePrice` has it, in SQL over a row `item` of `stock` and its `product`:
 * many dealers type the price before GST alone.
 */
export const SALE_PRICE = `
  iif(item.sale_price = 0, round(coalesce(item.alternate_sale_price, 0) * (100 + coalesce(product.gst_rate, 0)) / 100, 2),
    item.sale_price)`;
