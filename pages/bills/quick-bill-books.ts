import { queryOptions } from '@tanstack/react-query';
import {
  getQuickBill,
  QUICK_BILL_FIELD_KEYS,
  type QuickBillField,
  type QuickBillSetup,
} from '@zarvo/native-contract/books/quick-bill/quick-bill';
import type { DocumentSeries } from '@zarvo/native-contract/books/vouchers/vouchers';
import { callBooks } from '~/runtime/books/call-books';

// What the quick bill and its set-up have in common.

export const quickBillQuery = queryOptions({
  queryKey: ['quick-bill'],
  queryFn: asking => callBooks(getQuickBill, { asking }),
});

const FIELD_LABELS: Record<QuickBillField, string> = {
  party: 'Customer',
  phone: 'Mobile',
  place: 'Place',
  gstin: 'GSTIN',
  payment: 'Cash / credit',
  date: 'Date',
  book: 'Bill book',
  stock: 'Stock',
  batch: 'Batch',
  gst: 'GST %',
  mrp: 'MRP',
};
export const QUICK_BILL_FIELDS = QUICK_BILL_FIELD_KEYS.map(key => ({ key, label: FIELD_LABELS[key] }));

interface BillType {
  id: string;
  invoice_type: string;
  description: string;
  item_categories: readonly string[];
}

export interface QuickBillBook extends DocumentSeries {
  type: BillType;
}

/** The series of sale books. */
export function quickBillBooks(
  series: readonly DocumentSeries[],
  types: readonly BillType[],
): QuickBillBook[] {
  const sales = new Map(types.flatMap(type => (type.invoice_type === 'SIN' ? [[type.id, type]] : [])));
  return series.flatMap(one => {
    const type = sales.get(one.transaction_type);
    return type ? { ...one, type } : [];
  });
}

/** The id of the book to bill in: the one that is set up, or the only one there is; else empty. */
export function quickBillBook({ book }: Pick<QuickBillSetup, 'book'>, books: readonly QuickBillBook[]) {
  if (books.some(({ id }) => id === book)) return book;
  const [only, second] = books;
  return only && !second ? only.id : '';
}

export function soldInQuickBook(
  item: { category: string },
  setup: Pick<QuickBillSetup, 'book'>,
  books: readonly QuickBillBook[],
): boolean {
  const id = quickBillBook(setup, books);
  const sold = books.find(book => book.id === id)?.type.item_categories ?? [];
  return !sold.length || sold.includes(item.category);
}

export function bookLabel({ series, type }: QuickBillBook): string {
  return [series, type.description].filter(Boolean).join(' · ');
}
