import { roundToPaise } from '@zarvo/values/rounding';
import { searchText } from '~/runtime/search/search-readers';

const DECIMAL = /^[+-]?(\d+\.?\d*|\.\d+)(e[+-]?\d+)?$/i;

/** The amount that a user typed into a report's choices, commas or not; nothing when it is none. */
export function parseAmountText(value: unknown): number | undefined {
  const text = withoutCommas(value);
  const amount = DECIMAL.test(text) ? Number(text) : Number.NaN;
  return Number.isFinite(amount) ? roundToPaise(amount) : undefined;
}

/** The amount as an address has it: a text without commas, or empty for what is no amount of 0 or more. */
export function searchAmount(value: unknown): string {
  const text = withoutCommas(value);
  return DECIMAL.test(text) && Number(text) >= 0 && Number.isFinite(Number(text)) ? text : '';
}

function withoutCommas(value: unknown): string {
  return searchText(value).replaceAll(',', '').trim();
}
