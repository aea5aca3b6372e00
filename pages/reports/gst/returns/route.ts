/*
 * Declares the routes of the two GST return screens and reads their choices from the URL's search.
 * Both routes run parseGstReturnSearch and differ in the type they hand it, which decides the
 * views a search may name. The lists of choices are constants, and the types of the search are
 * taken from them, so a value added to a list widens the type along with what the parser is
 * offered.
 */
import { createRoute } from '@tanstack/react-router';
import { AppRoute } from '~/runtime/routes/app-route';
import { screenSearch } from '~/runtime/routes/screen-search';
import { type PeriodSearch, parsePeriodSearch } from '~/runtime/search/period-search';
import { parseReportSearch, type ReportSearchCommon } from '~/runtime/search/report-choices';
import { type RawSearch, searchChoice, searchFlag, searchText } from '~/runtime/search/search-readers';
import { gstr3bBasisOptions, type PurchaseBasis } from '../purchase-basis';

export type GstReturnType = 'gstr1' | 'gstr2';

const sharedViews = [
  { value: 'b2b', label: 'B2B' },
  { value: 'b2cl', label: 'B2CL' },
  { value: 'b2cs', label: 'B2CS' },
  { value: 'exempt', label: 'Exempt' },
  { value: 'hsn', label: 'HSN' },
  { value: 'cdnr', label: 'CDNR' },
] as const;

const salesViews = [
  ...sharedViews,
  { value: 'hsn-empty', label: 'HSN empty' },
  { value: 'b2cs-details', label: 'B2CS details' },
  { value: 'b2cs-list', label: 'B2CS list' },
] as const;

const purchaseViews = [...sharedViews, { value: 'summary', label: 'GSTIN summary' }] as const;

/**
 * The union of both returns' views. SECTIONS in section-table.ts is keyed by it, so a view added
 * to either list needs a maker there before the code compiles.
 */
export type GstReturnView = (typeof salesViews | typeof purchaseViews)[number]['value'];

export const gstReturnViews: Record<GstReturnType, readonly { value: GstReturnView; label: string }[]> = {
  gstr1: salesViews,
  gstr2: purchaseViews,
};

export const gstReturnHsnOptions = [
  { value: 'description', label: 'Details' },
  { value: 'hsn', label: 'Summary' },
] as const;

export const gstReturnOrderOptions = [
  { value: 'date', label: 'Date' },
  { value: 'gstin', label: 'GSTIN' },
] as const;

export interface GstReturnSearch extends ReportSearchCommon, PeriodSearch {
  view: GstReturnView;
  hsn: (typeof gstReturnHsnOptions)[number]['value'];
  /** Whether the bills' charges without GST count in their values. */
  hamali: boolean;
  /** Whether the B2B table has exempted sales, too. */
  exempted: boolean;
  order: (typeof gstReturnOrderOptions)[number]['value'];
  basis: PurchaseBasis;
}

/**
 * The type matters for the view alone: `summary` is among the choices of gstr2 but not of gstr1,
 * where the fallback is `b2b`.
 */
export function parseGstReturnSearch(search: RawSearch, type: GstReturnType): GstReturnSearch {
  // Later keys win over the spread ones, so `sort` has to stand below parseReportSearch, which
  // gets an empty list of sort keys here.
  return {
    ...parseReportSearch(search, []),
    ...parsePeriodSearch(search),
    // Each view has columns of its own, and leaves out a sort that isn't by one of them.
    sort: searchText(search.sort),
    view: searchChoice(search.view, gstReturnViews[type], 'b2b'),
    hsn: searchChoice(search.hsn, gstReturnHsnOptions, 'description'),
    hamali: searchFlag(search.hamali, true),
    exempted: searchFlag(search.exempted, true),
    order: searchChoice(search.order, gstReturnOrderOptions, 'date'),
    basis: searchChoice(search.basis, gstr3bBasisOptions, 'posting'),
  };
}

export const AppReportsGstReportsGstr1IndexRoute = createRoute({
  getParentRoute: () => AppRoute,
  path: '/reports/gst-reports/gstr-1/',
  ...screenSearch(search => parseGstReturnSearch(search, 'gstr1')),
});

export const AppReportsGstReportsGstr2Route = createRoute({
  getParentRoute: () => AppRoute,
  path: '/reports/gst-reports/gstr-2',
  ...screenSearch(search => parseGstReturnSearch(search, 'gstr2')),
});
