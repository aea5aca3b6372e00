/*
 * Turns a row's loosely typed sales and return amounts into finite numbers and gives their net,
 * rounded after the subtraction.
 */
import { roundToPaise } from '@zarvo/values/rounding';

interface TurnoverRow {
  sales_amount?: unknown;
  return_amount?: unknown;
}

export function companyTurnoverAmounts(row: TurnoverRow): { sale: number; ret: number; net: number } {
  const sale = amount(row.sales_amount);
  const ret = amount(row.return_amount);
  return { sale, ret, net: roundToPaise(sale - ret) };
}

function amount(value: unknown): number {
  // Null and undefined become 0 here; text such as "abc" becomes NaN, which the next step turns
  // into 0.
  const number = Number(value ?? 0);
  return Number.isFinite(number) ? number : 0;
}
