/*
 * Holds the fonts offered for printing and turns one of them into CSS. Each entry pairs a regular
 * and a bold file, both imported as Base64 text, with a family name. printFontStyle writes the two
 * as font-face rules with the data inside, so a page with this style loads no font file of its
 * own.
 */
import azeret from '@fontsource/azeret-mono/files/azeret-mono-latin-400-normal.woff2';
import azeretBold from '@fontsource/azeret-mono/files/azeret-mono-latin-700-normal.woff2';
import chivo from '@fontsource/chivo-mono/files/chivo-mono-latin-400-normal.woff2';
import chivoBold from '@fontsource/chivo-mono/files/chivo-mono-latin-700-normal.woff2';
import courier from '@fontsource/courier-prime/files/courier-prime-latin-400-normal.woff2';
import courierBold from '@fontsource/courier-prime/files/courier-prime-latin-700-normal.woff2';
import lekton from '@fontsource/lekton/files/lekton-latin-400-normal.woff2';
import lektonBold from '@fontsource/lekton/files/lekton-latin-700-normal.woff2';
import type { PrintFontRecord } from '@zarvo/native-contract/books/print-settings/print-settings';

export interface PrintFont extends PrintFontRecord {
  /**
   * The name that the font-face rules declare. Styles that want this font have to ask for exactly
   * this name.
   */
  family: string;
  /** Weights 400 and 700. */
  files: readonly [string, string];
}

/**
 * Characters of one width each, since bills are laid out on a grid of them; and a plain 0, which a worn printer
 * doesn't turn into an 8.
 */
export const PRINT_FONTS: readonly PrintFont[] = [
  {
    id: 'narrow',
    label: 'Narrow',
    description: 'Light and narrow: the largest figures on bills and slips.',
    advance: 0.5,
    family: 'Zarvo Print Narrow',
    files: [lekton, lektonBold],
  },
  {
    id: 'clear',
    label: 'Clear',
    description: 'Even and strong, easy to read on any printer.',
    advance: 0.6,
    family: 'Zarvo Print Clear',
    files: [chivo, chivoBold],
  },
  {
    id: 'typewriter',
    label: 'Typewriter',
    description: 'The look of typed bills.',
    advance: 0.6,
    family: 'Zarvo Print Typewriter',
    files: [courier, courierBold],
  },
  {
    id: 'wide',
    label: 'Wide',
    description: 'Broad and bold, for a printer that prints faintly.',
    advance: 0.65,
    family: 'Zarvo Print Wide',
    files: [azeret, azeretBold],
  },
];

export function printFontStyle({ family, files: [normal, bold] }: PrintFont): string {
  // Base64 has no quotes, brackets or spaces, so the data can stand in url() without quotes.
  const face = (weight: number, data: string) =>
    `@font-face{font-family:"${family}";font-weight:${weight};src:url(data:font/woff2;base64,${data})format("woff2")}`;
  // The order of `files` decides the weight: the first is declared as 400, the second as 700.
  // Swapped files would print bold text light.
  return face(400, normal) + face(700, bold);
}
