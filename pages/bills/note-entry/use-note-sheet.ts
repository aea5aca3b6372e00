import { useQuery } from '@tanstack/react-query';
import { isReceivedNoteType } from '@zarvo/bill-model/note';
import type { SavedInvoice } from '@zarvo/native-contract/books/documents/saved-invoice';
import type { NoteDocument, NoteDocumentType } from '@zarvo/native-contract/books/notes/notes';
import { useLayoutEffect, useMemo, useState, useSyncExternalStore } from 'react';
import type { EntryDraftContext } from '~/entry/draft-context';
import { useDraftSession } from '~/entry/use-draft-keeping';
import { followWorkingDate } from '~/runtime/bill-dates';
import { refSeriesQuery } from '~/runtime/books/list-records';
import { useCompanyInfo } from '~/runtime/company/company-info';
import { useWorkingDateChange } from '~/runtime/working-date';
import { bookLack } from '../missing-book';
import { transactionTypesQuery } from '../transaction-types';
import { type ListedBooks, noteBooks } from './note-books';
import { filledIn } from './note-changes';
import { NoteSheet } from './note-sheet';
import { blankNote, isNoteDraftValue, noteValue, withKeys } from './note-value';

/** What the note entry is opened for. */
export interface NoteGiven {
  /** The saved note under edit, as it was when the edit began. */
  saved: SavedInvoice | undefined;
  initialType: NoteDocumentType;
  /** A note that another screen has made, for the user to look at and save. */
  prepared: NoteDocument | undefined;
  /** The type of the note that was typed before this one; empty for none. */
  lastTypeId: string;
  context: EntryDraftContext;
  /** Called when a new note is in the books, and the next one begins. */
  onSaved: (typeId: string) => void;
}

const NO_BOOKS: ListedBooks = { types: [], series: [] };

/** The sheet that the note is written on, with the types and books to choose from. What is obvious is filled in. */
export function useNoteSheet({ saved, initialType, prepared, lastTypeId, context }: NoteGiven) {
  const keeper = useDraftSession('note', context, saved);
  const [sheet] = useState(() => {
    const { restored } = keeper;
    const start = saved ?? prepared ?? blankNote(initialType);
    return new NoteSheet(isNoteDraftValue(restored) ? withKeys(restored) : noteValue(start), keeper.touch);
  });
  const value = useSyncExternalStore(sheet.subscribe, sheet.value);
  const isPrepared = prepared !== undefined && keeper.restored === undefined;
  useLayoutEffect(() => {
    // A prepared note is work that would be lost, though nobody has typed it.
    if (isPrepared) keeper.touch();
  }, [keeper, isPrepared]);
  useWorkingDateChange(
    (before, now) =>
      sheet.fill(({ note, ...rest }) => {
        const { posting_date = '', invoice_type } = note;
        const isReceived = isReceivedNoteType(invoice_type);
        return { ...rest, note: followWorkingDate({ ...note, posting_date }, before, now, isReceived) };
      }),
    !saved,
  );

  const types = useQuery(transactionTypesQuery);
  const series = useQuery(refSeriesQuery);
  const { data: company, isPending: awaitsCompany } = useCompanyInfo();
  const companyState = company?.map.get('state_code') ?? '';
  const selfDetails = company?.map.get('self_details_id') ?? '';
  const loaded = useMemo(
    () => (types.data && series.data ? { types: types.data, series: series.data } : null),
    [types.data, series.data],
  );
  const edit = saved !== undefined;
  useLayoutEffect(() => {
    sheet.know({ ...(loaded ?? NO_BOOKS), companyState });
    sheet.fill(before => filledIn(before, { edit, books: loaded, lastTypeId, selfDetails }));
  }, [sheet, loaded, edit, companyState, selfDetails, lastTypeId]);

  const { note, typeId } = value;
  const books = useMemo(
    () => noteBooks(loaded ?? NO_BOOKS, note, typeId, edit),
    [loaded, note, typeId, edit],
  );
  return {
    keeper,
    sheet,
    value,
    ...books,
    lack: edit ? '' : bookLack({ ...books, types: loaded?.types, typeId }),
    queries: [types, series],
    /** The company's state is still being read: until then, a party of another one would be taxed as one from here. */
    awaitsCompany,
  };
}
