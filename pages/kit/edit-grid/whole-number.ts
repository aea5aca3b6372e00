import type { EditRefusal } from './column';

interface WholeNumberRules {
  min?: number;
  /** What the number is, such as "copy count". */
  label?: string;
}

/** For a column's `set`: the number written in the text, commas or not. */
export function parseWholeNumber(
  text: string,
  { min = 0, label = 'number' }: WholeNumberRules = {},
): number | EditRefusal {
  const digits = text.trim().replaceAll(',', '');
  if (!/^\d+$/.test(digits)) return { error: `Enter a whole ${label}.` };
  const number = Number(digits);
  return number < min ? { error: `The ${label} must be ${min} or more.` } : number;
}
