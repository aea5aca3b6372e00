/*
 * Defines the address of the GSTR-3B summary and reads its choices. The raw search goes through
 * parseGstr3bSearch, which joins the statement's common choices, the period and the basis for
 * purchases into one typed object for the screen.
 */
import { createRoute } from '@tanstack/react-router';
import { parseStatementSearch } from '~/reports/financial/statement-search';
import { AppRoute } from '~/runtime/routes/app-route';
import { screenSearch } from '~/runtime/routes/screen-search';
import { type PeriodSearch, parsePeriodSearch } from '~/runtime/search/period-search';
import { type ReportSearchCommon, reportSearchDefaults } from '~/runtime/search/report-choices';
import { type RawSearch, searchChoice } from '~/runtime/search/search-readers';
import { gstr3bBasisOptions, type PurchaseBasis } from '../purchase-basis';

/** The choices in the address, also in that of the monthly totals, which lead here. */
export interface Gstr3bSearch extends ReportSearchCommon, PeriodSearch {
  basis: PurchaseBasis;
}

/**
 * The constant type keeps "posting" a literal, so it fits the type of the basis as well as serving
 * as the fallback when the address is read.
 */
export const gstr3bSearchDefaults = { ...reportSearchDefaults, basis: 'posting' } as const;

/**
 * Later parts win over earlier ones: the period's keys replace any of the same name from the
 * statement's choices, and the basis is set last.
 */
export function parseGstr3bSearch(search: RawSearch): Gstr3bSearch {
  return {
    ...parseStatementSearch(search),
    ...parsePeriodSearch(search),
    basis: searchChoice(search.basis, gstr3bBasisOptions, gstr3bSearchDefaults.basis),
  };
}

export const AppReportsGstReportsGstr3bIndexRoute = createRoute({
  getParentRoute: () => AppRoute,
  path: '/reports/gst-reports/gstr-3b/',
  ...screenSearch(parseGstr3bSearch),
});
