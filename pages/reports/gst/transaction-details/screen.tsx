/*
 * Shows the GST details report: it reads the choices from the address, asks for the lines of the
 * period, and hands the resulting view to the common report screen. A long period is asked for in
 * parts, and the first days may be asked for separately. Finding and sorting happen here on the
 * lines already received, while a change of kind, category, period or sale filter changes the
 * request. Such a change goes through the search in the address, from which everything is then
 * worked out again.
 */
import { useQuery } from '@tanstack/react-query';
import { listCategories } from '@zarvo/native-contract/books/items/items';
import { getGstTransactionDetails } from '@zarvo/native-contract/books/reports/gst/gst-transaction-details';
import { counted } from '@zarvo/values/format';
import { useMemo } from 'react';
import { SelectField } from '~/kit/fields/select';
import { formatReportAmount } from '~/kit/figures/formats';
import { SaleBillFields } from '~/kit/filters/sale-bill-fields';
import { saleBillFilterParams } from '~/kit/filters/sale-bill-filters';
import { type AskedPeriod, rowsInParts } from '~/kit/report/ask-in-parts';
import { CategorySelect } from '~/kit/report/category-choice';
import { shownQuery, useFirstDays, useLongReportAnswer } from '~/kit/report/report-answer';
import { PeriodFields, useReportPeriod } from '~/kit/report/report-period';
import { useSearchPatch } from '~/kit/report/report-search';
import { StockVariantScreen } from '~/kit/report/stock-variant-screen';
import { booksQuery } from '~/runtime/books/call-books';
import { useOpenBill } from '~/runtime/navigation/open-bill';
import { hasSaleFilters, salesPurchaseDetailsColumns, salesPurchaseDetailsPaper } from './columns';
import { buildSalesPurchaseDetailsLines, type DetailLine, detailLines } from './model';
import {
  findSalesPurchaseDetailsKind,
  parseSalesPurchaseDetailsSearch,
  AppReportsGstReportsSalesPurchaseDetailsRoute as Route,
  type SalesPurchaseDetailsSearch,
  salesPurchaseDetailsHideable,
  salesPurchaseDetailsKinds,
  salesPurchaseDetailsSortKeys,
} from './route';

/**
 * One shared array, so that `lines` stays the same object while there is no answer; a new `[]` on
 * each render would make the memo below rebuild the view each time.
 */
const NO_LINES: DetailLine[] = [];

export function Screen() {
  const search = Route.useSearch();
  const { type, category, sort, q, at } = search;
  const patch = useSearchPatch(parseSalesPurchaseDetailsSearch);
  const openBill = useOpenBill();
  const period = useReportPeriod(search, patch);
  const { start, end } = period;
  // The list is empty until it has loaded. Until then, and when no category has the chosen id, the
  // paper names the category as “* All”.
  const { data: categories = [] } = useQuery(booksQuery(listCategories));
  const kind = findSalesPurchaseDetailsKind(type);
  // Spreading `false` adds nothing, so for purchases and their returns the sale filters are left
  // out of the request even if the search still holds them. The kind's short code is sent, not the
  // value from the address.
  const choice = {
    invoice_type: kind.type,
    category_id: category,
    ...(hasSaleFilters(type) && saleBillFilterParams(search)),
  };
  // Builds the question for a period, whose rows come in parts. Each part's answer is made into
  // lines at once, because a line's places are valid only in the columns of its own answer; after
  // that, lines of different parts can stand in one list. The path and `choice` are handed over
  // along with the period, as they decide which rows come back.
  const details = (asked: AskedPeriod) =>
    rowsInParts([getGstTransactionDetails.path, choice], asked, part =>
      shownQuery(booksQuery(getGstTransactionDetails, { query: { ...part, ...choice } }), ({ data }) => ({
        data: { rows: detailLines(data) },
      })),
    );
  const firstDays = useFirstDays(at, period);
  // Nothing is asked until the period has both its ends. The shorter question, from the start to
  // `firstDays`, is made only for an unsorted list: with a sort, the top rows may be from any day
  // of the period, so the first days would show the wrong beginning.
  const { answer: lines = NO_LINES, state } = useLongReportAnswer(
    details({ start_date: start, end_date: end }),
    Boolean(start && end),
    firstDays && !sort ? details({ start_date: start, end_date: firstDays }) : undefined,
  );
  // Typing in the find box or sorting rebuilds the view without a new request. The column table is
  // a module constant and so needs no place among the dependencies.
  const view = useMemo(
    () => buildSalesPurchaseDetailsLines(lines, { sort, q }, salesPurchaseDetailsColumns),
    [lines, sort, q],
  );
  // These are the totals of the view, so the status line tells the figures of the lines that match
  // the find text, not of the whole answer.
  const { totals } = view;
  /** The marks go, since they were of other lines. */
  const choose = (choice: Partial<SalesPurchaseDetailsSearch>) => void patch({ ...choice, sel: [], at: '' });

  return (
    <StockVariantScreen
      title="GST Sales/Purchase Details"
      help={HELP}
      prefix="gstd"
      search={search}
      patch={patch}
      fields={
        <>
          <CategorySelect
            id="gstd-category"
            value={category}
            categories={categories}
            all
            autoFocus={!at}
            onChange={value => choose({ category: value })}
          />
          <PeriodFields prefix="gstd" period={period} patch={patch} />
          <SelectField
            id="gstd-type"
            label="Report"
            fieldWidth="12rem"
            value={type}
            options={salesPurchaseDetailsKinds}
            onValueChange={value => choose({ type: value })}
          />
          {hasSaleFilters(type) && <SaleBillFields prefix="gstd" search={search} onChange={choose} />}
        </>
      }
      findPlaceholder="Item, bill, GSTIN…"
      things="lines"
      table={salesPurchaseDetailsColumns}
      view={view}
      sortKeys={salesPurchaseDetailsSortKeys}
      hideable={salesPurchaseDetailsHideable}
      pinnedEnd={search.hide.includes('total') ? 0 : 1}
      {...state}
      emptyText={`No ${kind.label.toLowerCase()} for these choices.`}
      status={
        <>
          <span>
            {counted(view.lines.length, 'line')} in {counted(view.bills, 'bill')}
          </span>
          <span>Gr.Amt. {formatReportAmount(totals.taxable)}</span>
          <span>GST {formatReportAmount(totals.gst)}</span>
          <span>Total {formatReportAmount(totals.total)}</span>
        </>
      }
      onOpen={row => {
        // Checks the kind first, since the row may be of another sort than a line. `item` is the
        // bill's id, so all lines of one bill open the same bill.
        if (row.kind === 'line') openBill(row.item);
      }}
      openLabel="Bill"
      prints={printed => [
        salesPurchaseDetailsPaper(
          printed,
          categories.find(({ id }) => id === category)?.name ?? '* All',
          search,
        ),
      ]}
    />
  );
}

/**
 * Made once when the module loads, not on each render. `Screen` can name it above its declaration
 * because it runs only later.
 */
const HELP = (
  <>
    <p>
      Every item line of the chosen kind dated in the period, with its price, discount and taxes. Prices to
      buyers without a GSTIN are shown before GST. Payment and GST narrow sales and sales returns.
    </p>
    <p>
      A supplier's bill is listed by its own date, which the GSTR-2B statement shows; when it was received on
      another day, that day stands under “Recd.”, since its input tax belongs to that day's month. A bill that
      is dated before this year is listed on the day on which it was received. A sales return is the shop's
      own credit note, of the day on which the goods came back.
    </p>
    <p>
      Columns adds GSTIN, category, gross, discount and the whole GST. A click on a column's title sorts.
      Enter opens the bill; F2 marks lines, and F10 then prints only them.
    </p>
  </>
);
