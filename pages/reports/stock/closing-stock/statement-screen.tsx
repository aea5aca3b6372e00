/*
 * Shows the closing stock statement as on one day, with the report and the GST rate to choose. The
 * address holds the choices: report, tax, rate and day make up the query, and the rows of its
 * answer become lines for ClosingStock. A change goes back through patch into the address, from
 * which the next render reads it.
 */
import {
  type ClosingStockRow,
  getClosingStock,
  getCostStock,
  getGstClosingStock,
} from '@zarvo/native-contract/books/reports/stock/closing-stock';
import { useMemo } from 'react';
import { SelectField } from '~/kit/fields/select';
import { NumberChoice } from '~/kit/filters/number-choice';
import { useReportAnswer } from '~/kit/report/report-answer';
import { useReportDate } from '~/kit/report/report-period';
import { useSearchPatch } from '~/kit/report/report-search';
import { booksQuery } from '~/runtime/books/call-books';
import { ClosingStock } from './closing-stock';
import { closingStockLineFromRow } from './model';
import { AppReportsStockReportsClosingStockStatementRoute as Route } from './route';
import { closingStockReports, parseClosingStockSearch, searchRate } from './search';

/**
 * One array for all renders without an answer: a new one each time would make the useMemo below
 * run again.
 */
const NO_ROWS: ClosingStockRow[] = [];
/**
 * The keys are the values of closingStockReports; a report added there needs its endpoint here.
 */
const ENDPOINTS = { normal: getClosingStock, gst: getGstClosingStock, cost: getCostStock };

export function Screen() {
  const search = Route.useSearch();
  const { report, tax, at } = search;
  // A rate that is still in the address counts for the GST report alone; the others send an empty
  // one.
  const gst = report === 'gst' ? search.gst : '';
  const patch = useSearchPatch(parseClosingStockSearch);
  const day = useReportDate(search.as_on, date => void patch({ as_on: date }));
  // Stock is asked for as on a single day, so the period starts and ends on it.
  const query = { start_date: day.end, end_date: day.end, tax_basis: tax, gst_rate: gst };
  const { answer, state } = useReportAnswer(booksQuery(ENDPOINTS[report], { query }), Boolean(day.end));
  const rows = answer?.data.rows ?? NO_ROWS;
  const lines = useMemo(() => rows.map(closingStockLineFromRow), [rows]);
  const name = closingStockReports.find(({ value }) => value === report)?.label ?? '';

  // Another report brings other rows, so choosing one also clears the rate, sel and at. With a
  // rate of 12 the report is named "GST rate wise (GST 12%)".
  return (
    <ClosingStock
      title="Closing Stock Statement"
      help="Closing stock as on the date (that day's bills included), at the same value as in the final accounts: each item's latest purchase receipts first, then its opening stock. GST rate wise lists the items that have one GST rate now, whatever they were bought at; Cost values every item, active or not."
      search={search}
      patch={patch}
      lines={lines}
      state={state}
      day={day}
      tax={tax}
      onDay={date => void patch({ as_on: date })}
      onTax={value => void patch({ tax: value })}
      report={{
        name: gst ? `${name} (GST ${gst}%)` : name,
        choice: (
          <SelectField
            id="closing-report"
            label="Report"
            fieldWidth="13rem"
            data-autofocus={at ? undefined : ''}
            value={report}
            options={closingStockReports}
            onValueChange={value => void patch({ report: value, gst: '', sel: [], at: '' })}
          />
        ),
        rate: report === 'gst' && (
          <NumberChoice
            id="closing-gst"
            label="GST %"
            width="6.5rem"
            placeholder="All"
            value={gst}
            onChange={typed => void patch({ gst: searchRate(typed) })}
          />
        ),
      }}
    />
  );
}
