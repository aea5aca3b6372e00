/*
 * Shows the shop's numbering in one edit grid with three views: bill books, bill series and
 * voucher series. The view, the kind and the search text live in the address, and one query brings
 * the books and series for all three. useBooks and useSeries turn that answer into editable rows,
 * narrow them by kind and then by text, and return the props the grid needs; Screen calls both and
 * draws the one that the view asks for. Edits stay in these hooks until a save sends them as
 * creates, updates and removals, and Show refuses to switch while there are changes.
 */
import { useQuery } from '@tanstack/react-query';
import { documentKinds } from '@zarvo/bill-model/document-types';
import {
  type BookSeries,
  createBookSeries,
  createDocumentBook,
  type DocumentBooks,
  listDocumentBooks,
  removeBookSeries,
  removeDocumentBook,
  updateBookSeries,
  updateDocumentBook,
} from '@zarvo/native-contract/books/document-books/document-books';
import { listCategories } from '@zarvo/native-contract/books/items/items';
import { counted } from '@zarvo/values/format';
import { useMemo } from 'react';
import { rowMatcher } from '~/kit/choose/fuzzy-search';
import { EditGridScreen } from '~/kit/edit-grid/edit-grid-screen';
import { useFoundRows } from '~/kit/edit-grid/found-rows';
import { isNewRow, newRowId } from '~/kit/edit-grid/new-row';
import { saveRows } from '~/kit/edit-grid/save-rows';
import { useRowEdits } from '~/kit/edit-grid/use-row-edits';
import { SelectField } from '~/kit/fields/select';
import { formatCount } from '~/kit/figures/formats';
import { KeyedText } from '~/kit/keyboard/key-hint';
import { FindField } from '~/kit/report/find-field';
import { useSearchPatch } from '~/kit/report/report-search';
import { SimilarNote } from '~/kit/report/similar-note';
import { booksQuery, callBooks } from '~/runtime/books/call-books';
import { keyText } from '~/runtime/keyboard/key-text';
import { accountsQuery, accountTypesQuery } from '../account-queries';
import { accountName } from '../account-rules';
import { documentBooksQuery } from '../document-books';
import { bookColumns, kindName } from './book-columns';
import { type BookRow, bookIdentity, bookRows, newBook } from './books';
import { type BillBooksSearch, parseBillBooksSearch, AppSettingsBillBooksRoute as Route } from './route';
import { bookOf, newSeries, numberWarnings, seriesIdentity, seriesRows } from './series';
import { seriesColumns } from './series-columns';

const TITLE = 'Bill Books & Series';
const VIEWS = [
  { value: 'books', label: 'Bill books' },
  { value: 'series', label: 'Bill series' },
  { value: 'vouchers', label: 'Voucher series' },
] as const;
/** What a new book is given, and a saved one has in its series. */
const SET_IN_SERIES: Readonly<Record<string, string>> = {
  series: 'The series',
  start_number: 'The next number',
};
/**
 * Stands in for the answer until it arrives. As one constant object it stays the same between
 * renders, so the memos that depend on the answer aren't worked out again.
 */
const NOTHING: DocumentBooks = { books: [], voucher_books: [], series: [] };

const matchBooks = rowMatcher(({ description, series }: BookRow) => [description, series]);

/**
 * Tells useRowEdits where its rows come from. The callers pass the same row function that shaped
 * the loaded rows, so rows read afresh have the same form and can be compared with them.
 */
function sourceOf<Row>(rowsOf: (answer: DocumentBooks) => Row[]) {
  return {
    queryKey: documentBooksQuery.queryKey,
    readNewest: async () => rowsOf((await callBooks(listDocumentBooks)).data),
    choices: ['view'],
  };
}

/**
 * Both hooks run whatever the view is, since React needs the same hooks in the same order on each
 * render. The view then decides whose edits, found rows and leave handler are used.
 */
export function Screen() {
  const search = Route.useSearch();
  const { view, kind, q } = search;
  const patch = useSearchPatch(parseBillBooksSearch);
  const { data: answer = NOTHING, error, isPending } = useQuery(documentBooksQuery);
  const { sought: soughtBooks, ...books } = useBooks(answer, search);
  const { sought: soughtSeries, ...series } = useSeries(answer, search);
  const { edits } = view === 'books' ? books : series;
  const { found, onLeave } = view === 'books' ? soughtBooks : soughtSeries;
  const similar = <SimilarNote things={view === 'books' ? 'books' : 'series'} rows={found} find={q} />;

  // Bill series and voucher series share one set of edits inside useSeries, so edits carried over
  // would belong to rows of the other view. That is why changes block the switch. The kind is
  // emptied too, or a kind chosen in one view would go on narrowing the next.
  const show = (next: BillBooksSearch['view']) => {
    if (edits.changed) return edits.say('Save (F3) or discard the changes before switching.', true);
    edits.discard();
    void patch({ view: next, kind: '' });
  };
  // Offers the kinds that the books really have, each once and in the order they first appear: two
  // SIN books give one choice.
  const kinds = [...new Set(answer.books.map(({ invoice_type }) => invoice_type))];
  const frame = {
    title: TITLE,
    help: <Help />,
    label: VIEWS.find(({ value }) => value === view)?.label ?? TITLE,
    discardedText: 'Changes discarded.',
    error,
    loading: isPending,
    choicesLabel: 'Which books',
    choices: (
      <>
        <SelectField label="Show" fieldWidth="12rem" options={VIEWS} value={view} onValueChange={show} />
        {view !== 'vouchers' && (
          <SelectField
            label="Kind"
            fieldWidth="14rem"
            options={[
              { value: '', label: '* All' },
              ...kinds.map(code => ({ value: code, label: kindName(code) })),
            ]}
            value={kind}
            onValueChange={next => void patch({ kind: next })}
          />
        )}
        <FindField
          id="bill-books-find"
          placeholder="Book or series…"
          value={q}
          onFind={next => void patch({ q: next })}
          onLeave={onLeave}
        />
      </>
    ),
    changedText:
      `${formatCount(edits.unsaved.size)} changed` +
      (edits.struckCount ? `, ${formatCount(edits.struckCount)} to delete` : ''),
    legend: { add: 'Add', remove: 'Delete / keep' },
  };
  // The order of the props matters: books brings its own loading, which replaces the one in frame,
  // so the two are joined again after both spreads. useSeries returns no loading, and the series
  // grid keeps the one from frame.
  return view === 'books' ? (
    <EditGridScreen
      {...frame}
      {...books}
      loading={isPending || books.loading}
      emptyText={
        answer.books.length ? (
          'No bill books match.'
        ) : (
          <KeyedText>
            No bill books yet. Company Details (8 A) sets them up for what the shop sells.
          </KeyedText>
        )
      }
      count={
        <>
          {similar}
          {counted(answer.books.length, 'book')}
        </>
      }
    />
  ) : (
    <EditGridScreen
      {...frame}
      {...series}
      emptyText={series.saved ? 'No series match.' : 'No series yet.'}
      count={
        <>
          {similar}
          {formatCount(series.saved)} series
          {view === 'series' &&
            numberWarnings(answer).map(warning => <span key={warning}> · {warning}</span>)}
        </>
      }
    />
  );
}

/**
 * Prepares the bill books view. Rows go from the answer through the edits, the kind filter and the
 * text search; shown is what the grid draws, while allRows keeps the rows that a filter hides.
 */
function useBooks(answer: DocumentBooks, { kind, q }: BillBooksSearch) {
  const accountList = useQuery(accountsQuery);
  const typeList = useQuery(accountTypesQuery);
  const categoryList = useQuery(booksQuery(listCategories));
  const { data: accounts } = accountList;
  const { data: types } = typeList;
  const { data: categories } = categoryList;
  // Joins each account with the name of its type for the account columns. Lists that haven't
  // arrived count as empty, and the columns are built again when they come.
  const columns = useMemo(() => {
    const typeNames = new Map(types?.map(({ id, name }) => [id, name]));
    const posting = (accounts ?? []).map(account => ({
      id: account.id,
      name: accountName(account),
      type: typeNames.get(account.account_type) ?? '',
    }));
    return bookColumns(posting, categories ?? []);
  }, [accounts, types, categories]);

  const loaded = useMemo(() => bookRows(answer), [answer]);
  const edits = useRowEdits(loaded, bookIdentity, sourceOf(bookRows));
  // New rows pass whatever kind is chosen, so a row that was just added, or whose kind was changed
  // before saving, doesn't vanish from the grid.
  const ofKind = useMemo(
    () => edits.rows.filter(row => isNewRow(row) || !kind || row.invoice_type === kind),
    [edits.rows, kind],
  );
  // Takes out the rows and the active key for the grid; what is left in sought goes back to Screen
  // for the find field and the note on similar names.
  const { shown, activeKey, ...sought } = useFoundRows({
    rows: ofKind,
    find: q,
    matcher: matchBooks,
    isUnsaved: isNewRow,
    keyOf: ({ id }) => id,
    namesOf: ({ description, series }) => [series, description],
    focusGrid: edits.focusGrid,
  });

  // Holds what both a create and an update send. The series and the start number are missing on
  // purpose: a create adds them, and for a saved book they are changed in the series view.
  const bodyOf = ({ invoice_type, description, account, cash_account, ...row }: BookRow) => ({
    invoice_type,
    description: description.trim(),
    account,
    cash_account,
    item_categories: row.item_categories,
    trade_channel: row.trade_channel,
  });
  const save = () =>
    edits.save(columns, ({ unsaved }) =>
      saveRows({
        rows: unsaved,
        identity: bookIdentity,
        isStruck: edits.isStruck,
        // A start number of 0 is sent as 1, so an unfilled number begins the book at its first
        // document.
        create: row =>
          callBooks(createDocumentBook, {
            body: { ...bodyOf(row), series: row.series.trim(), start_number: row.start_number || 1 },
          }),
        update: row => callBooks(updateDocumentBook, { parameters: { id: row.id }, body: bodyOf(row) }),
        remove: ({ id }) => callBooks(removeDocumentBook, { parameters: { id } }),
      }),
    );
  return {
    edits,
    loading: [accountList, typeList, categoryList].some(list => list.isPending),
    columns,
    rows: shown,
    allRows: edits.rows,
    activeKey,
    sought,
    ...rowActions(edits, ({ description }) => description),
    onSave: () => void save(),
    // Answers typing in the two columns named in SET_IN_SERIES and stays silent for others. Typing
    // in start_number says "The next number of a saved book is changed under Show: Bill series."
    onType: (_: string, column: string) => {
      const place = SET_IN_SERIES[column];
      if (place) edits.say(`${place} of a saved book is changed under Show: Bill series.`, true);
    },
    onAdd: () => {
      // The kind comes from the address as plain text, so it is looked up among the known kinds
      // first. With no kind chosen, or one that isn't known, the new book starts as SIN.
      const chosen = documentKinds.find(code => code === kind) ?? 'SIN';
      edits.add(newBook(newRowId(), chosen));
    },
  };
}

/**
 * Serves both series views; vouchers decides which series are loaded, which columns they get and
 * which kind of book owns them.
 */
function useSeries(answer: DocumentBooks, { view, kind, q }: BillBooksSearch) {
  const vouchers = view === 'vouchers';
  const loaded = useMemo(() => seriesRows(answer, vouchers), [answer, vouchers]);
  const columns = useMemo(() => seriesColumns(answer, vouchers, kind), [answer, vouchers, kind]);
  const edits = useRowEdits(
    loaded,
    seriesIdentity,
    sourceOf(newest => seriesRows(newest, vouchers)),
  );
  // Bill books and voucher books share one map, so a row finds its book by bookOf in either view.
  // This relies on the two kinds never having the same id, as the later entry would win.
  const books = useMemo(
    () => new Map([...answer.books, ...answer.voucher_books].map(book => [book.id, book])),
    [answer],
  );
  // The kind narrows bill series through the book that owns them, because a series has no kind of
  // its own. Vouchers skip the test: a kind left in the address would otherwise hide all their
  // rows, as voucher books have no invoice_type to match.
  const ofKind = useMemo(() => {
    const isOfKind = (row: BookSeries) => {
      const book = books.get(bookOf(row));
      return book && 'invoice_type' in book && book.invoice_type === kind;
    };
    return edits.rows.filter(row => isNewRow(row) || !kind || vouchers || isOfKind(row));
  }, [edits.rows, books, kind, vouchers]);
  // A series is also found by the description of its book and by its multi-bill key, so the
  // matcher is rebuilt when the books change.
  const matcher = useMemo(
    () =>
      rowMatcher((row: BookSeries) => [row.series, books.get(bookOf(row))?.description ?? '', row.multi_key]),
    [books],
  );
  const { shown, activeKey, ...sought } = useFoundRows({
    rows: ofKind,
    find: q,
    matcher,
    isUnsaved: isNewRow,
    keyOf: ({ id }) => id,
    namesOf: row => [row.series],
    focusGrid: edits.focusGrid,
  });
  // The book that a new series starts with: the first one of the chosen kind, or the first of all
  // when no kind is chosen. It is undefined where there is none, and onAdd then refuses.
  const firstBook = vouchers
    ? answer.voucher_books[0]
    : answer.books.find(({ invoice_type }) => !kind || invoice_type === kind);

  // The owning book is left out, since the grid lets it be chosen for new rows alone. An update
  // therefore never moves a series to another book.
  const bodyOf = ({ series, current_number, multi_key }: BookSeries) => ({
    series: series.trim(),
    current_number,
    multi_key: multi_key.trim(),
  });
  const save = () =>
    edits.save(columns, ({ unsaved }) =>
      saveRows({
        rows: unsaved,
        identity: seriesIdentity,
        isStruck: edits.isStruck,
        // Sends just the owner that fits the view, and not the other id, which newSeries was given
        // as an empty text.
        create: row => {
          const book = vouchers ? { voucher_book: row.voucher_book } : { book: row.book };
          return callBooks(createBookSeries, { body: { ...book, ...bodyOf(row) } });
        },
        update: row => callBooks(updateBookSeries, { parameters: { id: row.id }, body: bodyOf(row) }),
        remove: ({ id }) => callBooks(removeBookSeries, { parameters: { id } }),
      }),
    );
  // saved counts the series that were loaded, before edits and filters, so the empty text can tell
  // "No series match." from "No series yet."
  return {
    edits,
    columns,
    rows: shown,
    allRows: edits.rows,
    activeKey,
    sought,
    saved: loaded.length,
    ...rowActions(edits, row => row.series),
    onSave: () => void save(),
    onAdd: () => {
      if (!firstBook) return edits.say('Add a bill book first (Bill books view).', true);
      // Exactly one of the two ids is filled. seriesRows sorts series into bills or vouchers by
      // the id that isn't empty, and bookOf returns that one.
      const book = vouchers
        ? { book: '', voucher_book: firstBook.id }
        : { book: firstBook.id, voucher_book: '' };
      edits.add(newSeries(newRowId(), book));
    },
  };
}

/** What can be done with the rows of every view. A row that has numbered documents can't be deleted. */
function rowActions<Row extends { id: string; documents: number }>(
  edits: ReturnType<typeof useRowEdits<Row>>,
  nameOf: (row: Row) => string,
) {
  return {
    rowKey: ({ id }: Row) => id,
    onRowsChange: edits.change,
    isChanged: ({ id }: Row) => edits.unsaved.has(id),
    isStruck: edits.isStruck,
    // A row with 0 documents is marked or unmarked for deletion. One with 3 stays as it is, and
    // the user is told the count, because its numbers are already on documents.
    onToggleDelete: (row: Row) => {
      if (!row.documents) return edits.toggleDelete(row);
      const documents = counted(row.documents, 'document');
      edits.say(`${nameOf(row)} has ${documents} and cannot be deleted.`, true);
    },
  };
}

/**
 * The text repeats rules that are kept elsewhere: rowActions refuses to delete what has numbered
 * documents, and setNextNumber refuses a number that isn't after the last one used. Change them
 * together.
 */
function Help() {
  return (
    <>
      <p>
        Bill books and their numbering: the books, their bill series and the voucher series on one screen;
        Show picks the view. Bill books set each book's kind of bill, the account its bills post to, the cash
        account for cash bills, the product category and whether new bills start as wholesale or retail. Bill
        series set each book's series, the number its next bill takes and the multiple-bill key; voucher
        series do the same for receipts, payments and journals.
      </p>
      <p>
        Move with the arrow keys, type or press Enter to change a field, Enter again to keep it. F9 adds a
        row, {keyText('delete')} marks a row to delete (only books and series that have numbered nothing), F3
        saves. The next number must come after the last number used, so no two documents share a number.
      </p>
    </>
  );
}
