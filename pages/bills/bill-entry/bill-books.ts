import type { BillDraft } from '@zarvo/bill-model/bill-draft';
import { isBillType, isInwardType } from '@zarvo/bill-model/bill-line';
import type { BillType } from '@zarvo/native-contract/books/document-fields';
import type { DocumentSeries } from '@zarvo/native-contract/books/vouchers/vouchers';
import { compareCodeOrder } from '@zarvo/values/text-order';

/** Sales and purchase returns go out; purchases and sales returns come in. */
export type BillDirection = 'outward' | 'inward';

/** A bill type: what a kind of document sells, and where it posts to. */
export interface TransactionType {
  id: string;
  invoice_type: string;
  description: string;
  /** The ids of the categories that the type sells; none for all. */
  item_categories: string[];
}

/** The types of one kind of document, or of both kinds of a direction. */
export function typesForDirection(
  types: readonly TransactionType[],
  inward: boolean,
  invoiceType?: string,
): TransactionType[] {
  return types.filter(({ invoice_type }) =>
    invoiceType
      ? invoice_type === invoiceType
      : isBillType(invoice_type) && isInwardType(invoice_type) === inward,
  );
}

export interface BooksOfBill {
  direction: BillDirection;
  /** What the saved bill under edit was; undefined for a new one. */
  saved: { invoice_type: string; document_series: string } | undefined;
  multiKey: string;
  types: readonly TransactionType[];
  series: readonly DocumentSeries[];
}

/** The bill types and bill books that a bill can choose from, and what its choice means. */
export function billBooks(given: BooksOfBill, typeId: string, seriesId: string) {
  const { direction, saved, multiKey, types, series } = given;
  const inward = direction === 'inward';
  // The types to choose from, with what is bought or sold most first.
  const typeOptions = typesForDirection(types, inward).toSorted(
    (a, b) => compareCodeOrder(a.invoice_type, b.invoice_type) * (inward ? 1 : -1),
  );
  const bookOptions = series.filter(one => {
    if (saved) return one.id === saved.document_series;
    if (multiKey) return one.multi_key === multiKey;
    return typeId !== '' && one.transaction_type === typeId;
  });
  const book = bookOptions.find(({ id }) => id === seriesId);
  const type = types.find(({ id }) => id === (saved ? book?.transaction_type : typeId));
  const selling = multiKey
    ? types.filter(({ id }) => bookOptions.some(({ transaction_type }) => transaction_type === id))
    : [type].filter(one => one !== undefined);
  return {
    typeOptions,
    bookOptions,
    book,
    type,
    allowedCategories: soldCategories(selling),
    typeMissing: !saved && !multiKey && !typeId,
  };
}

/**
 * The categories that a bill of several types can sell; none for all, which one type that sells everything is enough
 * for.
 */
function soldCategories(types: readonly TransactionType[]): string[] {
  if (types.some(({ item_categories }) => !item_categories.length)) return [];
  return [...new Set(types.flatMap(({ item_categories }) => item_categories))];
}

export type BooksForBill = ReturnType<typeof billBooks>;

export function billDocType(
  { direction, saved, multiKey }: Pick<BooksOfBill, 'direction' | 'saved' | 'multiKey'>,
  type: TransactionType | undefined,
  before: BillDraft['invoice_type'],
): BillType {
  const told = saved?.invoice_type ?? (multiKey ? 'SIN' : type?.invoice_type);
  if (told && isBillType(told)) return told;
  return before || (direction === 'inward' ? 'PIN' : 'SIN');
}

export type BookChoice = Pick<BillDraft, 'transaction_type' | 'document_series'>;

/** Chooses what there is only one of, and drops a book that the type doesn't have. */
export function obviousBooks(
  choice: BookChoice,
  { typeOptions, bookOptions }: Pick<BooksForBill, 'typeOptions' | 'bookOptions'>,
  kept: BookChoice | undefined,
): BookChoice {
  const { transaction_type, document_series } = choice;
  if (!transaction_type) {
    const [only, second] = typeOptions;
    return only && !second ? { transaction_type: only.id, document_series: '' } : choice;
  }
  const isKept = kept?.transaction_type === transaction_type && kept.document_series === document_series;
  if (isKept || bookOptions.some(({ id }) => id === document_series)) return choice;
  const [only, second] = bookOptions;
  return { transaction_type, document_series: only && !second ? only.id : '' };
}
