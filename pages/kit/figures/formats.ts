import { numberFormat } from '@zarvo/values/number-format';
import { roundToPaise } from '@zarvo/values/rounding';

// Figures as every report writes them: Indian grouping, a true minus sign, and never a negative zero.

const noDecimals = figureFormat(0, 0);
const twoDecimals = figureFormat(2, 2);
const threeDecimals = figureFormat(3, 3);
const upToThreeDecimals = figureFormat(0, 3);

type Figure = number | null | undefined;

function figureFormat(least: number, most: number): (value: Figure) => string {
  const format = numberFormat({
    minimumFractionDigits: least,
    maximumFractionDigits: most,
    signDisplay: 'negative',
  });
  return value => format(value || 0);
}

/** An amount with its paise: 12,34,567.50. */
export function formatFixedAmount(amount: number): string {
  return twoDecimals(roundToPaise(amount));
}

/** As `formatFixedAmount`, with nothing for an amount that rounds to zero. */
export function formatAmountOrBlank(amount: number): string {
  return roundToPaise(amount) ? formatFixedAmount(amount) : '';
}

/** An amount with its side, such as 250.00 Dr; nothing where it rounds to zero. */
export function formatDrCr(amount: number, credit: boolean): string {
  return roundToPaise(amount) ? `${formatFixedAmount(Math.abs(amount))} ${credit ? 'Cr' : 'Dr'}` : '';
}

/** A balance with its side: 250.00 Dr above zero, 250.00 Cr below it, and 0.00 Dr at it. */
export function formatBalance(balance: number): string {
  return formatDrCr(balance, balance < 0) || '0.00 Dr';
}

/** An amount without its paise, where there is no room for them: 12,34,568. */
export const formatWholeRupees = noDecimals;
export const formatReportAmount = twoDecimals;
export const formatThreeDecimals = threeDecimals;
export const formatReportQuantity = upToThreeDecimals;

/** The given format, with nothing for zero. */
export function blankZero(format: (value: number) => string): (value: Figure) => string {
  return value => (value ? format(value) : '');
}

/** A count with its commas: 1,234. */
export const formatCount = numberFormat({});
