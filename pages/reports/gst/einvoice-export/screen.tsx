/*
 * Lists the sale lines of a period for e-invoicing and saves the worksheet made for them. The rows
 * of the books become lines, and Find narrows these to the view behind the grid, the status and
 * the paper. The worksheet takes its own path: it's asked of the books for the whole period,
 * whatever Find shows, and written to a workbook here. A single incomplete bill in the period
 * holds it back.
 */
import {
  getEinvoiceExport,
  getEinvoiceWorksheet,
} from '@zarvo/native-contract/books/e-invoice/einvoice-export';
import { clampDate } from '@zarvo/values/calendar-date';
import { counted } from '@zarvo/values/format';
import { useMemo } from 'react';
import { toolbarButtonClass } from '~/kit/document/toolbar-button';
import { formatCount, formatFixedAmount } from '~/kit/figures/formats';
import { rowsInParts } from '~/kit/report/ask-in-parts';
import { shownQuery, useReportAnswer } from '~/kit/report/report-answer';
import { PeriodFields, useDailyPeriod } from '~/kit/report/report-period';
import { useSearchPatch } from '~/kit/report/report-search';
import { isOwnLine } from '~/kit/report/report-view';
import { saveBlob } from '~/kit/report/save-file';
import { useOnceShown } from '~/kit/report/shown-answer';
import { StockVariantScreen } from '~/kit/report/stock-variant-screen';
import { writeWorkbook } from '~/kit/report/workbook/workbook';
import { tellWhenSlow } from '~/kit/toast/tell-when-slow';
import { toast } from '~/kit/toast/toast';
import { errorMessage } from '~/runtime/books/api-error';
import { booksQuery, callBooks } from '~/runtime/books/call-books';
import { useOpenBill } from '~/runtime/navigation/open-bill';
import { einvoiceColumns, einvoicePaper } from './columns';
import { buildEinvoiceExcludedRows, type EinvoiceLine, einvoiceLines } from './model';
import { parseEinvoiceExportSearch, AppReportsFinancialReportsEinvoiceExcludedRoute as Route } from './route';
import styles from './screen.module.css';

/**
 * Shared by all renders without an answer, so that the memo of the view isn't run again for a new
 * empty array.
 */
const NO_LINES: EinvoiceLine[] = [];

/** The sales that need an e-invoice, and the government's sheet for getting many at once. */
export function Screen() {
  const search = Route.useSearch();
  const { q, at } = search;
  const patch = useSearchPatch(parseEinvoiceExportSearch);
  const openBill = useOpenBill();
  // The screen starts with a single day: today, or the nearest day of the year when today lies
  // outside it. In a year that ends on 31 March, 5 April becomes 31 March.
  const period = useDailyPeriod(search, patch, (today, year) => {
    const day = clampDate(today, year.start, year.end);
    return { start: day, end: day };
  });
  const { start, end } = period;
  const query = { start_date: start, end_date: end };
  // The rows pass through einvoiceLines on their way, so the answer holds lines already. Nothing
  // is asked before both dates are there.
  const { answer, state } = useReportAnswer(
    shownQuery(
      rowsInParts([getEinvoiceExport.path], query, part =>
        booksQuery(getEinvoiceExport, { query: { ...part, status: 'all' } }),
      ),
      einvoiceLines,
    ),
    Boolean(start && end),
  );
  const lines = answer ?? NO_LINES;
  // Find works on the lines at hand, so typing in it sends no new question to the books.
  const view = useMemo(() => buildEinvoiceExcludedRows(lines, q, einvoiceColumns), [lines, q]);
  const { bills, invoiceValue, incompleteBills } = view;

  // Both conditions are needed: a period without lines has no incomplete bills either, and the
  // count alone would let an empty worksheet through.
  const mayBeSaved = lines.length > 0 && incompleteBills === 0;
  const saveWorksheet = useOnceShown(async () => {
    // Repeats the condition of the button, so that the export refuses by itself however it's
    // called.
    if (!mayBeSaved) return;
    try {
      const asked = callBooks(getEinvoiceWorksheet, { query });
      const { data } = await tellWhenSlow('Writing the worksheet…', asked);
      const { worksheet_columns: keys, worksheet_rows: records } = data;
      // Columns and records are written as the books sent them. The columns of the grid have no
      // part in it, so a change to them leaves the worksheet as it is.
      const workbook = await writeWorkbook({ kind: 'records', name: 'E-Invoice', keys, records });
      await saveBlob(workbook, `GST E-Invoice Worksheet ${start} to ${end}.xlsx`);
    } catch (error) {
      // A failed request, workbook or save ends here as a toast, and the screen stays usable for
      // another try.
      toast.error(errorMessage(error));
    }
  });
  // The figures in the status follow Find, but the warning about incomplete bills speaks of the
  // whole period. It can therefore stand there, with the button disabled, while no line in the
  // grid is marked.
  return (
    <StockVariantScreen
      title="GST E-Invoice Export"
      help={HELP}
      prefix="einvoice"
      search={search}
      patch={patch}
      actions={
        <button
          type="button"
          className={toolbarButtonClass()}
          disabled={state.loading || !mayBeSaved}
          onClick={saveWorksheet}
        >
          Export worksheet
        </button>
      }
      fields={<PeriodFields prefix="einvoice" period={period} patch={patch} autoFocus={!at} />}
      findPlaceholder="Bill, customer, GSTIN…"
      things="lines"
      table={einvoiceColumns}
      view={view}
      sortKeys={[]}
      pinned={2}
      pinnedEnd={1}
      {...state}
      emptyText="No B2B sales in this period."
      totalLabel={`Total · ${counted(bills, 'bill')}`}
      status={
        <>
          <span>No. bills {formatCount(bills)}</span>
          <span>Invoice value {formatFixedAmount(invoiceValue)}</span>
          <span>Taxable value {formatFixedAmount(view.totals.taxable ?? 0)}</span>
          {incompleteBills > 0 && (
            <strong className={styles.incomplete}>
              {counted(incompleteBills, 'bill needs', 'bills need')} the buyer's pincode or state before
              export
            </strong>
          )}
        </>
      }
      rowClass={({ incomplete }) => (incomplete ? styles.incomplete : undefined)}
      jumpText={({ buyer }) => buyer}
      jumpLabel="Jump to customer"
      namesOf={({ buyer, invoice_number, gstin }) => [buyer, invoice_number, gstin]}
      onOpen={row => isOwnLine(row) && openBill(row.invoice_id)}
      openLabel="Bill"
      prints={printed => [einvoicePaper(printed, start, end)]}
    />
  );
}

/**
 * Declared after the component that uses it, which works because the component reads it when it
 * renders, and by then the module has run to its end.
 */
const HELP = (
  <>
    <p>
      B2B sale lines of the period for the government e-invoice worksheet. Export worksheet writes the
      worksheet with all its columns as an Excel workbook. F12 exports the lines as they print.
    </p>
    <p>
      A buyer without a pincode or state stops the export: open the bill (Enter) and set them on the party
      first. Where the buyer has no account, the bill asks for his pincode together with its e-invoice. Rows
      show missing values in red.
    </p>
    <p>Bills whose e-invoice is cancelled are left out: the portal never takes their numbers again.</p>
  </>
);
