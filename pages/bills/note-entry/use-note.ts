import { useQuery } from '@tanstack/react-query';
import { carriesPartyNumber } from '@zarvo/bill-model/document-types';
import { isReceivedNoteType } from '@zarvo/bill-model/note';
import { noteTotals } from '@zarvo/bill-model/note-lines';
import { useMemo } from 'react';
import { useOldDate } from '~/entry/old-date';
import { useReopenedEntry } from '~/entry/reopened-entry';
import { useDraftKeeping, useTouchedMarker } from '~/entry/use-draft-keeping';
import { sameFields, useUnchanged } from '~/kit/keyboard/unchanged';
import { accountLookupOptions } from '~/masters/account-lookup';
import { accountsQuery } from '~/masters/account-queries';
import { debitBalance } from '~/masters/account-rules';
import { useFreshLookups } from '~/masters/fresh-lookups';
import { loadError } from '~/runtime/books/load-error';
import { gstRatesQuery } from '~/stock/stock-queries';
import { useBillAccounts } from '../bill-accounts';
import { partyOptionValue } from '../bill-party';
import type { NoteHeaderState } from './note-header';
import { type NoteGiven, useNoteSheet } from './use-note-sheet';
import { useSaveNote } from './use-save-note';

const NO_RATES: readonly number[] = [];
const LOOKUPS = [accountsQuery.queryKey];

/** The note under entry: what is typed, all that can be chosen for it, and the way into the books. */
export function useNote(given: NoteGiven) {
  const { saved, context, onSaved } = given;
  const edit = saved !== undefined;
  const { keeper, sheet, value, ...books } = useNoteSheet(given);
  const { note, lines, typeId } = value;
  const { invoice_type: type, party } = note;
  const marker = useTouchedMarker();
  const { accounts, accountTypes, accountNames, parties } = useBillAccounts(type);
  const { data: gstRates = NO_RATES, isLoading: awaitsRates } = useQuery(gstRatesQuery);
  const partyAccount = accounts.data?.find(({ id }) => id === party.account_id);
  const accountType = accountTypes.data?.find(({ id }) => id === partyAccount?.account_type)?.name ?? '';
  const accountOptions = useMemo(() => accountLookupOptions(accounts.data ?? []), [accounts.data]);
  const refreshLookups = useFreshLookups(LOOKUPS);

  const totals = useMemo(() => noteTotals(lines.map(({ item }) => item)), [lines]);
  const keeping = useDraftKeeping(keeper, context, value, {
    kind: type,
    document_id: saved?.id ?? '',
    party: party.name,
    number: saved?.invoice_number ?? (carriesPartyNumber(type) ? note.invoice_number : ''),
    lines: totals.lines,
    amount: totals.net,
  });
  useReopenedEntry({ keeper, lineIds: lines.map(({ key }) => key), firstCell: 'name' });
  const oldDate = useOldDate(context, (isReceivedNoteType(type) && note.posting_date) || note.invoice_date);
  const saving = useSaveNote({
    ...{ value, accountType, gstRates, awaitsRates, saved, totals, keeping, onSaved },
    clearTouched: marker.clear,
  });

  const lists = [...books.queries, accounts, accountTypes];
  const header: NoteHeaderState = {
    sheet,
    savedNumber: saved?.invoice_number,
    note,
    typeId,
    typeOptions: books.typeOptions,
    bookOptions: books.bookOptions,
    lack: books.lack,
    parties,
    partyValue: partyOptionValue(party.account_id, party.address_id),
    partyBalance: partyAccount ? debitBalance(partyAccount) : null,
    accountOptions,
    accountNames,
    accountsLoading: accounts.isPending,
    refreshLookups,
  };
  return {
    edit,
    note,
    lines,
    totals,
    book: books.book,
    /** The state for the band of fields, which needn't be drawn while a line is typed. */
    header: useUnchanged(header, sameFields),
    oldDate: edit ? '' : oldDate,
    markTouched: marker.markTouched,
    isTyped: marker.touched || totals.lines > 0,
    loading: books.awaitsCompany || lists.some(({ isPending }) => isPending),
    loadError: loadError(lists),
    keeping,
    saving,
  };
}

export type NoteEntryState = ReturnType<typeof useNote>;
