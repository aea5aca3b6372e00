import { useNavigate } from '@tanstack/react-router';
import type { StockRow } from '@zarvo/native-contract/books/reports/stock/stock-row';
import { getStockStatement } from '@zarvo/native-contract/books/reports/stock/stock-statement';
import { useMemo } from 'react';
import { formatCount } from '~/kit/figures/formats';
import { useReportAnswer } from '~/kit/report/report-answer';
import { useReportPeriod } from '~/kit/report/report-period';
import { useSearchPatch } from '~/kit/report/report-search';
import { isGroupRow, type ReportRow } from '~/kit/report/report-view';
import { StockVariantScreen } from '~/kit/report/stock-variant-screen';
import { booksQuery } from '~/runtime/books/call-books';
import { stockLineClass } from '../stock-columns';
import { belowZeroView } from '../stock-fields';
import { stockUnitNotes } from '../stock-figures';
import { useCategories, useCompanyParticulars, useStockItems } from '../stock-items';
import { stockLedgerSearch } from '../stock-ledger-search';
import {
  parseStockStatementSearch,
  stockStatementHideable,
  stockStatementSortKeys,
} from '../stock-statement-search';
import { buildStockStatementView } from '../stock-statement-view';
import { BelowZeroStatus, MissingSizeStatus } from '../stock-status';
import { stockStatementPaper, stockStatementTable } from './columns';
import { AppReportsStockReportsStockStatementRoute as Route } from './route';
import { StatementChoices } from './statement-choices';

const NO_ROWS: StockRow[] = [];

export function Screen() {
  const search = Route.useSearch();
  const { category, gst, mfr, tech, group, summary, unit, returns, zero, negative, sort, q } = search;
  const patch = useSearchPatch(parseStockStatementSearch);
  const navigate = useNavigate();
  const period = useReportPeriod(search, patch);
  const { start, end } = period;
  const items = useStockItems();
  const { categories, nameOf } = useCategories();
  const company = useCompanyParticulars();
  const { answer, state } = useReportAnswer(
    booksQuery(getStockStatement, { query: { start_date: start, end_date: end, include_zero: 'true' } }),
    Boolean(start && end),
  );

  const rows = answer?.data.rows ?? NO_ROWS;
  const view = useMemo(() => {
    const choices = { category, gst, mfr, tech, group, summary, unit, zero, negative, sort, q };
    return buildStockStatementView(rows, items.info, choices);
  }, [rows, items.info, category, gst, mfr, tech, group, summary, unit, zero, negative, sort, q]);
  const { hasPages, hasDamage } = view;
  const table = useMemo(
    () => stockStatementTable({ hasPages, hasDamage }, { group, summary, unit, returns }),
    [hasPages, hasDamage, group, summary, unit, returns],
  );

  const open = (row: ReportRow) => {
    if (!isGroupRow(row)) {
      const ledger = stockLedgerSearch(row, start, end);
      void navigate({ to: '/reports/stock-reports/ledger', search: ledger });
    } else if (row.value) {
      const only = group === 'manufacturer' ? { mfr: [row.value] } : { tech: [row.value] };
      void navigate({ to: '.', search: { ...search, ...only, summary: false, at: '' } });
    }
  };

  return (
    <StockVariantScreen
      title="Stock Statement"
      help={HELP}
      prefix="stock-statement"
      search={search}
      patch={patch}
      fields={<StatementChoices {...{ search, patch, period, items, categories }} />}
      findPlaceholder="Item, company, page…"
      things="items"
      table={table}
      view={view}
      summary={summary}
      foldable={false}
      hasHeadings={!summary}
      sortKeys={stockStatementSortKeys}
      firstSort="item"
      hideable={stockStatementHideable}
      pinnedEnd={search.hide.includes('closing') ? 0 : 1}
      {...state}
      emptyText={rows.length ? 'No items match these choices.' : 'No stock recorded for this period.'}
      status={
        <>
          <span>
            {formatCount(view.lines.length)} items
            {summary && ` in ${formatCount(view.rows.length)} groups`}
          </span>
          <BelowZeroStatus count={view.negatives} negative={negative} />
          <span>{stockUnitNotes[unit]}</span>
          <MissingSizeStatus count={view.missingSize} />
        </>
      }
      rowClass={stockLineClass}
      onOpen={open}
      openLabel={summary ? 'Open group' : 'Stock ledger'}
      jumpLabel="Jump to item"
      {...belowZeroView({ value: negative, onChange: value => void patch({ negative: value }) })}
      prints={printed => [stockStatementPaper(printed, { search, category: nameOf(category), company })]}
    />
  );
}

const HELP = (
  <>
    <p>
      Opening, receipts, issues and closing stock of every item for the period. Group by manufacturer or
      technical name to see their totals; tick Summary for one line per group.
    </p>
    <p>
      Click a column title to sort by it, and again to reverse. Shift+click another title to sort within it,
      for example Opening and then Item. From the keyboard, Tab to the titles, move with ← →, press Enter
      (Shift+Enter to add). Columns chooses the columns shown and printed.
    </p>
    <p>
      Every choice is kept in the page address, so a copied link opens the same report. F2 marks items; F10
      then prints only the marked items.
    </p>
  </>
);
