import { createRoute } from '@tanstack/react-router';
import { AppRoute } from '~/runtime/routes/app-route';
import { screenSearch } from '~/runtime/routes/screen-search';
import { type PeriodSearch, parsePeriodSearch } from '~/runtime/search/period-search';
import {
  parseReportSearch,
  type ReportSearchCommon,
  reportSearchDefaults,
} from '~/runtime/search/report-choices';
import { type RawSearch, searchChoice, searchFlag, searchText } from '~/runtime/search/search-readers';
import { gstr3bBasisOptions, type PurchaseBasis } from '../purchase-basis';

export const lineBillSortKeys = [
  'gstin',
  'invoice',
  'party',
  'date',
  'taxable',
  'cgst',
  'sgst',
  'igst',
  'total',
] as const;

export interface Gstr3bDetailsSearch extends ReportSearchCommon, PeriodSearch {
  basis: PurchaseBasis;
  /** The line whose bills are shown, told by its kind of document, its account and its rates. */
  type: string;
  account: string;
  cgst: string;
  sgst: string;
  igst: string;
  /** Shows, in place of a line's bills, all those whose CGST isn't what their rate says. */
  diff: boolean;
}

type DetailsDefaults = Omit<Gstr3bDetailsSearch, keyof PeriodSearch>;

export const gstr3bDetailsDefaults: DetailsDefaults = {
  ...reportSearchDefaults,
  basis: 'posting',
  type: '',
  account: '',
  cgst: '',
  sgst: '',
  igst: '',
  diff: false,
};

export function parseGstr3bDetailsSearch(search: RawSearch): Gstr3bDetailsSearch {
  const type = searchText(search.type);
  return {
    ...parseReportSearch(search, lineBillSortKeys),
    ...parsePeriodSearch(search),
    basis: searchChoice(search.basis, gstr3bBasisOptions, 'posting'),
    type: /^[A-Z]{2,3}$/.test(type) ? type : '',
    account: searchText(search.account),
    cgst: searchRate(search.cgst),
    sgst: searchRate(search.sgst),
    igst: searchRate(search.igst),
    diff: searchFlag(search.diff, false),
  };
}

/** A rate in its shortest text: 9.00 is the rate 9. */
function searchRate(value: unknown): string {
  const text = searchText(value);
  return /^\d+(\.\d+)?$/.test(text) ? String(Number(text)) : '';
}

export const AppReportsGstReportsGstr3bDetailsRoute = createRoute({
  getParentRoute: () => AppRoute,
  path: '/reports/gst-reports/gstr-3b/details',
  ...screenSearch(parseGstr3bDetailsSearch),
});
