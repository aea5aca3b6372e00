/*
 * Builds the grid columns for bill series or voucher series from the loaded books. Both views
 * share the book, series and number columns; the vouchers flag changes what the book and kind
 * columns read, and the multi-bill key is added for bills. Series rows carry just the id of their
 * book, so names and kinds are looked up in maps made once per call.
 */
import type { BookSeries, DocumentBooks } from '@zarvo/native-contract/books/document-books/document-books';
import type { EditGridColumn, EditOption } from '~/kit/edit-grid/column';
import { isNewRow } from '~/kit/edit-grid/new-row';
import { formatCount } from '~/kit/figures/formats';
import { kindName } from './book-columns';
import { bookOf, setNextNumber, unfiledSeries } from './series';

export function seriesColumns(
  { books, voucher_books }: DocumentBooks,
  vouchers: boolean,
  kind: string,
): EditGridColumn<BookSeries>[] {
  const kinds = new Map(books.map(({ id, invoice_type }) => [id, invoice_type]));
  const voucherTypes = new Map(voucher_books.map(({ id, voucher_types }) => [id, voucher_types.join(', ')]));
  // The books a new series can be given. A chosen kind narrows the bill books, and the label adds
  // the kind's name to tell apart books with like descriptions.
  const bookOptions: EditOption[] = vouchers
    ? voucher_books.map(({ id, description }) => ({ value: id, label: description }))
    : books
        .filter(({ invoice_type }) => !kind || invoice_type === kind)
        .map(({ id, description, invoice_type }) => ({
          value: id,
          label: `${description} (${kindName(invoice_type)})`,
        }));
  const descriptions = new Map([...books, ...voucher_books].map(({ id, description }) => [id, description]));

  return [
    {
      key: 'book',
      title: vouchers ? 'Voucher book' : 'Bill book',
      width: 'minmax(13rem, 1fr)',
      edit: 'select',
      value: bookOf,
      editable: isNewRow,
      options: () => bookOptions,
      // Writes the id to the field of the current view, leaving the other one empty so that bookOf
      // still finds the right book.
      set: (row, id) => (vouchers ? { ...row, voucher_book: id } : { ...row, book: id }),
      display: row => descriptions.get(bookOf(row)) ?? '',
    },
    vouchers
      ? {
          key: 'kind',
          title: 'Vouchers',
          width: '10rem',
          value: ({ voucher_book }) => voucherTypes.get(voucher_book) ?? '',
        }
      : { key: 'kind', title: 'Kind', width: '11rem', value: ({ book }) => kindName(kinds.get(book) ?? '') },
    {
      key: 'series',
      title: 'Series',
      width: '10rem',
      edit: 'text',
      maxLength: 30,
      value: ({ series }) => series,
      // An error refuses a text only when it differs from the row's present series. A saved series
      // that breaks the rule can thus be entered again unchanged, while a new text must pass.
      set: (row, text) => {
        const series = text.trim();
        const error = series ? unfiledSeries(kinds.get(row.book), series) : 'Enter the series.';
        return error && series !== row.series ? { error } : { ...row, series };
      },
    },
    {
      key: 'current_number',
      title: 'Next no.',
      width: '7rem',
      numeric: true,
      edit: 'number',
      value: ({ current_number }) => String(current_number),
      set: setNextNumber,
    },
    {
      key: 'last_number',
      title: 'Last used',
      width: '7rem',
      numeric: true,
      // A last number of 0 means that nothing was numbered yet, and shows as blank.
      value: ({ last_number }) => (last_number ? String(last_number) : ''),
    },
    {
      key: 'documents',
      title: 'Documents',
      width: '6.5rem',
      numeric: true,
      value: row => (isNewRow(row) ? 'new' : formatCount(row.documents)),
    },
    ...(vouchers ? [] : [multiKeyColumn(kinds)]),
  ];
}

/**
 * The key can be edited only where the row's book is of kind SIN. The kind is looked up from the
 * row's current book, so choosing another book for a new row can open or close the field.
 */
function multiKeyColumn(kinds: ReadonlyMap<string, string>): EditGridColumn<BookSeries> {
  return {
    key: 'multi_key',
    title: 'Multi-bill key',
    width: '9rem',
    edit: 'text',
    maxLength: 20,
    value: ({ multi_key }) => multi_key,
    editable: ({ book }) => kinds.get(book) === 'SIN',
    set: (row, text) => ({ ...row, multi_key: text.trim() }),
  };
}
