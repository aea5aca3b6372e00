/*
 * Shows the three registers on one screen, where the kind decides titles, columns, totals and what
 * a row opens. The search of the route makes the query, its lines go through buildRegister in
 * steps, and the view that results gives the table its run totals. Area, representative, sort and
 * search text work on lines already read, while the period and the filters of bills are part of
 * the query. The table and the summary go by shown, the choices that belong to the view, so they
 * match its lines while a later view is still being made.
 */
import { useNavigate } from '@tanstack/react-router';
import { counted, countedOf } from '@zarvo/values/format';
import { useMemo } from 'react';
import { formatFixedAmount } from '~/kit/figures/formats';
import { usePaperWaits } from '~/kit/report/paper-waits';
import { useReportAnswer } from '~/kit/report/report-answer';
import { useReportPeriod } from '~/kit/report/report-period';
import { useSearchPatch } from '~/kit/report/report-search';
import { isGroupRow, type ReportRow } from '~/kit/report/report-view';
import { StockVariantScreen } from '~/kit/report/stock-variant-screen';
import { useViewInSteps } from '~/kit/report/view-in-steps';
import { useOpenStockLedger } from '~/reports/stock/open-stock-ledger';
import { useBareItems, useCategories } from '~/reports/stock/stock-items';
import { useOpenBill } from '~/runtime/navigation/open-bill';
import { registerColumns, withRunTotals } from './columns';
import { registerHelp } from './help';
import { buildRegister, foldsGroups, type RegisterLine, registerNames } from './model';
import { registerPaper } from './paper';
import { RegisterChoices } from './register-choices';
import { registerQuery } from './register-query';
import {
  AppReportsSpecialReportsPurchaseRegisterRoute,
  AppReportsSpecialReportsRepresentativeSalesRoute,
  AppReportsSpecialReportsSalesRegisterRoute,
} from './route';
import {
  parseRegisterSearch,
  type RegisterKind,
  type RegisterSearch,
  registerHideable,
  registerSortKeys,
} from './search';

/**
 * One array shared by all renders. A fresh [] as the default would look like new lines at each
 * render while there is no answer.
 */
const NO_LINES: RegisterLine[] = [];

export const registerKinds: Readonly<Record<RegisterKind, string>> = {
  sales: 'Sales Register',
  purchases: 'Purchase Register',
  representative: 'Representative Sales',
};

const PLACEHOLDERS: Readonly<Record<RegisterKind, string>> = {
  sales: 'Product, customer, bill…',
  purchases: 'Product, supplier…',
  representative: 'Product, customer…',
};

interface PartyRegisterScreenProps {
  kind: RegisterKind;
  search: RegisterSearch;
}

function PartyRegisterScreen({ kind, search }: PartyRegisterScreenProps) {
  const { area, rep, units, sort, q } = search;
  const patch = useSearchPatch(raw => parseRegisterSearch(kind, raw));
  const navigate = useNavigate();
  const openLedger = useOpenStockLedger();
  const openBill = useOpenBill();
  const period = useReportPeriod(search, patch);
  const { start, end } = period;
  const { categories, nameOf } = useCategories();
  // The second argument is true only when both ends of the period are known.
  const { answer: lines = NO_LINES, state } = useReportAnswer(
    registerQuery(kind, search, start, end),
    Boolean(start && end),
  );
  // The flag is true only for representative sales, the one register with a choice of items, and
  // only after its lines have loaded.
  const items = useBareItems(kind === 'representative' && !state.loading);
  // The paper gives chosen items by name. Printed before the items are in, it would show their ids
  // instead.
  usePaperWaits(items.loading && search.item.length > 0);

  // Taken out singly so that the columns depend on these values alone; with the whole search as a
  // dependency, each letter typed in the search box would build them again.
  const { pay, view: shape } = search;
  const columns = useMemo(
    () => registerColumns(kind, { pay, units, view: shape }),
    [kind, pay, units, shape],
  );
  const { view, shown, isLate } = useViewInSteps(
    lines,
    { kind, area, rep, view: shape, pay, sort, q, table: columns },
    buildRegister,
  );
  // Starts from the table that was shown with this view and not from columns, which may already be
  // those of newer choices.
  const table = useMemo(() => withRunTotals(shown.table, kind, view), [shown.table, kind, view]);
  // Goes by the shown choice too, so the wording and the headings change together with the rows.
  const isSummary = shown.view === 'products';
  const things = isSummary ? 'products' : 'lines';
  const count = countedOf(view.count, things);

  const open = (row: ReportRow<RegisterLine>) => {
    if (!isGroupRow(row)) {
      // A line of a bill opens that bill, otherwise the stock ledger of its item. Representative
      // lines have an empty billId, and those added up by group have no item either, so nothing
      // opens for them.
      if (row.billId) openBill(row.billId);
      else if (row.item) openLedger(row, start, end);
      return;
    }
    // Of the headings, only the customers of representative sales lead to an account.
    if (kind !== 'representative' || isSummary) return;
    // A heading has the key of its group but no account, so the account is taken from the first
    // line of that group.
    const account = view.lines.find(line => line.partyGroup === row.value)?.accountId;
    // A buyer without an account has an empty id and therefore no ledger to open.
    if (!account) return;
    const ledger = { account, start_date: start, end_date: end };
    void navigate({ to: '/reports/financial-reports/ledger', search: ledger });
  };

  return (
    <StockVariantScreen
      title={registerKinds[kind]}
      help={registerHelp(kind)}
      prefix="register"
      search={search}
      patch={patch}
      fields={<RegisterChoices {...{ kind, search, patch, period, lines, items, categories }} />}
      findPlaceholder={PLACEHOLDERS[kind]}
      things={things}
      table={table}
      view={view}
      summary={isSummary}
      foldable={foldsGroups(kind)}
      hasHeadings={!isSummary}
      sortKeys={registerSortKeys[kind]}
      hideable={registerHideable[kind]}
      {...state}
      loading={state.loading || (isLate && 'soon')}
      sought={shown.q}
      emptyText={lines.length ? 'No lines match these choices.' : 'Nothing recorded for this period.'}
      totalLabel={`Total · ${count}`}
      status={
        <>
          <span>
            {count}
            {view.groups > 0 &&
              !isSummary &&
              ` of ${counted(view.groups, kind === 'purchases' ? 'supplier' : 'customer')}`}
          </span>
          <span>
            {kind === 'representative'
              ? `Net sales value ${formatFixedAmount(view.totals.netValue ?? 0)}`
              : `Gross value ${formatFixedAmount(view.totals.amount ?? 0)}`}
          </span>
          {kind === 'representative' && (
            <span>Quantities in {units === 'ltkg' ? 'litres / kg' : 'units'}</span>
          )}
        </>
      }
      unvalued={{
        count: view.unpriced,
        // A line may add up several moves without a price, so this is a number and not just yes or
        // no.
        countOf: line => line.unpriced,
        line: 'undelivered line',
        lacks: 'price',
        sums: 'values',
      }}
      onOpen={open}
      openLabel={kind === 'sales' ? 'Open bill' : 'Stock ledger'}
      namesOf={registerNames}
      prints={printed => [
        registerPaper(printed, {
          kind,
          search,
          category: nameOf(search.category),
          // An item that isn't among those loaded is printed by its id.
          nameOf: id => items.info.get(id)?.name ?? id,
        }),
      ]}
    />
  );
}

/**
 * Each register reads the search of its own route, which has been parsed for the same kind as is
 * passed here.
 */
export function SalesRegister() {
  return <PartyRegisterScreen kind="sales" search={AppReportsSpecialReportsSalesRegisterRoute.useSearch()} />;
}

export function PurchaseRegister() {
  return (
    <PartyRegisterScreen
      kind="purchases"
      search={AppReportsSpecialReportsPurchaseRegisterRoute.useSearch()}
    />
  );
}

export function RepresentativeSales() {
  return (
    <PartyRegisterScreen
      kind="representative"
      search={AppReportsSpecialReportsRepresentativeSalesRoute.useSearch()}
    />
  );
}
