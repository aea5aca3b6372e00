/** The number by which people call a delivery note, of a row of `inventory_movements` in SQL; empty without any. */
export function goodsNumberInSql(goods: string): string {
  return `coalesce(nullif(${goods}.document_reference, ''), ${goods}.reference)`;
}

/**
 * The same over the `goods` that a bill has `taken`. Where their note has no number, that is the one which the bill was
 * saved with.
 */
export const TAKEN_GOODS_NUMBER = `coalesce(nullif(${goodsNumberInSql('goods')}, ''), taken.reference)`;
