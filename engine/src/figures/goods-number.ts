/** The number by which people call a delivery note, of a row of `inventory_movements` in SQL; empty where none was noted. */
export function goodsNumberInSql(goods: string): string {
  return `coalesce(nullif(${goods}.document_reference, ''), ${goods}.reference)`;
}
