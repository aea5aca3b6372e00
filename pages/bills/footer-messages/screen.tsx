/*
 * Shows the footer lines of the chosen kind and book in an edit grid and saves them for all series
 * of that choice at once. The choice lives in the address; from it come the series, from the
 * series the loaded lines, and useRowEdits lays the unsaved changes over those. Saving sends the
 * complete list of texts in their order, not single changes. The kind and book fields refuse a new
 * choice while there are changes, because the edits belong to the series they were typed for.
 */
import { queryOptions, useQuery } from '@tanstack/react-query';
import { documentKindNames } from '@zarvo/bill-model/document-types';
import type { DocumentBooks } from '@zarvo/native-contract/books/document-books/document-books';
import {
  type FooterMessage,
  LONGEST_FOOTER_MESSAGE,
  listFooterMessages,
  saveFooterMessages,
} from '@zarvo/native-contract/books/footer-messages/footer-messages';
import { counted } from '@zarvo/values/format';
import { useMemo } from 'react';
import type { EditGridColumn } from '~/kit/edit-grid/column';
import { EditGridScreen } from '~/kit/edit-grid/edit-grid-screen';
import { newRowId } from '~/kit/edit-grid/new-row';
import { useRowEdits } from '~/kit/edit-grid/use-row-edits';
import { SelectField } from '~/kit/fields/select';
import { AddHint } from '~/kit/keyboard/key-hint';
import { useSearchPatch } from '~/kit/report/report-search';
import { documentBooksQuery } from '~/masters/document-books';
import { booksQuery, callBooks } from '~/runtime/books/call-books';
import { keyText } from '~/runtime/keyboard/key-text';
import { type FooterLine, footerLinesFor, footerSeriesFor } from './model';
import { parseFooterSearch, AppSettingsFooterMessagesRoute as Route } from './route';

const footerMessagesQuery = queryOptions({ ...booksQuery(listFooterMessages), select: ({ data }) => data });
/**
 * This and NO_BOOKS are constants so that the memos below get the same object at each render until
 * the data has come; a fresh literal would make them compute anew every time.
 */
const NO_MESSAGES: FooterMessage[] = [];
const NO_BOOKS: Pick<DocumentBooks, 'books' | 'series'> = { books: [], series: [] };
const IDENTITY = {
  rowKey: ({ id }: FooterLine) => id,
  // Only the text counts. The order isn't compared here, which is why changeRows reports a move
  // separately.
  isSame: (row: FooterLine, loaded: FooterLine) => row.message === loaded.message,
  titleOf: ({ message }: FooterLine) => message,
  // Every save writes the lines anew, under other ids.
  refoundBy: ({ message }: FooterLine) => message,
  whenGone: (row: FooterLine) => row,
};

/** The lines at the foot of printed bills, for all series of a choice at once. */
export function Screen() {
  const search = Route.useSearch();
  const books = useQuery(documentBooksQuery);
  const messages = useQuery(footerMessagesQuery);
  const { data: allBooks = NO_BOOKS } = books;
  const { data: allMessages = NO_MESSAGES } = messages;
  // An empty list has two causes, the empty kind or a kind whose books have no series. In both
  // cases footerLinesFor gives the lines that belong to no series, and only save tells the two
  // apart.
  const series = useMemo(() => footerSeriesFor(allBooks, search), [allBooks, search]);
  const { lines, mixed } = useMemo(() => footerLinesFor(allMessages, series), [allMessages, series]);
  const edits = useRowEdits(lines, IDENTITY, {
    queryKey: footerMessagesQuery.queryKey,
    // Goes through the same choice of series as the loaded lines, so that both lists can be
    // compared row by row.
    readNewest: async () => footerLinesFor((await callBooks(listFooterMessages)).data, series).lines,
    choices: ['kind', 'book'],
  });
  // Struck rows leave the grid at once, so the count, the numbers in the first column and the
  // comparison in changeRows are all about the rows that stay.
  const rows = edits.rows.filter(row => !edits.isStruck(row));

  const columns = footerColumns(rows);
  const save = () => {
    // Without this stop, lines typed for a kind that has no series would be sent with an empty
    // series list, just as the lines of "Not printed" are. The empty kind passes, since there the
    // empty list is meant.
    if (search.kind && !series.length) {
      edits.say(
        'This choice has no series to print on. Add one in Bill Books & Series (8 C), Show Bill series.',
        true,
      );
      return edits.focusGrid();
    }
    void edits.save(
      columns,
      async ({ kept }) => {
        // No ids are sent; the place of a text in the list is its order. All series of the choice
        // get the same list, also where they printed different lines before.
        await callBooks(saveFooterMessages, {
          body: { series, messages: kept.map(({ message }) => message) },
        });
        return 'Footer lines saved.';
      },
      '',
    );
  };
  // Takes the rows as the grid leaves them. A typed text keeps the ids in place and is only a
  // change; with rows m2, m1 turned into m1, m2 the ids differ at index 0, so the new order is
  // recorded too.
  const changeRows = (after: readonly FooterLine[]) => {
    edits.change(after);
    if (after.some(({ id }, index) => id !== rows[index]?.id)) edits.reorder(after.map(({ id }) => id));
  };

  // The remark about differing books is hidden once something is changed, as the rows then no
  // longer show just the first book's lines.
  return (
    <EditGridScreen
      title="Footer Messages"
      help={<Help />}
      maxWidth="60rem"
      edits={edits}
      onSave={save}
      choicesLabel="Footer choices"
      choices={<FooterChoices books={allBooks.books} edits={edits} />}
      error={books.error ?? messages.error}
      columns={columns}
      rows={rows}
      rowKey={IDENTITY.rowKey}
      startKey={`${search.kind} ${search.book}`}
      reorder
      onRowsChange={changeRows}
      onAdd={() => edits.add({ id: newRowId(), message: '' })}
      addLabel="Add line"
      removeLabel="Remove"
      onToggleDelete={edits.toggleDelete}
      isChanged={({ id }, key) => key === 'message' && edits.unsaved.has(id)}
      loading={books.isPending || messages.isPending}
      emptyText={
        <>
          No footer lines. <AddHint />
        </>
      }
      count={
        <>
          {counted(rows.length, 'line')}
          {search.kind && ` · ${counted(series.length, 'series', 'series')}`}
          {mixed && !edits.changed && (
            <>
              {' '}
              These books print different lines; the first book's are shown and saving gives all of them these
              lines.
            </>
          )}
        </>
      }
      changedText="Changed"
      legend={{ add: 'Add line', remove: 'Remove', reorder: 'Move line' }}
    />
  );
}

interface FooterChoicesProps {
  books: DocumentBooks['books'];
  edits: Pick<ReturnType<typeof useRowEdits<FooterLine>>, 'changed' | 'say' | 'discard'>;
}

function FooterChoices({ books, edits }: FooterChoicesProps) {
  const { kind, book } = Route.useSearch();
  const patch = useSearchPatch(parseFooterSearch);
  // A new kind comes with an empty book: the series are found by kind and book together, so a book
  // of the former kind would match nothing.
  const choose = (choice: Partial<ReturnType<typeof parseFooterSearch>>) => {
    if (edits.changed) {
      return edits.say('Save (F3) or discard the changes before choosing other bills.', true);
    }
    edits.discard();
    void patch(choice);
  };
  const nameOf = (code: string) => documentKindNames[code] ?? code;
  // Kinds come from the books, each once and in the order of its first book: SIN, SIN, PIN gives
  // SIN, PIN.
  const kinds = [...new Set(books.map(({ invoice_type }) => invoice_type))];
  return (
    <>
      <SelectField
        label="Kind"
        fieldWidth="15rem"
        options={[
          ...kinds.map(code => ({ value: code, label: nameOf(code) })),
          { value: '', label: 'Not printed' },
        ]}
        value={kind}
        onValueChange={next => choose({ kind: next, book: '' })}
      />
      {kind && (
        <SelectField
          label="Book"
          fieldWidth="20rem"
          options={[
            { value: '', label: `All ${nameOf(kind).toLowerCase()} books` },
            ...books.flatMap(({ id, invoice_type, description }) =>
              invoice_type === kind ? { value: id, label: description } : [],
            ),
          ]}
          value={book}
          onValueChange={next => choose({ book: next })}
        />
      )}
    </>
  );
}

function footerColumns(rows: readonly FooterLine[]): EditGridColumn<FooterLine>[] {
  // Numbers follow the rows on screen, counted from 1, so they shift as soon as a line is moved or
  // removed.
  const places = new Map(rows.map(({ id }, index) => [id, index + 1]));
  return [
    { key: 'place', title: 'No.', width: '3.5rem', numeric: true, value: ({ id }) => `${places.get(id)}` },
    {
      key: 'message',
      title: 'Line printed at the foot of the bill',
      width: 'minmax(20rem, 1fr)',
      edit: 'text',
      maxLength: LONGEST_FOOTER_MESSAGE,
      value: ({ message }) => message,
      // Gives a new row and keeps the id, by which the edits know it.
      set: (row, message) => ({ ...row, message }),
    },
  ];
}

function Help() {
  return (
    <>
      <p>
        Lines printed at the foot of bills, such as the terms of sale or interest on late payment. Choose the
        kind of bill and one book, or all books of that kind. Lines print in this order.
      </p>
      <p>
        Type or press Enter to change a line, {keyText('new')} adds a line, {keyText('delete')} removes one,{' '}
        {keyText('moveRow')} moves it, {keyText('save')} saves. "Not printed" holds recorded lines that belong
        to no book.
      </p>
    </>
  );
}
