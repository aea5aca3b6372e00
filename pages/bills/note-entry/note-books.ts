import { invoiceListTypes } from '@zarvo/bill-model/document-types';
import type { NoteDocument } from '@zarvo/native-contract/books/notes/notes';
import type { Collections } from '@zarvo/native-contract/books/records/records';
import type { DocumentSeries } from '@zarvo/native-contract/books/vouchers/vouchers';
import { compareCodeOrder } from '@zarvo/values/text-order';

/** A kind of note with the accounts that it posts to. */
export type NoteType = Collections['transaction_types'];

/** Everything that the company numbers its documents by. */
export interface ListedBooks {
  readonly types: readonly NoteType[];
  readonly series: readonly DocumentSeries[];
}

/** The types and books that a note can choose from. A saved note keeps its own. */
export function noteBooks(listed: ListedBooks, note: NoteDocument, typeId: string, edit: boolean) {
  const typeOptions = edit
    ? listed.types.filter(({ id }) => id === typeId)
    : offeredTypes(listed.types, note.invoice_type);
  const bookOptions = edit
    ? listed.series.filter(({ id }) => id === note.document_series)
    : booksOfType(listed.series, typeId);
  return { typeOptions, bookOptions, book: bookOptions.find(({ id }) => id === note.document_series) };
}

/** The types to choose from. Notes issued and received are typed on the same screen. */
function offeredTypes(types: readonly NoteType[], invoiceType: string): NoteType[] {
  const offered = invoiceListTypes(invoiceType).split(',');
  return types
    .filter(type => offered.includes(type.invoice_type))
    .toSorted(
      (a, b) =>
        compareCodeOrder(a.invoice_type, b.invoice_type) || compareCodeOrder(a.description, b.description),
    );
}

function booksOfType(series: readonly DocumentSeries[], typeId: string): DocumentSeries[] {
  return series.filter(one => typeId !== '' && one.transaction_type === typeId && !one.multi_key);
}

/** The book of a type that has only one; else empty. */
export function onlyBook({ series }: ListedBooks, typeId: string): string {
  return only(booksOfType(series, typeId))?.id ?? '';
}

/** What a new note begins with: the type of the one before it, else what there is only one of. */
export function obviousType(
  { types }: ListedBooks,
  invoiceType: string,
  lastTypeId: string,
): NoteType | undefined {
  const offered = offeredTypes(types, invoiceType);
  const own = offered.filter(type => type.invoice_type === invoiceType);
  return offered.find(({ id }) => id === lastTypeId) ?? only(own) ?? only(offered);
}

function only<Value>(values: readonly Value[]): Value | undefined {
  return values.length === 1 ? values[0] : undefined;
}
