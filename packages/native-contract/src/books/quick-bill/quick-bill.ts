import * as z from 'zod/mini';
import { endpoint } from '../../endpoint';
import type { BillLayout } from '../print-views/print-views';
import { textUpTo } from '../text-up-to';

export const MOST_QUICK_BILL_ITEMS = 20;
export const MOST_QUICK_BILL_COPIES = 10;
export const LONGEST_PRINTER_NAME = 200;

/** What a quick bill can show on opening: of the bill, and of each item. */
export const QUICK_BILL_HEADER_KEYS = [
  'party',
  'phone',
  'place',
  'gstin',
  'payment',
  'date',
  'book',
] as const;
export const QUICK_BILL_FIELD_KEYS = [
  ...QUICK_BILL_HEADER_KEYS,
  ...(['stock', 'batch', 'gst', 'mrp'] as const),
] as const;
export type QuickBillField = (typeof QUICK_BILL_FIELD_KEYS)[number];

/** The empty one is the usual layout: a full page for a party with a GSTIN, else half. */
const layout = z.enum(['', 'half-a4', 'half-a5', 'full']);
export type QuickBillLayout = z.infer<typeof layout>;

const quickBillSetup = z.object({
  /** Ids of the items that it lists, in their order. */
  items: z
    .array(z.string())
    .check(z.maxLength(MOST_QUICK_BILL_ITEMS, `The quick bill takes up to ${MOST_QUICK_BILL_ITEMS} items.`)),
  shown: z.array(z.enum(QUICK_BILL_FIELD_KEYS)),
  /** The series to bill in; empty: chosen on each bill. */
  book: z.string(),
  /** The main device's printer for bills sent from other devices; empty: its default printer. */
  printer: textUpTo(LONGEST_PRINTER_NAME),
  layout,
  /** 0 for the usual number. */
  copies: z.int('Enter a whole number.').check(z.gte(0), z.lte(MOST_QUICK_BILL_COPIES)),
});
export type QuickBillSetup = z.infer<typeof quickBillSetup>;

/** Of a shop that hasn't chosen anything. */
export const NEW_QUICK_BILL: QuickBillSetup = {
  items: [],
  shown: [],
  book: '',
  printer: '',
  layout: '',
  copies: 0,
};

export const getQuickBill = endpoint('GET', '/api/zarvo/quick-bill').answers<QuickBillSetup>();
export const saveQuickBill = endpoint('PUT', '/api/zarvo/quick-bill', {
  body: quickBillSetup,
}).answers<QuickBillSetup>();

/** Tells the main device what to print and where; it adds whether it has, or is still at it. */
export const printQuickBill = endpoint('POST', '/api/zarvo/quick-bill/print', {
  body: z.object({ invoice_id: z.string() }),
}).answers<{ path: string; printer: string; printed?: boolean }>();

export function quickBillPrintParams(chosen: QuickBillLayout): Partial<BillLayout> {
  if (chosen === '') return {};
  if (chosen === 'full') return { page_size: 'full' };
  return { page_size: 'half', ...(chosen === 'half-a5' && { paper: 'a5' }) };
}
