import { formatMoney } from '@zarvo/values/format';
import { numberFormat } from '@zarvo/values/number-format';

// Figures and dates as saved documents show them; nothing is shown for 0.

export { formatBatchDate as day } from '@zarvo/values/batch-dates';

const twoDecimals = numberFormat({
  minimumFractionDigits: 2,
  maximumFractionDigits: 2,
  signDisplay: 'negative',
});

export function money(amount: number | null | undefined): string {
  return amount ? twoDecimals(amount) : '';
}

const chargedRate = numberFormat({
  minimumFractionDigits: 2,
  maximumFractionDigits: 6,
  signDisplay: 'negative',
});

/** With all decimals that it was charged with: its party works the line out again. */
export function rate(amount: number): string {
  return amount ? chargedRate(amount) : '';
}

export function count(quantity: number | null | undefined): string {
  return quantity ? formatMoney(quantity, true) : '';
}

export function sameDay(a: string | null | undefined, b: string | null | undefined): boolean {
  return (a ?? '').slice(0, 10) === (b ?? '').slice(0, 10);
}
