/*
 * Gives each of the eight statements a component for its route. Each reads the search of its own
 * route and passes it, with the matching kind, to one of two wrappers: OverPeriod for a start and
 * an end, AsOnDay for a single date. The wrapper makes the patch function and the period, then
 * renders the common screen. Kind and route must agree, as the search was parsed for that kind.
 */
import { useReportDate, useReportPeriod } from '~/kit/report/report-period';
import { useSearchPatch } from '~/kit/report/report-search';
import * as routes from './route';
import { OutstandingStatement } from './screen';
import type { OutstandingKind } from './variants';

export function CustomerOutstanding() {
  return (
    <OverPeriod
      kind="customer"
      search={routes.AppReportsSpecialReportsCustomerOutstandingStatementRoute.useSearch()}
    />
  );
}

export function SupplierOutstanding() {
  return (
    <OverPeriod
      kind="supplier"
      search={routes.AppReportsSpecialReportsSupplierOutstandingStatementRoute.useSearch()}
    />
  );
}

export function RepresentativeOutstanding() {
  return (
    <OverPeriod
      kind="representative"
      search={routes.AppReportsSpecialReportsOutstandingRepresentativeRoute.useSearch()}
    />
  );
}

export function CategoryOutstanding() {
  return (
    <OverPeriod
      kind="category"
      search={routes.AppReportsSpecialReportsOutstandingCategoryRoute.useSearch()}
    />
  );
}

export function DetailedOutstanding() {
  return (
    <OverPeriod kind="detail" search={routes.AppReportsSpecialReportsOutstandingDetailedRoute.useSearch()} />
  );
}

export function GroupOutstanding() {
  return (
    <AsOnDay kind="group" search={routes.AppReportsSpecialReportsOutstandingAccountGroupRoute.useSearch()} />
  );
}

export function CreditorsDebtors() {
  return (
    <AsOnDay
      kind="creditors"
      search={routes.AppReportsSpecialReportsCreditorsDebtorsStatementRoute.useSearch()}
    />
  );
}

export function BookDebits() {
  return <AsOnDay kind="book-debits" search={routes.AppReportsSpecialReportsBookDebitsRoute.useSearch()} />;
}

interface StatementProps {
  kind: OutstandingKind;
  search: routes.OutstandingSearch;
}

function OverPeriod({ kind, search }: StatementProps) {
  // Patches go through the same parser and kind as the address, so a changed value meets the same
  // limits as a typed one.
  const patch = useSearchPatch(raw => routes.parseOutstandingSearch(kind, raw));
  // The period needs patch as well as the search, which is why patch is made first.
  return <OutstandingStatement {...{ kind, search, patch }} period={useReportPeriod(search, patch)} />;
}

function AsOnDay({ kind, search }: StatementProps) {
  const patch = useSearchPatch(raw => routes.parseOutstandingSearch(kind, raw));
  // Picking another day writes end_date alone; the parser drops start_date for variants that are
  // as on a day. The promise of the patch is not waited for.
  const period = useReportDate(search.end_date, end_date => void patch({ end_date }));
  return <OutstandingStatement {...{ kind, search, patch, period }} />;
}
