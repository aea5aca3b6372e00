import { numberFormat } from '@zarvo/values/number-format';

// Numbers in the cells of an entry's grid: Indian digit grouping, and nothing at all for 0.

/** A number always with its two decimals: outside the cells, 0.00 is worth saying. */
export const twoDecimals = numberFormat({ minimumFractionDigits: 2, maximumFractionDigits: 2 });
const quantity = numberFormat({ maximumFractionDigits: 3 });
const percent = numberFormat({ maximumFractionDigits: 2 });

/** A rate, an amount or an MRP. */
export const formatGridAmount = (value: number): string => (value ? twoDecimals(value) : '');
/** Units, cases, stock or a GST rate. */
export const formatGridQuantity = (value: number): string => (value ? quantity(value) : '');
export const formatGridPercent = (value: number): string => (value ? percent(value) : '');
