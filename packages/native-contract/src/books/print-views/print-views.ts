import * as z from 'zod/mini';
import { endpoint } from '../../endpoint';

// Pages that are printed as they come: each answers one HTML page with all its documents in their order.

const paper = z.optional(z.enum(['a4', 'a5']));
const number_of_copies = z._default(z.coerce.number().check(z.int(), z.gte(0), z.lte(10)), 1);

/** Without a size, a party with a GSTIN gets a full page and others half of one. */
const billLayout = z.object({ page_size: z.optional(z.enum(['full', 'half'])), paper, number_of_copies });
export type BillLayout = z.infer<typeof billLayout>;

const slipLayout = z.object({ paper, number_of_copies });
export type SlipLayout = z.infer<typeof slipLayout>;

/** `ids` are joined by "/". */
export const printInvoices = endpoint('GET', '/api/zarvo/invoice/print-view/*ids', {
  query: billLayout,
}).answers<string>();

export const printVouchers = endpoint('GET', '/api/zarvo/invoice/print-view/voucher/*ids', {
  query: slipLayout,
}).answers<string>();

export const printEwayBill = endpoint('GET', '/api/zarvo/invoice/print-view/ewb/:id').answers<string>();

export const PRINT_SAMPLES = ['bill', 'bill-half', 'note', 'receipt', 'journal'] as const;
export type PrintSample = (typeof PRINT_SAMPLES)[number];

/** The newest document of the kind in a font that isn't chosen yet. */
export const previewPrint = endpoint('GET', '/api/zarvo/print-settings/preview/:sample', {
  query: z.object({ font: z._default(z.string(), '') }),
}).answers<string>();
