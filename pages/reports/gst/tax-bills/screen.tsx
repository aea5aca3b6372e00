/*
 * Shows the bills that buildLineBills picks from the tax summary of a period, with a diff flag
 * that switches between the bills of one line and the differences. The address holds all choices:
 * its dates and basis go into the query, the others narrow, sort and search the answer here. That
 * flag also changes the columns, the help, the stored widths' key and the empty text. Rows stand
 * out in the differences, and elsewhere where a CGST rate above 0 comes with a difference.
 */
import { getGstTaxSummary } from '@zarvo/native-contract/books/reports/gst/gst-tax-summary';
import { counted } from '@zarvo/values/format';
import { useMemo } from 'react';
import { formatFixedAmount } from '~/kit/figures/formats';
import { dateRangeLine } from '~/kit/report/print/print-model';
import { useReportAnswer } from '~/kit/report/report-answer';
import { useSearchPatch } from '~/kit/report/report-search';
import { StockVariantScreen } from '~/kit/report/stock-variant-screen';
import { booksQuery } from '~/runtime/books/call-books';
import { useOpenBill } from '~/runtime/navigation/open-bill';
import { lineBillColumns, lineBillPaper } from './columns';
import { buildLineBills } from './model';
import {
  lineBillSortKeys,
  parseGstr3bDetailsSearch,
  AppReportsGstReportsGstr3bDetailsRoute as Route,
} from './route';
import styles from './screen.module.css';

/**
 * One constant object, so that the memo of the view sees the same bills on each render while there
 * is no answer. A literal in its place would rebuild the view each time.
 */
const NO_BILLS = { details: [], differences: [] };

/** The bills behind a line of GSTR-3B, or those whose CGST isn't what its rate says. */
export function Screen() {
  const search = Route.useSearch();
  const { start_date = '', end_date = '', basis, diff, at } = search;
  const patch = useSearchPatch(parseGstr3bDetailsSearch);
  const openBill = useOpenBill();
  // Missing dates were made empty texts above, so the flag is true only when both ends of the
  // period are there.
  const { answer, state } = useReportAnswer(
    booksQuery(getGstTaxSummary, { query: { start_date, end_date, purchase_date_basis: basis } }),
    Boolean(start_date && end_date),
  );
  const bills = answer?.data ?? NO_BILLS;
  // The table is a dependency of the view below, so it has to stay the same object between renders
  // for that memo to hold.
  const table = useMemo(() => lineBillColumns(diff), [diff]);
  const view = useMemo(() => buildLineBills(bills, search, table), [bills, search, table]);
  const { cgst = 0, sgst = 0, igst = 0, taxable = 0 } = view.totals;

  return (
    <StockVariantScreen
      title={['GSTR-3B', view.title, view.account].filter(Boolean).join(' · ')}
      help={diff ? DIFFERENCES_HELP : LINE_HELP}
      prefix="gstr3b-bills"
      search={search}
      patch={patch}
      fields={<span>{dateRangeLine(start_date, end_date)}</span>}
      findPlaceholder="Bill, party, GSTIN…"
      beginsAtFind={at === ''}
      things="bills"
      widthKey={diff ? 'GSTR-3B differences' : 'GSTR-3B bills'}
      table={table}
      view={view}
      sortKeys={lineBillSortKeys}
      pinned={3}
      pinnedEnd={1}
      {...state}
      emptyText={diff ? 'No bill has a CGST difference.' : 'No bills for this line.'}
      status={
        <>
          <span>{counted(view.lines.length, 'bill')}</span>
          <span>Gross {formatFixedAmount(taxable)}</span>
          <span>Tax {formatFixedAmount(cgst + sgst + igst)}</span>
        </>
      }
      rowClass={({ figures: { cgstRate = 0, difference } }) =>
        diff || (cgstRate > 0 && difference) ? styles.alert : undefined
      }
      onOpen={row => {
        // Only a line has a bill to open; its item is the invoice id that billLine put there.
        if (row.kind === 'line') openBill(row.item);
      }}
      openLabel="Bill"
      jumpLabel="Jump to party"
      prints={printed => [lineBillPaper(printed, view, search)]}
    />
  );
}

/**
 * Both help texts below read this while the module loads, so it must stay above them.
 */
const KEYS_HELP = (
  <p>Enter opens a bill; F2 marks bills, and F10 then prints only them. A click on a column's title sorts.</p>
);
const LINE_HELP = (
  <>
    <p>The bills behind one line of GSTR-3B: of the same kind, trading account and rates.</p>
    {KEYS_HELP}
  </>
);
const DIFFERENCES_HELP = (
  <>
    <p>
      Purchase, sale and return bills whose CGST differs from the CGST rate on the gross amount by ten paise
      or more.
    </p>
    {KEYS_HELP}
  </>
);
