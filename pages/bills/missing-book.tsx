import { Link } from '@tanstack/react-router';
import { MissingBook } from '~/entry/missing-book';

interface ListedBooks {
  /** All types of the company; undefined until they and their books have come. */
  types: readonly unknown[] | undefined;
  typeId: string;
  typeOptions: readonly unknown[];
  bookOptions: readonly unknown[];
}

/** What keeps a new document from getting a number: no books at all, or none of its type. */
export type BookLack = 'company' | 'document' | '';

export function bookLack({ types, typeId, typeOptions, bookOptions }: ListedBooks): BookLack {
  if (!types) return '';
  if (!types.length) return 'company';
  return typeOptions.length && (typeId === '' || bookOptions.length) ? '' : 'document';
}

export function MissingBillBook({ lack }: { lack: BookLack }) {
  if (!lack) return null;
  return (
    <MissingBook ofCompany={lack === 'company'}>
      No book is set up for this document.{' '}
      <Link to="/settings/bill-books" search={{ view: 'books', kind: '', q: '' }}>
        Set up a book
      </Link>{' '}
      (menu 8 C), then come back.
    </MissingBook>
  );
}
