import { oneLine } from '@zarvo/values/format';
import * as z from 'zod/mini';
import { isIdentifier } from '../identifier';

export const identifier = z.string().check(z.refine(isIdentifier, 'not an identifier'));

/** A name or the like: lists and consoles have a line for each, which nobody may add to. */
export function shortText(maxLength: number) {
  return z
    .string()
    .check(
      z.overwrite(oneLine),
      z.minLength(1, 'missing'),
      z.maxLength(maxLength, `at most ${maxLength} characters`),
    );
}

export const calendarDate = z.iso.date('not a date');

/** Whole numbers of the query travel as texts. */
export function wholeNumber(least: number, most: number) {
  return z.coerce.number().check(z.int(), z.gte(least), z.lte(most));
}

/** Ledger id → backup id, for every year of a store. */
export const acknowledgedBackups = z.record(identifier, identifier);
