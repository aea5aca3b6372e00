import { useQuery } from '@tanstack/react-query';
import { partyWord } from '@zarvo/bill-model/document-types';
import { type VoucherKind, voucherTotals } from '@zarvo/bill-model/voucher';
import { presetFirstAccount } from '@zarvo/bill-model/voucher-entry';
import type { NoteType } from '@zarvo/native-contract/books/notes/notes';
import { useEffect, useMemo, useState, useSyncExternalStore } from 'react';
import type { EntryDraftContext } from '~/entry/draft-context';
import { useOldDate } from '~/entry/old-date';
import { useReopenedEntry } from '~/entry/reopened-entry';
import { useDraftKeeping, useDraftSession, useTouchedMarker } from '~/entry/use-draft-keeping';
import { sameFields, useSteady, useUnchanged } from '~/kit/keyboard/unchanged';
import { accountLookupOptions, accountOptionsFor } from '~/masters/account-lookup';
import { accountsQuery, accountTypesQuery } from '~/masters/account-queries';
import { useFreshLookups } from '~/masters/fresh-lookups';
import { refSeriesQuery } from '~/runtime/books/list-records';
import { loadError } from '~/runtime/books/load-error';
import { onAskedAgain } from '~/runtime/navigation/asked-again';
import { voucherTypesQuery } from '../voucher-types-query';
import { useSaveVoucher } from './use-save-voucher';
import { useVoucherBooks } from './use-voucher-books';
import { balancesAfter } from './voucher-balances';
import { useVoucherDate } from './voucher-date';
import {
  type CarriedHeader,
  entriesOf,
  isTypedVoucher,
  isVoucherDraftValue,
  kindOf,
  newVoucher,
  noteTypeOf,
  type SavedVoucher,
  savedVoucher,
  voucherAmount,
  voucherSummaryForDrafts,
  withOwnHeader,
} from './voucher-draft-value';
import { isGrowable, VoucherSheet } from './voucher-sheet';

export interface VoucherGiven {
  kind: VoucherKind;
  noteType: NoteType;
  /** The id of an account to put on the first row; empty for none. */
  accountId: string;
  /** The saved voucher as it was when the edit began; undefined for a new one. */
  saved: SavedVoucher | undefined;
  carried: CarriedHeader | undefined;
  context: EntryDraftContext;
  /** Called when a new entry is in the books: the next one begins with this header. */
  onSaved: (header: CarriedHeader) => void;
}

/** The cell where a new entry begins: behind the account where it is opened for one. */
export type FirstCell = 'account' | 'narration';

const LOOKUPS = [accountsQuery.queryKey];
/** The fields of a note in their order, since it has no blank row to begin at. */
const NOTE_FIELDS = ['note-party', 'note-account', 'note-amount', 'note-narration', 'note-line-0'];
const UNKNOWN_ACCOUNT = 'The selected account is unavailable. Choose an account for the entry.';

/** The receipt, payment, journal or note under entry: what is typed, all that can be chosen, and the way into the books. */
export function useVoucher(given: VoucherGiven) {
  const { saved, context } = given;
  const edit = saved !== undefined;
  const keeper = useDraftSession('voucher', context, saved?.detail);
  const [restored] = useState(() => (isVoucherDraftValue(keeper.restored) ? keeper.restored : undefined));
  const [sheet] = useState(() => {
    const blank = () => newVoucher(given.kind, given.noteType, given.carried);
    return new VoucherSheet(restored ?? (saved ? savedVoucher(saved) : blank()), edit, keeper.touch);
  });
  const value = useSyncExternalStore(sheet.subscribe, sheet.value);
  const refusal = useSyncExternalStore(sheet.subscribe, sheet.refusal);
  const marker = useTouchedMarker();
  const { voucher, rows } = value;

  const types = useQuery(voucherTypesQuery);
  const series = useQuery(refSeriesQuery);
  const accounts = useQuery(accountsQuery);
  const accountTypes = useQuery(accountTypesQuery);
  const accountOptions = useMemo(() => accountLookupOptions(accounts.data ?? []), [accounts.data]);
  const accountsById = useMemo(
    () => new Map(accountOptions.map(option => [option.value, option])),
    [accountOptions],
  );
  const kind = kindOf(voucher);
  const noteType = noteTypeOf(voucher);
  // Outside GST, debit notes go to customers and suppliers alike.
  const noteParty = noteType?.startsWith('C') ? partyWord(noteType) : 'party';
  const partyOptions = useMemo(
    () => accountOptionsFor(kind === 'note' ? noteParty : kind, accountOptions, accountTypes.data ?? []),
    [kind, noteParty, accountOptions, accountTypes.data],
  );
  const refreshLookups = useFreshLookups(LOOKUPS);
  const { isAwaited, ...books } = useVoucherBooks(sheet, value, {
    edit,
    types: types.data,
    series: series.data,
    accounts: accounts.data && accountOptions,
    restored: restored?.voucher,
  });
  const beginAgain = useSteady(() => {
    if (edit || restored || isTypedVoucher(sheet.value())) return;
    sheet.fill(before => withOwnHeader(before, newVoucher(given.kind, given.noteType, undefined)));
  });
  useEffect(() => onAskedAgain(beginAgain), [beginAgain]);
  const isDateTyped = useVoucherDate(sheet, {
    carried: given.carried?.transaction_date,
    isNew: !edit && !restored,
  });

  const [unknownAccount, setUnknownAccount] = useState('');
  const [preset, setPreset] = useState(restored ? '' : given.accountId);
  /**
   * The account for the first row may just have been added: the list that an earlier screen has left doesn't have it
   * yet.
   */
  const isPresetAwaited = preset !== '' && accounts.isFetching && !accountsById.has(preset);
  const firstCell: FirstCell = restored || !given.accountId ? 'account' : 'narration';
  useEffect(() => {
    if (!preset || !accounts.data || isPresetAwaited) return;
    setPreset('');
    const entries = entriesOf(sheet.value());
    const filled = presetFirstAccount(entries, preset, accounts.data);
    const [first] = sheet.value().rows;
    if (!filled) setUnknownAccount(UNKNOWN_ACCOUNT);
    else if (first && filled[0]) sheet.updateRow(first.key, filled[0]);
  }, [preset, isPresetAwaited, accounts.data, sheet]);

  const totals = useMemo(() => voucherTotals(rows.map(({ entry }) => entry)), [rows]);
  const keeping = useDraftKeeping(
    keeper,
    context,
    value,
    voucherSummaryForDrafts(value, totals, saved?.detail),
  );
  useReopenedEntry({
    keeper,
    lineIds: rows.map(({ key }) => key),
    firstCell: 'account',
    fields: restored && noteType ? NOTE_FIELDS : [],
    isReopened: edit || restored !== undefined,
  });
  const oldDate = useOldDate(context, voucher.transaction_date);
  const saving = useSaveVoucher({
    value,
    saved,
    totals,
    keeping,
    clearTouched: marker.clear,
    isDateTyped,
    onSaved: given.onSaved,
  });
  const problem = refusal || (marker.touched ? '' : unknownAccount);

  const header = {
    edit,
    saved: saved?.detail,
    sheet,
    voucher,
    kind,
    noteType,
    accountOptions,
    /** The accounts for the rows, or for the party of a note. */
    partyOptions,
    accountsById,
    accountsLoading: accounts.isPending,
    refreshLookups,
    ...books,
  };
  const lists = [types, series, accounts, accountTypes];
  return {
    ...saving,
    problems: problem ? [problem] : saving.problems,
    /** The state for the band of fields, which needn't be drawn while a row is typed. */
    header: useUnchanged(header, sameFields),
    value,
    totals,
    amount: voucherAmount(value, totals),
    growable: isGrowable(value, edit),
    firstCell,
    balanceAfter: balancesAfter(value, saved?.form, accountsById),
    oldDate: edit ? '' : oldDate,
    markTouched: marker.markTouched,
    isTyped: marker.touched || isTypedVoucher(value),
    loading: isAwaited || isPresetAwaited || lists.some(({ isPending }) => isPending),
    loadError: loadError(lists),
    keeping,
  };
}

export type VoucherEntryState = ReturnType<typeof useVoucher>;
export type VoucherHeaderState = VoucherEntryState['header'];
