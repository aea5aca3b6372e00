import { isCalendarDate } from '@zarvo/values/calendar-date';
import { readJson } from '@zarvo/values/read-json';

// The address gives a key as a text, number, flag or list, whatever was typed or copied into it. A reader
// takes one such value and gives the key's default for anything of the wrong kind; it never fails.

export type RawSearch = Record<string, unknown>;

export function optionalString(value: unknown): string | undefined {
  return value === null || value === undefined ? undefined : String(value);
}

export function optionalNumber(value: unknown): number | undefined {
  if (typeof value !== 'number' && (typeof value !== 'string' || value.trim() === '')) return undefined;
  const number = Number(value);
  return Number.isFinite(number) ? number : undefined;
}

/** A number, brought within two bounds. */
export function searchNumber(value: unknown, otherwise: number, least: number, most: number): number {
  return Math.min(most, Math.max(least, optionalNumber(value) ?? otherwise));
}

/** A text that a user types: one made of digits comes back from the address as a number. */
export function searchText(value: unknown): string {
  return typeof value === 'number' ? String(value) : searchString(value);
}

export function searchString(value: unknown): string {
  return typeof value === 'string' ? value : '';
}

/** A date; one that the calendar doesn't have counts as none. */
export function searchDate(value: unknown): string | undefined {
  return searchDateText(value) || undefined;
}

export function searchDateText(value: unknown): string {
  return typeof value === 'string' && isCalendarDate(value) ? value : '';
}

export function searchChoice<Choice extends string>(
  value: unknown,
  choices: readonly { readonly value: Choice }[],
  otherwise: NoInfer<Choice>,
): Choice {
  return choices.find(choice => choice.value === value)?.value ?? otherwise;
}

export function searchFlag(value: unknown, otherwise: boolean): boolean {
  if (value === true || value === 'true') return true;
  if (value === false || value === 'false') return false;
  return otherwise;
}

export function searchList(value: unknown): string[] {
  return [...new Set(listItems(value).filter(item => item !== ''))];
}

function listItems(value: unknown): string[] {
  if (Array.isArray(value)) return value.map(searchText);
  const text = searchText(value);
  if (!text.startsWith('[')) return [text];
  const parsed = readJson(text);
  return Array.isArray(parsed) ? parsed.map(searchText) : [text];
}
