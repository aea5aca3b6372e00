/*
 * Turns the printed rows of the statement into a letter to the bank: address lines, the table, its
 * totals and, for 'new', a declaration to sign. The figures come from the list as they stand and
 * nothing is added up anew here. The search supplies the names, the date and the percentage in the
 * wording.
 */
import { formatReportAmount } from '~/kit/figures/formats';
import { paperColumns } from '~/kit/report/list-columns';
import type { PrintedList, ReportPaper } from '~/kit/report/list-prints';
import { dateRangeLine } from '~/kit/report/print/print-model';
import type { ReportLine, ReportRow } from '~/kit/report/report-view';
import { bankStockColumns } from './columns';
import { groupAmountSummary } from './model';
import styles from './paper.module.css';
import type { BankStockSearch } from './route';

/**
 * The empty word doesn't reach the paper, as parseBankStockSearch leaves no percentage with
 * 'actual'.
 */
const RATE_WORDS = { actual: '', increase: 'increased', decrease: 'decreased' };

/** The paper: a letter in which a borrower tells the bank what stock it holds. */
export function bankStockPaper(
  { rows, shown, total, marked }: Pick<PrintedList<ReportLine>, 'rows' | 'shown' | 'total' | 'marked'>,
  search: BankStockSearch,
): ReportPaper {
  const { date, report, bank, city, rate, pct } = search;
  // Trimmed first, so that a name of mere spaces counts as none: the address then shows a blank,
  // and the declaration a line to write on.
  const name = bank.trim();
  const categories = groupAmountSummary(rows);
  // A single category would only repeat the total, so the summary needs at least two. For 'new'
  // the rows aren't grouped and it stays empty. The first entry is a heading without figures.
  const summary =
    categories.length > 1 ? [{ label: 'Summary', values: {} }, ...categories.map(categoryTotal)] : [];
  // The label stands after the spread of total, so that it replaces the one the list gave.
  // Spreading false adds nothing, which leaves 'old' without a declaration.
  return {
    title: 'BANK STOCK STATEMENT',
    columns: paperColumns(bankStockColumns(report), search, shown).map(column =>
      column.key === 'serial'
        ? { ...column, value: numberedBy(column.value), exportValue: column.value }
        : column,
    ),
    // The marked items are all that the letter is about, since the bank asked for stock of this worth.
    isWhole: report === 'new' && marked !== '',
    lines: [
      { label: 'To.,' },
      { label: <b>{name.toUpperCase() || ' '}</b>, value: dateRangeLine(undefined, date) },
      ...(city.trim() ? [{ label: city.trim().toUpperCase() }] : []),
      { label: '     Here with giving the Details of the stock held with us as on date' },
      ...(pct ? [{ label: `Prices ${RATE_WORDS[rate]} by ${pct}%` }] : []),
    ],
    totals: [{ ...total, label: 'Total Stock Value' }, ...summary],
    emptyText: 'No items with stock as on this date.',
    ...(report === 'new' && { after: <Declaration bank={name || '__________'} /> }),
  };
}

/** The number of a row as "1." in a letter, and a plain number in the workbook. */
function numberedBy(number: (row: ReportRow) => string): (row: ReportRow) => string {
  // A row without a number gives an empty text, which is returned as it is, so that no lone full
  // stop is printed.
  return row => number(row) && `${number(row)}.`;
}

/**
 * The key has to be that of the amount column for the sum to stand beneath it.
 */
function categoryTotal({ label, amount }: { label: string; amount: number }) {
  return { label, values: { amount: formatReportAmount(amount) } };
}

/**
 * The bank is named twice in the text, so the caller settles the stand-by for a missing name once,
 * before passing it in.
 */
function Declaration({ bank }: { bank: string }) {
  return (
    <div className={styles.declaration}>
      <p>
        I/We hereby certify that the stocks mentioned in the above statement are fully insured against fire
        and all risks and is a true and correct statement under minimum market value/invoice value held by
        me/us under pledge/hypothecation to {bank} and that all stocks are, at any and at all times, under
        lien to {bank} for any or all advances outstanding on my/our account and I/We also certify that all
        stocks are my/our bonafide property. I/We are aware that on the strength of this declaration, the
        advance is made by the bank. Should the bank wish at any time to carry out detailed weighment and/or
        valuation of the goods, it is at liberty to do so at our expenses and I/We agree to accept the result
        of such weighment and / or valuation.
      </p>
      <p className={styles.signature}>SIGNATURE OF THE BORROWER</p>
    </div>
  );
}
