/*
 * Shows the stock of one day valued for a bank, and lets the user mark items up to an amount and
 * print them. The choices and the marks live in the address: the search picks the endpoint,
 * buildBankStock turns the rows of the answer into a view, and that view feeds the table, the sums
 * and the marking. Changes go back through patch, and the changed search leads to the next render.
 */
import {
  type BankStockRow,
  getBankStock,
  getBankStockAtCost,
} from '@zarvo/native-contract/books/reports/stock/bank-stock';
import { counted } from '@zarvo/values/format';
import { useMemo } from 'react';
import { formatReportAmount } from '~/kit/figures/formats';
import type { PrintedList } from '~/kit/report/list-prints';
import { useReportAnswer } from '~/kit/report/report-answer';
import { useReportDate } from '~/kit/report/report-period';
import { useSearchPatch } from '~/kit/report/report-search';
import type { ReportLine } from '~/kit/report/report-view';
import { toast } from '~/kit/toast/toast';
import { booksQuery } from '~/runtime/books/call-books';
import { ItemStockScreen } from '../item-stock-screen';
import { BankChoices } from './bank-choices';
import { bankStockColumns } from './columns';
import { buildBankStock, markedAmount, markToTarget, toggleMarkToTarget } from './model';
import { bankStockPaper } from './paper';
import {
  bankStockHideable,
  bankStockSortKeys,
  parseBankStockSearch,
  AppReportsStockReportsBankStockRoute as Route,
} from './route';

/**
 * One shared array, since a new one on each render would make the view be built again while there
 * is no answer.
 */
const NO_ROWS: BankStockRow[] = [];
/**
 * Keyed by the values of report, so a new kind of report needs its endpoint here.
 */
const ENDPOINTS = { new: getBankStock, old: getBankStockAtCost };

export function Screen() {
  const search = Route.useSearch();
  const { report, rate, pct, sort, q, sel } = search;
  // An empty text becomes 0, which the marking functions take as no limit.
  const target = Number(search.target);
  const patch = useSearchPatch(parseBankStockSearch);
  const day = useReportDate(search.date, date => void patch({ date }));
  // Both ends are the same day, because the statement tells of one date. Rows with zero stock are
  // dropped later, by buildBankStock.
  const query = { start_date: day.end, end_date: day.end, include_zero: 'true' } as const;
  const { answer, state } = useReportAnswer(booksQuery(ENDPOINTS[report], { query }), Boolean(day.end));

  const rows = answer?.data.rows ?? NO_ROWS;
  const table = useMemo(() => bankStockColumns(report), [report]);
  // Marks, names and the print amount aren't among the dependencies, since they don't alter the
  // lines; changing them doesn't sort and sum the list again.
  const view = useMemo(
    () => buildBankStock(rows, { report, rate, pct, sort, q }, table),
    [rows, report, rate, pct, sort, q, table],
  );

  const toggle = (line: ReportLine) =>
    // The marks are changed in the newest address: they may come faster than the screen follows, and all of them count
    // for the amount.
    void patch(current => {
      // With 600 marked and a print amount of 1,000, a line worth 500 is refused as 'over', and
      // the marks come back unchanged.
      const { selected, refused } = toggleMarkToTarget(view.lines, current.sel, line, target);
      if (refused === 'empty') toast.info('Only items with stock can be marked.');
      if (refused === 'over') {
        toast.info(`Marking this item would pass the print amount (${formatReportAmount(target)}).`);
      }
      return { sel: selected };
    });
  // Works on the lines in the order shown, so the sort decides which items are marked first. If
  // any listed line is marked already, the result is empty and the marks are cleared.
  const toggleAll = () => {
    const selected = markToTarget(view.lines, sel, target);
    // An empty result after no marks at all needs explaining: with a print amount of 400 and a top
    // line worth 600, the marking ends at once. Where marks existed, an empty result is simply
    // their removal.
    if (!sel.length && !selected.length && view.lines.length) {
      toast.info(`The first item alone would pass the print amount (${formatReportAmount(target)}).`, {
        detail: 'F2 marks smaller ones.',
      });
    }
    void patch({ sel: selected });
  };
  // Handed on for 'new' alone, so the statement by category has no marking.
  const marking = {
    onToggle: toggle,
    onToggleAll: toggleAll,
    ...(target > 0 && { markAllLabel: 'Mark to amount' }),
  };
  // The message doesn't stop the print; the paper is made either way.
  const papers = (printed: PrintedList<ReportLine>) => {
    // Without marks all items are printed, though the bank asked for less.
    if (target > 0 && !printed.marked) {
      toast.warning('No item is marked for the print amount: this prints all items.');
    }
    return [bankStockPaper(printed, search)];
  };

  // hasRows looks at the rows of the answer, before Find and the stock filter, so it can be true
  // while the list is empty. The marked value counts listed lines alone and can fall when Find
  // narrows them, though the marks remain.
  return (
    <ItemStockScreen
      title="Bank Stock Statement"
      help={HELP}
      prefix="bank"
      search={search}
      patch={patch}
      fields={<BankChoices {...{ search, patch, day }} />}
      table={table}
      view={view}
      sortKeys={bankStockSortKeys}
      hideable={bankStockHideable}
      {...state}
      period={day}
      hasRows={rows.length > 0}
      noStockText="No stock as on this date."
      status={
        <>
          <span>{counted(view.lines.length, 'item')}</span>
          <b>Stock value {formatReportAmount(view.totals.amount)}</b>
          {sel.length > 0 && (
            <span>
              Marked value {formatReportAmount(markedAmount(view.lines, sel))}
              {target > 0 && ` of ${formatReportAmount(target)}`}
            </span>
          )}
        </>
      }
      {...(report === 'new' && marking)}
      prints={papers}
    />
  );
}

/**
 * Declared below the component that uses it, which works because it is read when Screen renders,
 * after the module has loaded.
 */
const HELP = (
  <>
    <p>
      The stock held as on the date, valued for the bank. Report By value lists every item with stock at its
      purchase price, or what it last cost before GST where none is set, largest value first. Type the Print
      amount the bank asked for, and F8 marks items from the top up to it (F2 marks or unmarks one, never
      passing it). F10 prints the marked items with the declaration and signature line.
    </p>
    <p>
      Report By category lists the items with stock at their last purchase price, under their category, with a
      category summary; Rate increases or decreases every price by the percentage.
    </p>
  </>
);
