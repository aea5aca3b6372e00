/*
 * Lists the discounted bills and returns of one side, customers or suppliers, for a period. The
 * search from the address gives the period and the request; the answer then passes through the
 * column table and the model to the shared report screen. Finding and sorting work on the rows
 * already held, while a new side, period or GSTIN choice changes the request. The same table and
 * search go into the print, which regroups the rows by party.
 */
import {
  type ExtraDiscountRow,
  getExtraDiscounts,
} from '@zarvo/native-contract/books/reports/analytics/extra-discounts';
import { counted } from '@zarvo/values/format';
import { useMemo } from 'react';
import { SelectField } from '~/kit/fields/select';
import { formatReportAmount } from '~/kit/figures/formats';
import { SaleBillFields } from '~/kit/filters/sale-bill-fields';
import { saleBillFilterParams } from '~/kit/filters/sale-bill-filters';
import { rowsInParts } from '~/kit/report/ask-in-parts';
import { useReportAnswer } from '~/kit/report/report-answer';
import { PeriodFields, useReportPeriod } from '~/kit/report/report-period';
import { useSearchPatch } from '~/kit/report/report-search';
import { StockVariantScreen } from '~/kit/report/stock-variant-screen';
import { booksQuery } from '~/runtime/books/call-books';
import { useOpenBill } from '~/runtime/navigation/open-bill';
import { extraDiscountColumns, extraDiscountPaper } from './columns';
import { buildExtraDiscountLines, isReturnLine } from './model';
import {
  type ExtraDiscountSearch,
  extraDiscountHideable,
  extraDiscountSides,
  extraDiscountSortKeys,
  parseExtraDiscountSearch,
  AppReportsAnalyticalReportsExtraDiscountsRoute as Route,
} from './route';
import styles from './screen.module.css';

/**
 * Shared by every render without an answer, so that the memos below see the same array and do not
 * run again.
 */
const NO_ROWS: ExtraDiscountRow[] = [];

/**
 * Reads its search from the route, so it has to be rendered under it. The memos run in a chain:
 * the rows decide `hasExtra`, that shapes the table, and the table goes into the view.
 */
export function Screen() {
  const search = Route.useSearch();
  const { side, sort, q, at } = search;
  const patch = useSearchPatch(parseExtraDiscountSearch);
  const openBill = useOpenBill();
  const period = useReportPeriod(search, patch);
  const { start, end } = period;
  // Used twice below, beside the path and in the query of each part, so a setting added here
  // reaches both. The side goes out as `party_type`. `q` and `sort` are left out, as they change
  // nothing in what is asked.
  const choice = {
    party_type: side,
    stage: 'both',
    view: 'combined',
    ...saleBillFilterParams(search),
  } as const;
  // The period is handed over apart from the other choices, and the callback builds one request
  // for each part it is given. The last argument stays false until both dates are set.
  const { answer: rows = NO_ROWS, state } = useReportAnswer(
    rowsInParts([getExtraDiscounts.path, choice], { start_date: start, end_date: end }, part =>
      booksQuery(getExtraDiscounts, { query: { ...part, ...choice } }),
    ),
    Boolean(start && end),
  );
  // Looks at all the rows and not just the found ones, so typing in the find box does not change
  // the column layout.
  const hasExtra = useMemo(() => rows.some(row => row.extra_discount !== 0), [rows]);
  // Just the side and the flag shape the columns, so the table stays the same object while the
  // user finds or sorts.
  const table = useMemo(() => extraDiscountColumns(side, hasExtra), [side, hasExtra]);
  // This is where the find text and the sort take effect, so counts and totals follow the found
  // bills.
  const view = useMemo(() => buildExtraDiscountLines(rows, { sort, q }, table), [rows, sort, q, table]);
  // `filled` decides whether the status line names the extra discount; the counts keep returns
  // apart from bills.
  const { filled, bills, returns, totals } = view;
  /** The marks were of other bills. */
  const choose = (choice: Partial<ExtraDiscountSearch>) => void patch({ ...choice, sel: [], at: '' });

  // Changing the side also empties `gst`, as suppliers have no such choice, and goes through
  // `choose` to drop the marks. The payment field is turned off because the parser keeps `pay`
  // empty. The empty text has two cases: rows that the find text has ruled out, and a period with
  // no rows at all. Opening a bill uses the row's id, which the model takes from the invoice id.
  return (
    <StockVariantScreen
      title="Extra Discounts"
      help={<Help side={side} />}
      prefix="discount"
      search={search}
      patch={patch}
      fields={
        <>
          <SelectField
            id="discount-side"
            label="Party"
            fieldWidth="11rem"
            data-autofocus={at ? undefined : ''}
            options={extraDiscountSides}
            value={side}
            onValueChange={next => choose({ side: next, gst: '' })}
          />
          <PeriodFields prefix="discount" period={period} patch={patch} />
          {side === 'customer' && (
            <SaleBillFields prefix="discount" search={search} onChange={choose} payment={false} />
          )}
        </>
      }
      findPlaceholder="Party, bill no, area…"
      things="bills"
      table={table}
      view={view}
      sortKeys={extraDiscountSortKeys}
      hideable={extraDiscountHideable}
      {...state}
      emptyText={rows.length ? 'No bills match these choices.' : 'No discounted bills in this period.'}
      status={
        <>
          <span>
            {counted(bills, 'bill')}
            {returns > 0 && `, ${counted(returns, 'return')}`}
          </span>
          <span>Discount {formatReportAmount(totals.discount)}</span>
          {filled?.extra?.found && <span>Extra disc {formatReportAmount(totals.extra)}</span>}
          <span>Net {formatReportAmount(totals.net)}</span>
        </>
      }
      rowClass={line => (isReturnLine(line) ? styles.returned : undefined)}
      onOpen={row => openBill(row.id)}
      openLabel="Open bill"
      prints={printed => [extraDiscountPaper(printed, table, search)]}
    />
  );
}

/**
 * The wording follows the side, and the GST sentence is shown for customers alone, as the GST
 * field is.
 */
function Help({ side }: Pick<ExtraDiscountSearch, 'side'>) {
  // Chosen once and used for the kinds of bill, the kinds of account and the closing GST sentence.
  const isSale = side === 'customer';
  return (
    <>
      <p>
        Every {isSale ? 'sales bill and sales return' : 'purchase bill and purchase return'} of the period on
        which a discount was given, with its gross and net item amounts and the discount. Returns are listed
        with the bills and count against them. Extra Disc is the second (special) discount; it shows when any
        bill has one. Only bills of {isSale ? 'customer and farmer' : 'supplier'} accounts are listed; cash
        bills are not.{isSale && ' GST narrows to customers with or without a GSTIN.'}
      </p>
      <p>
        Click a column title to sort by it, and again to reverse. Enter opens the bill. Every choice is kept
        in the page address, so a copied link opens the same report. F2 marks bills; F10 then prints only the
        marked bills, party by party.
      </p>
    </>
  );
}
