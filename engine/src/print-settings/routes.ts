/*
 * Serves the print settings and the CSS of a single font, and stores a new choice. Reading and
 * saving both answer through printSettings, so a client gets the same shape from either: the
 * choice with the list of fonts to choose from.
 */
import {
  getPrintFont,
  getPrintSettings,
  type PrintSettings,
  putPrintSettings,
} from '@zarvo/native-contract/books/print-settings/print-settings';
import type { BooksDatabase } from '@zarvo/service/database';
import { Refusal } from '@zarvo/service/refusal';
import { type Route, route } from '@zarvo/service/routes';
import type { ReadContext } from '../area';
import { writeSetting } from '../settings';
import { type WriteRoute, writeRoute } from '../writing/write-route';
import { FONT_SETTING, findFont, fontChoice } from './chosen-font';
import { PRINT_FONTS, printFontStyle } from './print-fonts';

/**
 * Family and files stay out, so the settings don't carry the data of the fonts; a client gets that
 * for one font at a time.
 */
const FONTS = PRINT_FONTS.map(({ id, label, description, advance }) => ({ id, label, description, advance }));

export const reads: Route<ReadContext>[] = [
  route(getPrintSettings, ({ context }) => printSettings(context.database)),
  route(getPrintFont, ({ parameters }) => {
    const font = findFont(parameters.id);
    return { css: printFontStyle(font), family: font.family };
  }),
];

export const writes: WriteRoute[] = [
  writeRoute(
    'changePrintSettings',
    putPrintSettings,
    { asksPin: false },
    ({ body, context: { change, database } }) => {
      // Checked before anything is written, so a refused choice leaves the stored one as it was.
      const known = Object.values(body).every(id => PRINT_FONTS.some(font => font.id === id));
      if (!known) throw new Refusal(400, 'Choose one of the print fonts listed.');
      writeSetting(change, FONT_SETTING, body);
      return printSettings(database);
    },
  ),
];

function printSettings(database: BooksDatabase): PrintSettings {
  return { ...fontChoice(database), fonts: FONTS };
}
