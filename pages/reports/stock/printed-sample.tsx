/*
 * Draws a preview of the stock statement in a font that is being tried out, with the figures of
 * the open books. The company gives the financial year, the year limits the period, and the period
 * fetches the statement. The rows then pass through the statement's own table, view and paper
 * functions and are laid out in the font. Each step waits for the one before, and the loading text
 * stands in until a layout exists.
 */
import { useQuery } from '@tanstack/react-query';
import { getStockStatement } from '@zarvo/native-contract/books/reports/stock/stock-statement';
import { runAtOnce } from '@zarvo/values/steps';
import { useMemo } from 'react';
import { printedReports } from '~/kit/report/list-prints';
import { clampPeriodToYear } from '~/kit/report/period';
import type { PrintFont } from '~/kit/report/print/fit-columns';
import { PrintedReport } from '~/kit/report/print/printed-report';
import { layOutReport } from '~/kit/report/print/report-layout';
import { errorMessage } from '~/runtime/books/api-error';
import { booksQuery } from '~/runtime/books/call-books';
import { useCompanyInfo } from '~/runtime/company/company-info';
import { workingDate } from '~/runtime/working-date';
import { useBareItems } from './stock-items';
import { stockStatementPaper, stockStatementTable } from './stock-statement/columns';
import { parseStockStatementSearch, stockStatementSortKeys } from './stock-statement-search';
import { buildStockStatementView } from './stock-statement-view';

/** How many rows the sample has: enough to show how a page looks. */
const SAMPLE_ROWS = 45;
/**
 * The sample has no particulars to print, and one shared empty map serves for all renders.
 */
const NO_PARTICULARS: ReadonlyMap<string, string> = new Map();

/** A sample of the stock statement as it would print in a font that is tried out. */
export function PrintedStockSample({ font }: { font: PrintFont | undefined }) {
  const { data: company } = useCompanyInfo();
  const items = useBareItems();
  // Until the company has loaded, both ends of the year are ''. The query below is switched off
  // for that time, so a period made from them is not sent.
  const period = clampPeriodToYear(workingDate(), company?.fyStartDate ?? '', company?.fyEndDate ?? '');
  const { start, end } = period;
  // Rows with zero stock are asked for as well, so that items without stock help to fill the page.
  const statement = useQuery({
    ...booksQuery(getStockStatement, { query: { start_date: start, end_date: end, include_zero: 'true' } }),
    enabled: company !== undefined,
  });
  const rows = statement.data?.data.rows;
  // The layout is kept until the rows, the item details, the font or the period change, so other
  // renders do not lay out the page again.
  const report = useMemo(() => {
    // Missing rows and a missing font both end as null, so without a font the loading text stays.
    if (!rows || !font) return null;
    // Parsing an empty search gives the default choices, and the period of the query then replaces
    // whatever dates they hold.
    const search = { ...parseStockStatementSearch({}), start_date: start, end_date: end };
    const table = stockStatementTable(search);
    const view = buildStockStatementView(rows, items.info, search, table);
    // One paper is asked for, so the first model is taken. The view is built from all the rows and
    // cut only here: of 200 printed rows the first 45 remain. `rows` stands after the spread so
    // that the cut list wins.
    const [model] = printedReports(
      {
        title: 'Stock Statement',
        things: 'items',
        table,
        view,
        search,
        sortKeys: stockStatementSortKeys,
        firstSort: 'item',
        hasHeadings: true,
        emptyText: 'No stock recorded for this period.',
      },
      printed => [
        {
          ...stockStatementPaper(printed, {
            search,
            category: '* All',
            company: NO_PARTICULARS,
            missingSize: [],
          }),
          rows: printed.rows.slice(0, SAMPLE_ROWS),
        },
      ],
    );
    // The layout is run to its end at once, so the memo holds a finished report and not steps
    // still to be taken.
    return model ? runAtOnce(layOutReport(model, font)) : null;
  }, [rows, items.info, font, start, end]);

  // Has to come before the loading text: after a failed first load there are no rows, and the page
  // would seem to load for ever.
  if (statement.error) return <p role="alert">{errorMessage(statement.error)}</p>;
  if (!report) return <p>Loading the preview…</p>;
  return <PrintedReport report={report} company={company} printedAt={new Date()} preview />;
}
