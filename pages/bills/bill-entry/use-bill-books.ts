import { useQuery } from '@tanstack/react-query';
import { useLayoutEffect, useMemo } from 'react';
import { refSeriesQuery } from '~/runtime/books/list-records';
import { useCompanyInfo } from '~/runtime/company/company-info';
import { bookLack } from '../missing-book';
import { transactionTypesQuery } from '../transaction-types';
import type { BillGiven } from './bill';
import { billBooks, billDocType } from './bill-books';
import type { BillDraftValue } from './bill-draft-value';
import type { BillSheet } from './bill-sheet';
import { filledIn } from './fill-in';

const NOTHING: readonly never[] = [];

interface SheetState {
  sheet: BillSheet;
  bill: BillDraftValue;
  restored: BillDraftValue | undefined;
  isFirstBill: boolean;
}

/** The bill types and books to choose from, and what follows from the choice. What is obvious is filled in. */
export function useBillBooks({ direction, saved, multiKey }: BillGiven, state: SheetState) {
  const { sheet, bill, restored, isFirstBill } = state;
  const { transaction_type: typeId, document_series: seriesId, invoice_type } = bill.invoice;
  const types = useQuery(transactionTypesQuery);
  const series = useQuery(refSeriesQuery);
  const { data: company, isPending: awaitsCompany } = useCompanyInfo();
  const companyState = company?.map.get('state_code') ?? '';
  const selfDetails = company?.map.get('self_details_id') ?? '';

  const books = useMemo(() => {
    const listed = types.data ?? NOTHING;
    // The first bill of a company is a sale.
    const offered = isFirstBill ? listed.filter(type => type.invoice_type === 'SIN') : listed;
    const all = { direction, saved, multiKey, types: offered, series: series.data ?? NOTHING };
    return billBooks(all, typeId, seriesId);
  }, [types.data, series.data, isFirstBill, direction, saved, multiKey, typeId, seriesId]);
  const docType = billDocType({ direction, saved, multiKey }, books.type, invoice_type);

  const edit = saved !== undefined;
  const kept = restored?.invoice;
  const isLoaded = types.data !== undefined && series.data !== undefined;
  useLayoutEffect(() => {
    sheet.know({ docType, companyState });
    const known = { docType, edit, multiKey, companyState, selfDetails, kept };
    sheet.fill(before => filledIn(before, { ...known, books: isLoaded ? books : null }));
  }, [sheet, docType, edit, multiKey, companyState, selfDetails, kept, isLoaded, books]);
  const lack =
    edit || multiKey ? '' : bookLack({ ...books, types: isLoaded ? types.data : undefined, typeId });
  return {
    ...books,
    docType,
    lack,
    queries: [types, series],
    /** The company's state is still being read: until then, a party of another one would be taxed as one from here. */
    awaitsCompany,
  };
}
