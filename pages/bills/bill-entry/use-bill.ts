import { isInwardType, isReturnType } from '@zarvo/bill-model/bill-line';
import { billTotals } from '@zarvo/bill-model/bill-totals';
import { linesFromSaved } from '@zarvo/bill-model/saved-bill';
import { useCallback, useMemo } from 'react';
import { useOldDate } from '~/entry/old-date';
import { useReopenedEntry } from '~/entry/reopened-entry';
import { useDraftKeeping, useTouchedMarker } from '~/entry/use-draft-keeping';
import { sameFields, useUnchanged } from '~/kit/keyboard/unchanged';
import { accountsQuery } from '~/masters/account-queries';
import { debitBalance } from '~/masters/account-rules';
import { numberNotices } from '~/masters/document-books';
import { useFreshLookups } from '~/masters/fresh-lookups';
import { loadError } from '~/runtime/books/load-error';
import { itemMastersQuery } from '~/stock/stock-queries';
import { useBillAccounts } from '../bill-accounts';
import { partyOptionValue } from '../bill-party';
import { itemCalled, soldElsewhere } from '../sold-elsewhere';
import type { BillGiven, BillHeaderState, BillLinesState } from './bill';
import { billSummary } from './bill-draft-value';
import { findOpenGoods } from './goods-doubts';
import { unpricedReturnProblems } from './line-list';
import { useBillBooks } from './use-bill-books';
import { sellableOptions, unitsLeftOf, useBillItems } from './use-bill-items';
import { useBillSheet, useKnownMasters } from './use-bill-sheet';
import { useGodowns } from './use-godowns';
import { useNewRecord } from './use-new-record';
import { useReturnLines } from './use-return-lines';
import { useSaveBill } from './use-save-bill';
import { useStrayLines } from './use-stray-lines';
import { useWaitingGoods } from './use-waiting-goods';

const LOOKUPS = [accountsQuery.queryKey, itemMastersQuery.queryKey];

/** The bill under entry: what is typed, all that can be chosen for it, and the way into the books. */
export function useBill(given: BillGiven) {
  const { saved, multiKey, context } = given;
  const edit = saved !== undefined;
  const savedId = saved?.id ?? '';
  const state = useBillSheet(given);
  const { keeper, sheet, bill, batchCopies } = state;
  const { invoice, lines, shipTo, tax } = bill;
  const { party } = invoice;
  const marker = useTouchedMarker();

  const books = useBillBooks(given, state);
  const { docType, allowedCategories, typeMissing } = books;
  const typeName = books.type?.description ?? '';
  const { accounts, accountTypes, accountNames, parties } = useBillAccounts(docType);
  const { items, masters, options, chargeOptions, categories, gstRates } = useBillItems(accountNames);
  const refreshLookups = useFreshLookups(LOOKUPS);
  const { returnBooks, isReading, isLost } = useReturnLines(sheet, party, docType, savedId);
  const { godowns, ...godownStock } = useGodowns(savedId);
  const { waitingGoods, ...goods } = useWaitingGoods(docType, invoice, savedId);
  const savedLines = useMemo(() => saved && linesFromSaved(saved), [saved]);
  const openGoods = useMemo(
    () => findOpenGoods(lines, waitingGoods, savedLines),
    [lines, waitingGoods, savedLines],
  );
  useKnownMasters(sheet, { masters, gstRates, godowns }, edit || context.loaded !== undefined);

  const totals = useMemo(() => billTotals(lines, tax), [lines, tax]);
  const summary = billSummary(bill, {
    kind: docType,
    document_id: savedId,
    hasOwnNumber: edit || isInwardType(docType),
    lines: totals.lines,
    amount: totals.net,
  });
  const keeping = useDraftKeeping(keeper, context, bill, summary);
  useReopenedEntry({ keeper, lineIds: lines.map(({ id }) => id), firstCell: 'item' });
  const addNew = useNewRecord({
    sheet,
    keeping,
    context,
    docType,
    allowedCategories,
    parties,
    accounts,
    items,
  });
  const oldDate = useOldDate(context, isInwardType(docType) ? invoice.posting_date : invoice.invoice_date);
  const stray = useStrayLines({
    saved,
    multiKey,
    lines,
    allowedCategories,
    masters,
    categories,
    typeName,
  });
  const saving = useSaveBill({
    sheet,
    bill,
    docType,
    saved,
    multiKey,
    totals,
    lineProblems: [
      ...stray.problems,
      ...(isReturnType(docType) ? unpricedReturnProblems(lines, isReading) : []),
    ],
    knowsOriginals: isReturnType(docType) && !isReading,
    isReading: goods.isReading || (isReading && !isLost),
    waitingGoods,
    knowsGoods: goods.isKnown,
    openGoods,
    accounts: accounts.data ?? [],
    keeping,
    clearTouched: marker.clear,
    names: { masters, accountNames },
  });

  const lists = [...books.queries, accounts, accountTypes, items];
  const itemOptions = useMemo(
    () => sellableOptions(options, allowedCategories, { typeMissing, multiKey }),
    [options, allowedCategories, typeMissing, multiKey],
  );
  const { typeOptions } = books;
  const itemElsewhere = useCallback(
    (typed: string) => {
      const item = typeMissing ? undefined : itemCalled(typed, masters.values());
      const isOffered = !item || !allowedCategories.length || allowedCategories.includes(item.category);
      return isOffered ? '' : soldElsewhere(item, docType, typeOptions);
    },
    [typeMissing, masters, allowedCategories, docType, typeOptions],
  );
  const unitsLeft = useMemo(() => unitsLeftOf(lines, masters, sheet.savedUnits), [lines, masters, sheet]);
  const partyAccount = accounts.data?.find(({ id }) => id === party.account_id);

  const header: BillHeaderState = {
    edit,
    docType,
    invoice,
    multiKey,
    typeOptions: books.typeOptions,
    typeName,
    bookOptions: books.bookOptions,
    lack: books.lack,
    parties,
    partyValue: partyOptionValue(party.account_id, party.address_id),
    partyBalance: partyAccount ? debitBalance(partyAccount) : null,
    accountsLoading: accounts.isPending,
    shipTo,
    chooseType: sheet.chooseType,
    patchInvoice: sheet.patchInvoice,
    setDates: sheet.setDates,
    setPaymentMode: sheet.setPaymentMode,
    patchParty: sheet.patchParty,
    selectParty: sheet.selectParty,
    typePartyName: sheet.typePartyName,
    clearParty: sheet.clearParty,
    setShipTo: sheet.setShipTo,
    selectShipTo: sheet.selectShipTo,
    clearShipTo: sheet.clearShipTo,
    patchShipTo: sheet.patchShipTo,
    refreshLookups,
    addNew,
  };
  const grid: BillLinesState = {
    sheet,
    docType,
    tax,
    invoice,
    lines,
    totals,
    stray: stray.stray,
    batchCopies,
    submitting: saving.submitting,
    masters,
    itemOptions,
    itemElsewhere,
    chargeOptions,
    itemsLoading: items.isPending,
    waitingGoods,
    typeMissing,
    gstRates,
    multiKey,
    allowedCategories,
    categories,
    unitsLeft,
    openGoods,
    savedId,
    refreshLookups,
    addNew,
  };
  return {
    edit,
    /** The state for the band of fields, which needn't be drawn while a line is typed. */
    header: useUnchanged(header, sameFields),
    grid: useUnchanged(grid, sameFields),
    book: books.book,
    accountNames,
    returnBooks,
    savedLines,
    godowns,
    strayWarnings: stray.warnings,
    oldDate: edit ? '' : oldDate,
    numberWarnings: edit
      ? []
      : numberNotices(
          docType,
          books.bookOptions.filter(({ id }) => multiKey || id === invoice.document_series),
        ),
    markTouched: marker.markTouched,
    touched: marker.touched,
    // The godowns are waited for, too: an item that is chosen before they are there would get none of them.
    loading: books.awaitsCompany || [...lists, godownStock].some(({ isPending }) => isPending),
    loadError: loadError(lists),
    keeping,
    ...saving,
  };
}

export type BillEntryState = ReturnType<typeof useBill>;
