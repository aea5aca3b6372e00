import type { DocumentSeries } from '@zarvo/native-contract/books/vouchers/vouchers';
import { SelectField } from '~/kit/fields/select';

/**
 * The width of a type: it decides what the bill is, and stands there in full, such as "Pesticides purchase return". Its
 * series is short.
 */
export const LONG_PART = '15rem';
export const SHORT_PART = '6.5rem';

interface ListedType {
  readonly id: string;
  readonly description: string;
}

interface BookFieldsProps<Type extends ListedType> {
  /** What the ids of the fields begin with. */
  document: 'bill' | 'note' | 'read';
  /** The document is saved already, and keeps its type and its book. */
  edit: boolean;
  types: readonly Type[];
  typeId: string;
  /** The type's name, in case that of a saved document is listed no longer. */
  typeName: string;
  /** The company has no type or book to choose from, and none is still being read. */
  isLacking: boolean;
  typeWidth?: string;
  onType: (type: Type) => void;
  /** Called when "Choose" stands there again, since nothing has the name that was typed. */
  onNoType: () => void;
  books: readonly DocumentSeries[];
  bookId: string;
  /** The saved document's number, in case its book is listed no longer. */
  number: string;
  bookWidth?: string;
  onBook: (id: string) => void;
}

/** Which kind of document is typed, and the book that numbers it. */
export function BookFields<Type extends ListedType>(props: BookFieldsProps<Type>) {
  const { document, edit, types, typeId, typeName, isLacking, typeWidth = LONG_PART } = props;
  const { onType, onNoType, books, bookId, number, bookWidth = SHORT_PART, onBook } = props;
  const listed = types.map(({ id, description }) => ({ value: id, label: description }));
  const unlisted = edit && !types.some(({ id }) => id === typeId) ? [{ value: typeId, label: typeName }] : [];
  const unchosen = types.length ? 'Choose' : isLacking ? 'None yet' : 'Loading…';
  const noType = !typeId && !edit ? [{ value: '', label: unchosen }] : [];
  const noBook = books.some(({ id }) => id === bookId)
    ? []
    : [{ value: edit ? bookId : '', label: edit ? number : 'Choose' }];
  return (
    <>
      <SelectField
        id={`${document}-type`}
        label="Type"
        aria-label={document === 'note' ? 'Note type' : 'Bill type'}
        fieldWidth={typeWidth}
        required
        disabled={edit}
        data-autofocus={edit ? undefined : ''}
        options={[...noType, ...unlisted, ...listed]}
        value={typeId}
        onValueChange={id => {
          const type = types.find(option => option.id === id);
          if (type) onType(type);
          else if (!id) onNoType();
        }}
      />
      <SelectField
        id={`${document}-book`}
        label="Book"
        fieldWidth={bookWidth}
        required
        disabled={edit}
        options={[...noBook, ...books.map(({ id, series }) => ({ value: id, label: series }))]}
        value={bookId}
        onValueChange={onBook}
      />
    </>
  );
}
