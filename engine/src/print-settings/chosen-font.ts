/*
 * Finds the font for a kind of paper. The stored choice is laid over the usual one, and the id
 * that results is looked up among PRINT_FONTS.
 */
import {
  type PrintSettings,
  USUAL_REPORT_FONT,
} from '@zarvo/native-contract/books/print-settings/print-settings';
import type { BooksDatabase } from '@zarvo/service/database';
import { Refusal } from '@zarvo/service/refusal';
import { readSetting } from '../settings';
import { PRINT_FONTS, type PrintFont } from './print-fonts';

/** Ids of the fonts that bills, vouchers and reports are printed in. */
type FontChoice = Omit<PrintSettings, 'fonts'>;

export const FONT_SETTING = 'print_fonts';
const USUAL: FontChoice = { bills: 'narrow', vouchers: 'narrow', reports: USUAL_REPORT_FONT };

export function fontChoice(database: BooksDatabase): FontChoice {
  // The stored setting comes last, so it wins; a kind that it doesn't name keeps its usual font.
  return { ...USUAL, ...readSetting<FontChoice>(database, FONT_SETTING) };
}

export function chosenFont(database: BooksDatabase, kind: keyof FontChoice): PrintFont {
  return findFont(fontChoice(database)[kind]);
}

export function findFont(id: string): PrintFont {
  const font = PRINT_FONTS.find(each => each.id === id);
  // chosenFont comes through here too, so a stored id that the list lacks is also refused.
  if (!font) throw new Refusal(404, 'There is no such print font.');
  return font;
}
