/*
 * Lays out the company turnover for screen and paper. The table has two forms: with details its
 * lines are bills under customer headings, without them a line is a customer. The columns exist in
 * both forms and are just shown or not, so sums over the table have the same keys either way.
 */
import { formatBatchDate } from '@zarvo/values/batch-dates';
import { formatReportAmount } from '~/kit/figures/formats';
import { saleBillFilterNotes } from '~/kit/filters/sale-bill-filters';
import { type ColumnTable, figureColumn, serialColumn, textColumn } from '~/kit/report/list-columns';
import type { PrintedList, ReportPaper } from '~/kit/report/list-prints';
import { dateRangeLine } from '~/kit/report/print/print-model';
import { isGroupRow, type ReportLine, type ReportRow } from '~/kit/report/report-view';
import type { CompanyTurnoverSearch } from './route';
import styles from './screen.module.css';

/**
 * Zeros are written out here, in lines as in totals.
 */
const amount = (title: string, paper: string) =>
  figureColumn(title, formatReportAmount, { width: '8.5rem', paper: { title: paper } });

/**
 * The model sums bills with this table and drops customers by the sum under 'net', so that key
 * must stay.
 */
export function companyTurnoverColumns(details: boolean): ColumnTable<ReportLine> {
  return {
    serial: serialColumn(),
    date: textColumn('Inv. date', '6.5rem', {
      shown: details,
      // Filled on bill lines alone: a customer's line carries no date, and the column is off
      // there.
      text: line => formatBatchDate(line.text.date),
      paper: { title: 'Inv.Date', kind: 'code' },
    }),
    bill: textColumn('Inv. no', '8rem', { shown: details, paper: { title: 'Inv.No.' } }),
    item: {
      title: details ? 'Customer / bill' : 'Customer',
      width: 'minmax(14rem, 1fr)',
      fill: true,
      // Holds the customer's name on a customer's line, and 'Sale' or 'Sales return' on a bill.
      text: line => line.name,
      groupCell: ({ label, note }) => (
        <>
          {label} {note && <span className={styles.place}>{note}</span>}
        </>
      ),
      paper: { title: 'Customer Name', minEm: 12, maxEm: 26 },
    },
    place: textColumn('Place', '10rem', { muted: true, shown: !details, paper: { minEm: 6, maxEm: 10 } }),
    sale: amount('Sale amt.', 'Sale Amt.'),
    ret: amount('Ret. amt.', 'Ret. Amt.'),
    net: { ...amount('Net amount', 'Net Amt.'), bold: true, redBelowZero: true, phone: 'main' },
  };
}

/**
 * Names and count are handed in, because the search holds the customers' keys and not their names.
 */
export function companyTurnoverPaper(
  { total, marked, find }: Pick<PrintedList<ReportLine>, 'total' | 'marked' | 'find'>,
  search: CompanyTurnoverSearch,
  /** The chosen customers' names, and how many are printed. */
  { chosen, count }: { chosen: readonly string[]; count: string },
): ReportPaper {
  const { mfr, start_date, end_date, details } = search;
  return {
    title: 'COMPANY WISE TURN-OVERS',
    lines: [
      {
        label: (
          <>
            Company : <b>{mfr.toUpperCase()}</b>
          </>
        ),
        value: marked,
      },
      { label: dateRangeLine(start_date, end_date), value: 'Credit bills, with GST and bill charges' },
    ],
    choices: [
      chosen.length ? `Customers : ${chosen.join(', ')}` : '',
      ...saleBillFilterNotes(search),
      details ? 'With bill details' : '',
      find,
    ],
    // Plain lines give undefined and so no heading. The heading is the name alone, without the
    // place that the screen adds.
    groupLabel: (row: ReportRow) => (isGroupRow(row) ? row.label : undefined),
    totals: [{ ...total, label: `Grand Totals · ${count}` }],
    emptyText: NO_SALES,
  };
}

/**
 * Shared with the screen, so that an empty list reads the same in both.
 */
export const NO_SALES = 'No credit sales of this company for these choices.';
