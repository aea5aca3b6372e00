/**
 * Writes numbers as India does, those below zero with the minus sign that is as wide as a digit. The first formatter
 * takes the platform some 15 ms, so it is made at its first use: every thread of every process reads this file at its
 * start.
 */
export function numberFormat(options: Intl.NumberFormatOptions): (value: number) => string {
  let format: Intl.NumberFormat | undefined;
  return value => {
    format ??= new Intl.NumberFormat('en-IN', options);
    return format.format(value).replace('-', '−');
  };
}
