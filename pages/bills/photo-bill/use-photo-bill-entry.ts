import { useQuery } from '@tanstack/react-query';
import { type BillReadCheck, billReadChecks } from '@zarvo/bill-model/bill-read/read-checks';
import type { BillTotals } from '@zarvo/bill-model/bill-totals';
import { isChargeItem } from '@zarvo/bill-model/item-line';
import { isRoundOff } from '@zarvo/bill-model/round-off';
import { type EnteredBill, listReturnBillLines } from '@zarvo/native-contract/books/bills/bill-lookups';
import type { BillParty } from '@zarvo/native-contract/books/document-fields';
import type { StockItem } from '@zarvo/native-contract/books/items/items';
import { useCallback, useEffect, useLayoutEffect, useMemo } from 'react';
import { accountsQuery } from '~/masters/account-queries';
import { useFreshLookups } from '~/masters/fresh-lookups';
import { booksQuery } from '~/runtime/books/call-books';
import { refSeriesQuery } from '~/runtime/books/list-records';
import { loadError } from '~/runtime/books/load-error';
import { useCompanyInfo } from '~/runtime/company/company-info';
import { usePageVisible } from '~/runtime/page-visible';
import type { PhotoBillState } from '~/runtime/photo-bill/photo-bill';
import { photoBillState, updatePhotoBill, usePhotoBill } from '~/runtime/photo-bill/photo-bill-store';
import { gstRatesQuery, itemMastersQuery } from '~/stock/stock-queries';
import { useBillAccounts } from '../bill-accounts';
import { typesForDirection } from '../bill-entry/bill-books';
import { useBillItems } from '../bill-entry/use-bill-items';
import { useGodowns } from '../bill-entry/use-godowns';
import { bookLack } from '../missing-book';
import { transactionTypesQuery } from '../transaction-types';
import { keepPhotoBillDraftQuietly } from './photo-bill-draft';
import { photoBillFromState } from './photo-bill-from-state';
import { booksOfType, type PhotoBillBooks, settledPhotoBill } from './read-bill';
import { traceChecks, traceLinesTaken, traceSupplier } from './trace-bill';

const LOOKUPS = [accountsQuery.queryKey, itemMastersQuery.queryKey];

/** The photo bill with the books that it is made for: what can be chosen, what it comes to, what is wrong with it. */
export function usePhotoBillEntry() {
  const bill = usePhotoBill();
  const { accounts, accountTypes, accountNames, parties } = useBillAccounts('PIN');
  const lists = useBillItems(accountNames);
  const { items, gstRates } = lists;
  const areRatesKnown = useQuery(gstRatesQuery).data !== undefined;
  const types = useQuery(transactionTypesQuery);
  const series = useQuery(refSeriesQuery);
  const company = useCompanyInfo().data?.map;
  const companyState = company?.get('state_code') ?? '';
  const selfDetails = company?.get('self_details_id') ?? '';
  const refreshLookups = useFreshLookups(LOOKUPS);
  const typeId = bill.fields?.transaction_type ?? '';
  const history = useSupplierHistory(bill.party, typeId);

  const areAccountsKnown = accounts.data !== undefined;
  const books = useMemo(
    (): PhotoBillBooks => ({
      companyState,
      parties: areAccountsKnown ? parties : undefined,
      items: items.data,
      gstRates: areRatesKnown ? gstRates : undefined,
      types: typesForDirection(types.data ?? [], true, 'PIN'),
      series: series.data ?? [],
      bought: history.bought,
    }),
    [
      companyState,
      areAccountsKnown,
      parties,
      items.data,
      areRatesKnown,
      gstRates,
      types.data,
      series.data,
      history.bought,
    ],
  );

  const { godowns, ...godownStock } = useGodowns('');
  const facts = useMemo(() => ({ companyState, selfDetails, godowns }), [companyState, selfDetails, godowns]);
  const toSave = useMemo(() => photoBillFromState(bill, facts), [bill, facts]);
  const makeDraft = useCallback(() => photoBillFromState(photoBillState(), facts).draft, [facts]);

  // Of two tabs that show the bill, only the one in front goes on with it: otherwise each would make a draft of its
  // own.
  const isInFront = usePageVisible();
  // Without the company's state the lines would be taxed as those of no state, and without the godowns the draft would
  // name none.
  const goesOn = isInFront && company !== undefined && !godownStock.isPending;
  // biome-ignore lint/correctness/useExhaustiveDependencies: each change of the bill may lead to the next step.
  useLayoutEffect(() => {
    if (!goesOn) return;
    const before = photoBillState();
    updatePhotoBill(now => settledPhotoBill(now, books));
    const after = photoBillState();
    if (after.read === before.read) return;
    traceLinesTaken(after);
    void keepPhotoBillDraftQuietly(makeDraft);
  }, [bill, books, goesOn, makeDraft]);

  const { header, party } = bill;
  const gstin = header?.supplierGstin;
  useEffect(() => {
    if (gstin !== undefined && books.parties) traceSupplier(gstin, books.parties);
  }, [gstin, books.parties]);

  const checks = useChecks(bill, toSave.totals, { items: items.data, gstRates, entered: history.entered });

  const lack = bookLack({
    types: series.data && types.data,
    typeId,
    typeOptions: books.types,
    bookOptions: booksOfType(books.series, typeId),
  });

  return {
    bill,
    books,
    lack,
    accounts,
    accountTypes,
    accountNames,
    parties,
    lists,
    toSave,
    makeDraft,
    checks,
    refreshLookups,
    isInFront,
    companyState,
    isHistoryPending: party !== null && history.isPending,
    loadError: loadError([accounts, accountTypes, items, types, series]),
  };
}

export type PhotoBillEntry = ReturnType<typeof usePhotoBillEntry>;

interface CheckedAgainst {
  items: readonly StockItem[] | undefined;
  gstRates: readonly number[];
  /** The supplier's bills that are in the books. */
  entered: readonly EnteredBill[];
}

/** Finds what is wrong between the lines and what the bill says. */
function useChecks(bill: PhotoBillState, totals: BillTotals, { items, gstRates, entered }: CheckedAgainst) {
  const { header, lines, charges, read, fields } = bill;
  const typedNumber = fields?.invoice_number.trim();
  const typedDate = fields?.invoice_date;
  const company = useCompanyInfo().data?.map;
  const roundOffCharge = useMemo(
    () => items?.some(item => isChargeItem(item) && isRoundOff(item.name)) ?? false,
    [items],
  );
  const checks = useMemo((): BillReadCheck[] => {
    if (!header) return [];
    return billReadChecks({
      header: {
        ...header,
        invoiceNumber: typedNumber || header.invoiceNumber,
        invoiceDate: typedDate || header.invoiceDate,
      },
      lines,
      charges,
      reading: read?.result,
      totals,
      companyGstin: company?.get('gstin') ?? '',
      companyState: company?.get('state_code') ?? '',
      rates: gstRates,
      entered,
      roundOffCharge,
    });
  }, [
    header,
    typedNumber,
    typedDate,
    lines,
    charges,
    read,
    totals,
    company,
    gstRates,
    entered,
    roundOffCharge,
  ]);
  useEffect(() => {
    if (checks.length || lines.length) traceChecks(checks, totals);
  }, [checks, lines, totals]);
  return checks;
}

const NO_BILLS: readonly EnteredBill[] = [];

/** The items that the supplier sold before, and those of his bills that a bill of this type may be. */
function useSupplierHistory(party: BillParty | null, transaction_type: string) {
  const { account_id: account = '', gstin = '', name = '' } = party ?? {};
  const { data, isPending } = useQuery({
    ...booksQuery(listReturnBillLines, { query: { type: 'PR', account, gstin, name, transaction_type } }),
    enabled: account !== '',
  });
  const history = data?.data;
  return useMemo(() => {
    const isLoading = account !== '' && isPending;
    if (!history) return { bought: undefined, entered: NO_BILLS, isPending: isLoading };
    return {
      bought: [...new Set(history.lines.map(({ product_id }) => product_id))],
      entered: history.entered,
      isPending: isLoading,
    };
  }, [history, account, isPending]);
}
