/*
 * Shows the stock transaction reports through one screen that differs by the config it is given.
 * The search from the address makes a query, the answer becomes lines, and `viewOf` filters,
 * orders and groups these in steps. Type, period and filters are part of the question to the
 * backend, while Find and the batch work on lines already loaded. The exported components at the
 * end pair a route's search with its config.
 */
import { useNavigate } from '@tanstack/react-router';
import { batchLabel } from '@zarvo/values/batch-dates';
import { counted } from '@zarvo/values/format';
import type { Steps } from '@zarvo/values/steps';
import { useMemo } from 'react';
import { saleBillFilterNotes, saleBillFilterParams } from '~/kit/filters/sale-bill-filters';
import type { ColumnTable } from '~/kit/report/list-columns';
import type { PrintedList, ReportPaper } from '~/kit/report/list-prints';
import { dateRangeLine } from '~/kit/report/print/print-model';
import { useFirstDays, useLongReportAnswer } from '~/kit/report/report-answer';
import { useReportPeriod } from '~/kit/report/report-period';
import { useSearchPatch } from '~/kit/report/report-search';
import { isGroupRow, type ReportRow } from '~/kit/report/report-view';
import { StockVariantScreen } from '~/kit/report/stock-variant-screen';
import { useViewInSteps } from '~/kit/report/view-in-steps';
import { useCategories, useStockItems } from '~/reports/stock/stock-items';
import { useOpenBill } from '~/runtime/navigation/open-bill';
import { batchSalesConfig } from './batch-sales';
import type { StockTransactionReportConfig } from './config';
import { dealerConfig } from './dealer';
import {
  buildStockTransactionView,
  type StockTransactionLine,
  type StockTransactionView,
  transactionNames,
} from './model';
import { rateVerificationConfig } from './rate-verification';
import {
  AppReportsStockReportsBatchSalesRoute,
  AppReportsStockReportsDealerPurchasesSalesRoute,
  AppReportsStockReportsRateVerificationRoute,
  AppReportsStockReportsSaleAraRoute,
} from './route';
import { saleAraConfig } from './sale-ara';
import { parseStockTransactionSearch, type StockTransactionSearch, stockTransactionTypes } from './search';
import { TransactionChoices } from './transaction-choices';

/**
 * One empty array serves every render, so the lines keep their identity while there is no answer;
 * a fresh one each time would look like new lines.
 */
const NO_LINES: StockTransactionLine[] = [];

interface StockTransactionScreenProps {
  config: StockTransactionReportConfig;
  search: StockTransactionSearch;
}

function StockTransactionScreen({ config, search }: StockTransactionScreenProps) {
  const { type, item, company, batch, view: shape, q } = search;
  const patch = useSearchPatch(raw => parseStockTransactionSearch(config.choices, raw));
  const navigate = useNavigate();
  const openBill = useOpenBill();
  const period = useReportPeriod(search, patch);
  const { start, end } = period;
  const items = useStockItems(config.item === true);
  const { categories, nameOf } = useCategories();
  // Filters on sale bills may linger in the search after a change of type, so they are used for
  // sales and sales returns alone.
  const hasSaleBills = config.saleBills && (type === 'SIN' || type === 'SR');
  const needsItem = config.item === true && !item;
  // Nothing is asked until both dates are known and, where the report is about one item, that item
  // is chosen.
  const isReady = Boolean(start && end) && !needsItem;
  const category = config.category ? search.category : '';
  // Empty choices are left out of the query rather than sent as empty text: spreading '' or false
  // adds no key.
  const query = {
    start_date: start,
    end_date: end,
    ...(category && { category }),
    ...(config.company && company && { company }),
    ...(hasSaleBills && saleBillFilterParams(search)),
  };
  // The key names type, item and view beside the query, since `read` gets the whole search and may
  // ask by them. Batch and Find text stay out, so changing them regroups the loaded lines without
  // asking again. `end_date` is a parameter because the same question is also asked for a shorter
  // period.
  const asked = (end_date: string) => ({
    queryKey: ['stock-transactions', config.title, type, item, shape, { ...query, end_date }],
    queryFn: config.read(search, { ...query, end_date }),
  });
  const firstDays = useFirstDays(search.at, period);
  // The shorter question, which ends at `firstDays`, goes along only where the config says its
  // lines come by date; elsewhere the first days would not be the top of the list.
  const { answer, state } = useLongReportAnswer(
    asked(end),
    isReady,
    firstDays && config.comesByDate?.(search) ? asked(firstDays) : undefined,
  );

  // Without readiness even an answer at hand is ignored, so clearing the item empties the list.
  const lines = (isReady && answer) || NO_LINES;
  // The columns depend on type and view alone, so typing in Find keeps the same table object.
  // `tableSearch` holds the config to that: it passes defaults for every other choice.
  const columns = useMemo(() => config.table(tableSearch(config, type, shape)), [config, type, shape]);
  const summary = config.summary?.(search) ?? false;
  const choices = { config, type, view: shape, q, summary, batch, table: columns };
  // The view is built in steps and can lag behind the choices. `shown` holds the choices that the
  // view on screen was built from, so table, summary and sought text are taken from it and match
  // the rows.
  const { view, shown, isLate } = useViewInSteps(lines, choices, viewOf);
  const { summary: isSummary, table } = shown;

  // A line without an invoice, such as one that stands for a party in a summary, opens nothing. A
  // group opens the item's ledger for the same period, where the config allows it and the group
  // has a value.
  const open = (row: ReportRow<StockTransactionLine>) => {
    if (!isGroupRow(row)) {
      if (row.invoiceId) openBill(row.invoiceId);
    } else if (config.opensItems && row.value) {
      const ledger = { item: row.value, item_name: row.label, start_date: start, end_date: end };
      void navigate({ to: '/reports/stock-reports/ledger', search: ledger });
    }
  };

  const paper = ({
    marked,
    find,
  }: Pick<PrintedList<StockTransactionLine>, 'marked' | 'find'>): ReportPaper => {
    // Parts that don't apply come out as false, '' or undefined and are filtered out before
    // joining. The type is named only where the report offers more than one: rate verification of
    // purchases with no other choice prints just "Purchases".
    const chosen = [
      config.choices.types.length > 1 && stockTransactionTypes.find(({ value }) => value === type)?.label,
      category && `Category : ${nameOf(category)}`,
      config.company && company && `Manufacturer : ${company}`,
      config.batch && batch && `Batch : ${batchLabel(batch)}`,
      marked,
    ];
    // The loaded item's name wins; the one in the address serves until the items are there.
    const item_name = items.info.get(item)?.name ?? search.item_name;
    return {
      title: config.printTitle(search),
      about: config.item ? item_name : undefined,
      lines: [
        ...(config.printLines?.({ ...search, item_name }) ?? []).map(label => ({ label })),
        { label: dateRangeLine(start, end), value: chosen.filter(Boolean).join(' · ') },
      ],
      choices: [...(hasSaleBills ? saleBillFilterNotes(search) : []), find],
      // The note follows the group's label on paper, and `trim` removes the gap when there is
      // none.
      groupLabel: (row: ReportRow<StockTransactionLine>) =>
        isGroupRow(row) ? `${row.label}  ${config.groupNote?.(row, search) ?? ''}`.trim() : undefined,
      emptyText: 'No lines match these choices.',
    };
  };

  // `pinned` counts the columns up to and including the first with `fill`: at index 2 it is 3, and
  // with no such column −1 + 1 gives 0.
  return (
    <StockVariantScreen
      title={config.title}
      help={<TransactionHelp about={config.help} />}
      prefix="trade"
      search={search}
      patch={patch}
      fields={
        <TransactionChoices {...{ config, search, patch, period, lines, items, categories, hasSaleBills }} />
      }
      findPlaceholder="Item, party, bill, batch…"
      things={isSummary ? 'parties' : 'lines'}
      table={table}
      view={view}
      foldable={false}
      hasHeadings
      marksGroups
      sortKeys={NOT_SORTED}
      hideable={config.choices.hideable ?? NOT_SORTED}
      pinned={Object.values(table).findIndex(column => 'fill' in column && column.fill) + 1}
      {...state}
      loading={!needsItem && (state.loading || (isLate && 'soon'))}
      sought={shown.q}
      printable={!needsItem}
      unchosen={needsItem && 'No item chosen'}
      emptyText={emptyText(needsItem, lines.length > 0, config.emptyText)}
      status={
        <span>
          {counted(view.lines.length, isSummary ? 'party' : 'line')}
          {view.groups > 0 && ` in ${counted(view.groups, 'group')}`}
        </span>
      }
      onOpen={open}
      openLabel="Open bill"
      jumpsToGroups
      jumpText={line => line.name || line.text.party || ''}
      namesOf={transactionNames}
      prints={printed => [paper(printed)]}
    />
  );
}

/**
 * Standing below the component is fine, since it is read at render, after the module has loaded.
 */
const NOT_SORTED: readonly string[] = [];

/** The choices that levels and columns go by. */
function tableSearch(
  { choices }: StockTransactionReportConfig,
  type: StockTransactionSearch['type'],
  view: string,
): StockTransactionSearch {
  // Parsing an empty search gives each field its default, and type and view are then set over
  // them. A config whose levels or columns looked at another field would see that default, not the
  // user's choice.
  return { ...parseStockTransactionSearch(choices, {}), type, view };
}

type ViewChoices = Pick<StockTransactionSearch, 'type' | 'view' | 'q' | 'batch'> & {
  config: StockTransactionReportConfig;
  summary: boolean;
  table: ColumnTable<StockTransactionLine>;
};

/**
 * `batch` is passed whenever the config has batches, even when it is empty: its mere presence
 * makes `buildStockTransactionView` search by batch labels, while an empty one filters nothing
 * out.
 */
function viewOf(lines: readonly StockTransactionLine[], choices: ViewChoices): Steps<StockTransactionView> {
  const { config, type, view, q, summary, batch, table } = choices;
  const search = tableSearch(config, type, view);
  return buildStockTransactionView(lines, {
    levels: config.levels(search),
    table,
    order: config.order?.(search),
    q,
    summary,
    ...(config.batch && { batch }),
  });
}

/**
 * A missing item comes first, then lines that the choices hid, and last a period with no lines at
 * all, for which the config may have its own words.
 */
function emptyText(
  needsItem: boolean,
  hasLines: boolean,
  nothing = 'Nothing recorded in this period.',
): string {
  if (needsItem) return 'Choose the item to see its batch-wise sales.';
  return hasLines ? 'No lines match these choices.' : nothing;
}

function TransactionHelp({ about }: { about: string }) {
  return (
    <>
      <p>{about}</p>
      <p>
        F2 marks a line or a whole group; F10 then prints only the marked ones. Enter opens the bill. Every
        choice is kept in the page address, so a copied link opens the same report.
      </p>
    </>
  );
}

export function BatchSales() {
  const search = AppReportsStockReportsBatchSalesRoute.useSearch();
  return <StockTransactionScreen config={batchSalesConfig} search={search} />;
}

export function DealerPurchasesSales() {
  const search = AppReportsStockReportsDealerPurchasesSalesRoute.useSearch();
  return <StockTransactionScreen config={dealerConfig} search={search} />;
}

export function RateVerification() {
  const search = AppReportsStockReportsRateVerificationRoute.useSearch();
  return <StockTransactionScreen config={rateVerificationConfig} search={search} />;
}

export function SaleAra() {
  const search = AppReportsStockReportsSaleAraRoute.useSearch();
  return <StockTransactionScreen config={saleAraConfig} search={search} />;
}
