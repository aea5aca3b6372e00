import { createRoute } from '@tanstack/react-router';
import type { ChequeStatus } from '@zarvo/native-contract/books/issued-cheques/issued-cheques';
import { AppRoute } from '~/runtime/routes/app-route';
import { screenSearch } from '~/runtime/routes/screen-search';
import { searchMarks } from '~/runtime/search/marks';
import { type ReportSearchCommon, reportSearchDefaults } from '~/runtime/search/report-choices';
import { type RawSearch, searchChoice, searchDateText, searchText } from '~/runtime/search/search-readers';

export const chequeViewOptions = [
  { value: 'register', label: 'Issued register' },
  { value: 'clearance', label: 'Clearance' },
  { value: 'pending', label: 'Pending list' },
  { value: 'list', label: 'Check list' },
] as const;
export type ChequeView = (typeof chequeViewOptions)[number]['value'];

export const chequeStatusLabels: Record<ChequeStatus, string> = {
  pending: 'Pending',
  cleared: 'Cleared',
  cancelled: 'Cancelled',
};

export const chequeStatusOptions = [
  { value: '', label: '* All' },
  { value: 'pending', label: chequeStatusLabels.pending },
  { value: 'cleared', label: chequeStatusLabels.cleared },
  { value: 'cancelled', label: chequeStatusLabels.cancelled },
] as const;

export interface IssuedChequesSearch extends ReportSearchCommon {
  view: ChequeView;
  /** The status of the cheques; empty for all. */
  status: ChequeStatus | '';
  /** The id of the bank's account. */
  bank: string;
  payee: string;
  /** The first day of issue. */
  from: string;
  to: string;
  /** The first cheque number, in digits. */
  from_no: string;
  to_no: string;
  /** Shows each cheque as it stood at the end of this day. */
  as_of: string;
}

/**
 * Whether the view has a choice of status: only the register and the check list have cheques that the bank has paid.
 */
export function showsStatus(view: ChequeView): boolean {
  return view === 'register' || view === 'list';
}

export function parseIssuedChequesSearch(search: RawSearch): IssuedChequesSearch {
  const view = searchChoice(search.view, chequeViewOptions, 'register');
  const digits = (value: unknown) => searchText(value).replace(/\D/g, '');
  return {
    ...reportSearchDefaults,
    view,
    status: showsStatus(view)
      ? searchChoice(search.status, chequeStatusOptions, view === 'list' ? '' : 'pending')
      : 'pending',
    bank: searchText(search.bank),
    payee: searchText(search.payee),
    from: searchDateText(search.from),
    to: searchDateText(search.to),
    from_no: digits(search.from_no),
    to_no: digits(search.to_no),
    as_of: searchDateText(search.as_of),
    sel: searchMarks(search.sel),
    at: searchText(search.at),
  };
}

export const AppTransactionsAccountingIssuedChequesRoute = createRoute({
  getParentRoute: () => AppRoute,
  path: '/transactions/accounting/issued-cheques',
  ...screenSearch(parseIssuedChequesSearch, 'view'),
});
