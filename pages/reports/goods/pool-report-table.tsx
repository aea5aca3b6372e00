/*
 * Draws a stock statement whose columns come with the answer. The report's columns become a column
 * table, the table and the rows become a view, and both go to the general stock screen with the
 * caller's fields and state. The notes of the report go where they are needed: into the help, and
 * then either into the empty text or into the status and the printed totals.
 */
import type {
  StockPoolColumn,
  StockPoolReport,
} from '@zarvo/native-contract/books/reports/goods/stock-pool-report';
import { type ReactNode, useMemo } from 'react';
import type { ReportPaper } from '~/kit/report/list-prints';
import { notesBelow } from '~/kit/report/print/print-model';
import type { AnswerState } from '~/kit/report/report-answer';
import type { SearchPatch } from '~/kit/report/report-search';
import { isGroupRow } from '~/kit/report/report-view';
import { StockVariantScreen } from '~/kit/report/stock-variant-screen';
import { useOpenStockLedger } from '~/reports/stock/open-stock-ledger';
import type { ReportSearchCommon } from '~/runtime/search/report-choices';
import { buildPoolReportView, isName, poolColumns, poolSortKeys, poolStatus } from './pool-report';

interface StockPoolReportTableProps {
  title: string;
  help: string;
  prefix: string;
  search: ReportSearchCommon;
  patch: SearchPatch<ReportSearchCommon>;
  fields: ReactNode;
  report: StockPoolReport | undefined;
  state: AnswerState;
  /** The column whose values head the lines as soon as there are two. */
  groupKey?: string;
  /** What paper calls the columns, by their keys. */
  paperTitles: Readonly<Record<string, string>>;
  paper: Pick<ReportPaper, 'title' | 'lines' | 'choices'>;
  /** The period that the ledger of a line's item shows. */
  ledgerPeriod: { start: string; end: string };
}

/**
 * Stays the same array between renders, so the column table isn't rebuilt while there is no
 * report.
 */
const NO_COLUMNS: StockPoolColumn[] = [];

/** A statement of godowns or pools: the books say which columns it has, and what there is to remark. */
export function StockPoolReportTable(props: StockPoolReportTableProps) {
  // `shell` keeps the title, prefix, patch and fields, which pass through unchanged. `help` is
  // taken out because the notes are added to it.
  const { help, search, report, state, groupKey = '', paperTitles, paper, ledgerPeriod, ...shell } = props;
  const { q, sort } = search;
  const openLedger = useOpenStockLedger();
  // The columns up to and including the item's name are pinned: at index 1 that makes 2, and
  // without a name column -1 + 1 pins none.
  const columns = report?.columns ?? NO_COLUMNS;
  const unit = report?.quantity_unit ?? '';
  const table = useMemo(() => poolColumns(columns, paperTitles, unit), [columns, paperTitles, unit]);
  const view = useMemo(
    () => buildPoolReportView(report ?? { columns: [], rows: [] }, { q, sort, groupKey }, table),
    [report, q, sort, groupKey, table],
  );
  // Each note's text is also its React key, so no two notes may be alike.
  const notes = report?.notes ?? [];
  // True also before there is an answer. An empty list shows the notes as its empty text, so they
  // are left out of the status and the totals.
  const isEmpty = !report?.rows.length;

  return (
    <StockVariantScreen
      {...shell}
      search={search}
      help={[help, ...notes].map(text => <p key={text}>{text}</p>)}
      things="items"
      markable={false}
      findPlaceholder="Item, page, godown…"
      table={table}
      view={view}
      sortKeys={poolSortKeys(columns)}
      pinned={columns.findIndex(isName) + 1}
      {...state}
      emptyText={(isEmpty && notes.join(' ')) || 'Nothing recorded for these choices.'}
      status={[poolStatus(view.count, report), ...(isEmpty ? [] : notes)].map(text => (
        <span key={text}>{text}</span>
      ))}
      onOpen={row => {
        // A heading stands for several items, so it has no single ledger.
        if (isGroupRow(row)) return;
        openLedger(row, ledgerPeriod.start, ledgerPeriod.end);
      }}
      jumpLabel="Jump to item"
      prints={({ find, total }) => [
        {
          ...paper,
          choices: [...(paper.choices ?? []), find],
          totals: [total, ...(isEmpty ? [] : notesBelow(notes))],
        },
      ]}
    />
  );
}
