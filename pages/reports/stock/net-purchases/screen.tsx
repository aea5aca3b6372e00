/*
 * Shows purchases, returns and net quantities for each group of one category. The category,
 * company and period go into the query, while the opening flag, find text and sort order work only
 * on the answer, in buildNetPurchases. Names of items without a size travel beside the lines to
 * the status bar, the empty text and the paper. Opening a group moves to the stock statement with
 * the same choices.
 */
import { useNavigate } from '@tanstack/react-router';
import {
  getNetPurchases,
  type NetPurchasesRow,
} from '@zarvo/native-contract/books/reports/stock/net-purchases';
import { counted } from '@zarvo/values/format';
import { useMemo } from 'react';
import { Checkbox } from '~/kit/fields/checkbox';
import { useReportAnswer } from '~/kit/report/report-answer';
import { useReportPeriod } from '~/kit/report/report-period';
import { useSearchPatch } from '~/kit/report/report-search';
import { isGroupRow, type ReportRow } from '~/kit/report/report-view';
import { StockVariantScreen } from '~/kit/report/stock-variant-screen';
import { booksQuery } from '~/runtime/books/call-books';
import { missingSizeNote } from '../missing-size';
import { CategoryPeriodFields, CompanySelect } from '../stock-fields';
import { useRequiredCategory } from '../stock-items';
import { MissingSizeStatus } from '../stock-status';
import { BULK_NOTE, netPurchasesColumns, netPurchasesPaper } from './columns';
import { buildNetPurchases } from './model';
import {
  netPurchasesHideable,
  netPurchasesSortKeys,
  parseNetPurchasesSearch,
  AppReportsStockReportsNetPurchasesRoute as Route,
} from './route';

/**
 * Kept outside the component so that the view isn't rebuilt on each render while there is no
 * answer.
 */
const NO_ROWS: NetPurchasesRow[] = [];

export function Screen() {
  const search = Route.useSearch();
  const { mfr, opening, sort, q } = search;
  const patch = useSearchPatch(parseNetPurchasesSearch);
  const navigate = useNavigate();
  const period = useReportPeriod(search, patch);
  const { start, end } = period;
  // The category used from here on is the one this hook returns, not the one in the address. On
  // the screen gate is spread after the answer's state, so its props win where both set the same
  // one.
  const { category, categories, nameOf, gate } = useRequiredCategory(search.category, patch);
  // Openings are asked for whatever the checkbox says, so switching it rebuilds the lines from the
  // same answer without changing the query. The lists travel as JSON text: no company becomes
  // "[]", and one category becomes an array of one.
  const query = {
    start_date: start,
    end_date: end,
    with_opening: 'true',
    categories: JSON.stringify([category]),
    companies: JSON.stringify(mfr ? [mfr] : []),
  } as const;
  const { answer, state } = useReportAnswer(
    booksQuery(getNetPurchases, { query }),
    Boolean(start && end && category),
  );

  const rows = answer?.data.rows ?? NO_ROWS;
  const table = useMemo(() => netPurchasesColumns(opening), [opening]);
  const view = useMemo(
    () => buildNetPurchases(rows, { opening, sort, q }, table),
    [rows, opening, sort, q, table],
  );

  // Gathered from all rows, before the model drops lines without figures or outside the find text.
  // A group whose items all lack a size may have no line left, and its items can still be named in
  // the empty text.
  const missingSize = rows.flatMap(({ without_size }) => without_size);

  // The group's name becomes the find text of the stock statement, which is how the statement is
  // narrowed to this group. The single company is wrapped in a list there, empty when none is
  // chosen.
  const open = (row: ReportRow) => {
    if (isGroupRow(row)) return;
    const items = { category, q: row.name, mfr: mfr ? [mfr] : [], start_date: start, end_date: end };
    void navigate({ to: '/reports/stock-reports/stock-statement', search: items });
  };

  return (
    <StockVariantScreen
      title="Group Wise Net Purchases"
      help={HELP}
      prefix="net"
      search={search}
      patch={patch}
      fields={
        <>
          <CategoryPeriodFields
            prefix="net"
            {...{ patch, period, categories }}
            search={{ ...search, category }}
            onCategory={value => void patch({ category: value, mfr: '' })}
          />
          <CompanySelect
            id="net-company"
            category={category}
            value={mfr}
            onChange={value => void patch({ mfr: value })}
          />
          <Checkbox
            id="net-opening"
            label="With opening"
            checked={opening}
            onCheckedChange={checked => void patch({ opening: checked })}
          />
        </>
      }
      findPlaceholder="Group…"
      things="groups"
      table={table}
      view={view}
      markable={false}
      sortKeys={netPurchasesSortKeys}
      hideable={netPurchasesHideable}
      {...state}
      {...gate}
      emptyText={missingSizeNote(missingSize) || 'No purchases for these choices.'}
      status={
        <>
          <span>{counted(view.lines.length, 'group')}</span>
          <span>{BULK_NOTE}</span>
          {view.lines.length > 0 && <MissingSizeStatus items={missingSize} />}
        </>
      }
      onOpen={open}
      openLabel="Group items"
      jumpLabel="Jump to group"
      prints={printed => [netPurchasesPaper(printed, search, nameOf(category), missingSize)]}
    />
  );
}

const HELP = (
  <>
    <p>
      Litres / kg purchased, returned and net for each group of a category. With opening adds the year opening
      and the purchases less purchase returns before the period; sales do not reduce it.
    </p>
    <p>
      Company narrows it to one manufacturer. Enter on a group opens its items in the Stock Statement. Click a
      column title to sort.
    </p>
  </>
);
