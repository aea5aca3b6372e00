/*
 * Shows the HSN stock statement and keeps its choices in the address. The search gives the period,
 * the period gives the query, and the answered rows go through the model to the shared stock
 * screen. Changing a field patches the search, which starts the same path again. The totals of the
 * view also feed the status line.
 */
import { getHsnStock, type HsnStockRow } from '@zarvo/native-contract/books/reports/gst/hsn-stock';
import { counted } from '@zarvo/values/format';
import { useMemo } from 'react';
import { SelectField } from '~/kit/fields/select';
import { formatReportAmount } from '~/kit/figures/formats';
import { useReportAnswer } from '~/kit/report/report-answer';
import { PeriodFields, useFilledPeriod } from '~/kit/report/report-period';
import { useSearchPatch } from '~/kit/report/report-search';
import { StockVariantScreen } from '~/kit/report/stock-variant-screen';
import { useOpenStockLedger } from '~/reports/stock/open-stock-ledger';
import { booksQuery } from '~/runtime/books/call-books';
import { changeGstPeriod } from '../gst-period';
import { hsnStockColumns, hsnStockPaper } from './columns';
import { buildHsnStockLines } from './model';
import {
  hsnStockGroupOptions,
  hsnStockHideable,
  hsnStockSortKeys,
  parseHsnStockSearch,
  AppReportsGstReportsHsnStockRoute as Route,
} from './route';
import styles from './screen.module.css';

/**
 * One shared empty array keeps the same identity between renders, so the memo below does not
 * rebuild the view while there is no answer.
 */
const NO_ROWS: HsnStockRow[] = [];

export function Screen() {
  const search = Route.useSearch();
  // Without an "at" in the search, the period fields ask for the focus.
  const { group, sort, q, at } = search;
  const patch = useSearchPatch(parseHsnStockSearch);
  const openLedger = useOpenStockLedger();
  // The fallback period is the first month of the year: a year from 2024-04-01 to 2025-03-31 gives
  // 2024-04-01 to 2024-04-30. The year's own end is passed as fyEnd, so a year shorter than a
  // month cuts the period.
  const period = useFilledPeriod(search, patch, ({ start, end }) =>
    changeGstPeriod({ start, end, fyEnd: end }, { start }),
  );
  const { start, end } = period;
  const { answer, state } = useReportAnswer(
    booksQuery(getHsnStock, { query: { start_date: start, end_date: end } }),
    Boolean(start && end),
  );
  const rows = answer?.data ?? NO_ROWS;
  // The memo depends on the single choices and not on the whole search, so a change to another
  // part of the address does not rebuild the lines.
  const view = useMemo(
    () => buildHsnStockLines(rows, { group, sort, q }, hsnStockColumns),
    [rows, group, sort, q],
  );
  // The zeros stand in for totals that the view does not have, so the sums in the status line
  // never become NaN.
  const { taxable = 0, cgst = 0, sgst = 0, igst = 0 } = view.totals;

  return (
    <StockVariantScreen
      title="HSN Stock Statement"
      help={HELP}
      prefix="hsn"
      search={search}
      patch={patch}
      fields={
        <>
          <PeriodFields
            prefix="hsn"
            period={period}
            patch={patch}
            autoFocus={!at}
            changed={changeGstPeriod}
          />
          <SelectField
            label="Group"
            fieldWidth="9rem"
            value={group}
            options={hsnStockGroupOptions}
            onValueChange={value => void patch({ group: value })}
          />
        </>
      }
      findPlaceholder="Item, HSN, category…"
      things="items"
      table={hsnStockColumns}
      view={view}
      sortKeys={hsnStockSortKeys}
      hideable={hsnStockHideable}
      {...state}
      emptyText="No sales for these choices."
      status={
        <>
          <span>
            {counted(view.lines.length, 'item')} · {counted(view.codes, 'HSN code')}
          </span>
          <span>Taxable {formatReportAmount(taxable)}</span>
          <span>GST {formatReportAmount(cgst + sgst + igst)}</span>
          {view.missingHsn > 0 && (
            <span className={styles.alert}>{counted(view.missingHsn, 'item')} without an HSN code</span>
          )}
        </>
      }
      onOpen={row => {
        // Group headings are rows too but have no stock ledger, so opening works for item lines
        // alone.
        if (row.kind !== 'line' || !row.item) return;
        openLedger(row, start, end);
      }}
      prints={printed => [hsnStockPaper(printed, search)]}
    />
  );
}

/**
 * The text repeats rules that live in code, such as To moving one month on with From, and has to
 * change along with them.
 */
const HELP = (
  <>
    <p>
      Units, taxable amount and GST of every item sold in the period with its HSN code. Group by HSN code for
      the totals of each code.
    </p>
    <p>
      Sales returns are not taken off here. GSTR-1's HSN view takes them off, so a code's total here is its
      GSTR-1 figure plus that period's sales returns.
    </p>
    <p>
      Changing From moves To one month on. Click a column title to sort by it. Enter opens the item's stock
      ledger; F2 marks items and F10 then prints only them.
    </p>
  </>
);
