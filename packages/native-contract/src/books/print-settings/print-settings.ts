import * as z from 'zod/mini';
import { endpoint } from '../../endpoint';

export interface PrintFontRecord {
  id: string;
  label: string;
  description: string;
  /** The width of every character in em. */
  advance: number;
}

/** Which font prints what; all three are ids of `fonts`. */
export interface PrintSettings {
  bills: string;
  vouchers: string;
  reports: string;
  fonts: PrintFontRecord[];
}

/** What reports are printed in until somebody chooses. */
export const USUAL_REPORT_FONT = 'clear';

const printFontChoice = z.object({ bills: z.string(), vouchers: z.string(), reports: z.string() });

export const getPrintSettings = endpoint('GET', '/api/zarvo/print-settings').answers<PrintSettings>();

export const putPrintSettings = endpoint('PUT', '/api/zarvo/print-settings', {
  body: printFontChoice,
}).answers<PrintSettings>();

/** `css` declares the family's weights 400 and 700 with the fonts inside. */
export const getPrintFont = endpoint('GET', '/api/zarvo/print-fonts/:id').answers<{
  css: string;
  family: string;
}>();
