// Numbers in the cells of an entry's grid: Indian digit grouping, and nothing at all for 0.

const amount = grouped(2, 2);
/** Always with its two decimals: outside the cells, 0.00 is worth saying. */
export const twoDecimals = amount.format;
const quantity = grouped(0, 3);
const percent = grouped(0, 2);

/** Rates, amounts and the MRP. */
export const formatGridAmount = (value: number): string => (value ? amount.format(value) : '');
/** Units, cases, stock and GST rates. */
export const formatGridQuantity = (value: number): string => (value ? quantity.format(value) : '');
export const formatGridPercent = (value: number): string => (value ? percent.format(value) : '');

function grouped(minimumFractionDigits: number, maximumFractionDigits: number): Intl.NumberFormat {
  return new Intl.NumberFormat('en-IN', { minimumFractionDigits, maximumFractionDigits });
}
