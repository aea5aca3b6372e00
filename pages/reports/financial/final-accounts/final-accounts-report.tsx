/*
 * Renders one of the final accounts for a day, a tax mode and an optional closing stock, all read
 * from the page address. A changed field goes back to the address through patch, and the new
 * search leads to a new query from load. The answer is read into a statement, from which the view,
 * the columns, the status and the paper are made, so that they share the same lines.
 * useCountedStock supplies the closing stock whenever the day changes.
 */
import { type QueryKey, useQuery } from '@tanstack/react-query';
import {
  type FinalAccounts,
  getStockBasis,
  type ProfitAndLoss,
} from '@zarvo/native-contract/books/reports/financial/final-accounts';
import { counted } from '@zarvo/values/format';
import { type ReactNode, useMemo, useState } from 'react';
import { SelectField } from '~/kit/fields/select';
import { formatFixedAmount } from '~/kit/figures/formats';
import { useReportAnswer } from '~/kit/report/report-answer';
import { AsOnField, useReportDate } from '~/kit/report/report-period';
import { useSearchPatch } from '~/kit/report/report-search';
import { isGroupRow, plainView } from '~/kit/report/report-view';
import { StockVariantScreen } from '~/kit/report/stock-variant-screen';
import { booksQuery } from '~/runtime/books/call-books';
import { ClosingStockField } from '../closing-stock-field';
import { useCountedStock } from '../counted-stock';
import { statementRowClass } from '../statement-row';
import { DifferenceAlert } from '../status-alert';
import { StockNotesStatus, stockNotes } from '../stock-notes';
import { finalAccountsColumns } from './columns';
import {
  heavierSide,
  readStatement,
  type StatementKind,
  type StatementLine,
  summariseFinalAccounts,
} from './model';
import { linkLabel, useOpenStatementLine } from './opening';
import { closingStockNote, finalAccountsPaper } from './print';
import {
  balanceSheetHideable,
  type FinalAccountsSearch,
  finalAccountsDefaults,
  finalAccountsTaxModes,
  parseFinalAccountsSearch,
} from './route';

interface StatementQuery {
  as_on_date: string;
  tax_mode: FinalAccountsSearch['tax_mode'];
  closing_stock: number | undefined;
}

interface FinalAccountsReportProps {
  kind: StatementKind;
  title: string;
  printTitle: string;
  help: ReactNode;
  search: FinalAccountsSearch;
  /**
   * The query options are built by the caller, as each statement has its own endpoint. An answer
   * may be a list of entries or a profit and loss, and readStatement tells them apart by the kind.
   */
  load: (query: StatementQuery) => {
    queryKey: QueryKey;
    queryFn: () => Promise<{ data: FinalAccounts | ProfitAndLoss }>;
  };
}

/** The trading account, the profit and loss statement and the balance sheet as on a day. */
export function FinalAccountsReport(props: FinalAccountsReportProps) {
  const { kind, title, printTitle, help, search, load } = props;
  const { tax_mode, closing_stock } = search;
  const patch = useSearchPatch(parseFinalAccountsSearch);
  const { tax_mode: usual } = finalAccountsDefaults;
  // The tax basis of the books matters just for an address without a day. With a day, the address
  // is taken as it stands, and a missing tax mode means the default.
  const basis = useQuery({ ...booksQuery(getStockBasis), enabled: !search.as_on_date });
  const stockField = `${kind}-closing-stock`;
  const countedStock = useCountedStock(search, stockField);
  // The callback needs the stock basis and the taken stock, hence the condition at the end. The
  // basis of the books replaces the tax mode when that is still the default; another choice is
  // kept. If the basis can't be fetched, the default remains.
  const day = useReportDate(
    search.as_on_date,
    date =>
      void patch({
        as_on_date: date,
        tax_mode: tax_mode === usual ? (basis.data?.data ?? usual) : tax_mode,
        closing_stock: countedStock.onDay(date),
      }),
    basis.isFetched && countedStock.isReady,
  );
  // The day is empty until it has been settled, and no statement is asked for before that.
  const { answer, state } = useReportAnswer(
    load({ as_on_date: day.end, tax_mode, closing_stock }),
    day.end !== '',
  );
  const [active, setActive] = useState<StatementLine>();
  const openLine = useOpenStatementLine(search, day.start);

  const data = answer?.data;
  // Until there is an answer, an empty statement stands in, so that the columns and the view can
  // be built at once.
  const statement = useMemo(
    () => (data ? readStatement(kind, data) : summariseFinalAccounts(kind, [])),
    [kind, data],
  );
  const view = useMemo(() => plainView(statement.lines, statement.totals), [statement]);
  const table = useMemo(() => finalAccountsColumns(statement), [statement]);
  // The label follows the active line. When linkLabel gives an empty one, onOpen is left out
  // below, so such a line can't be opened.
  const openLabel = active ? linkLabel(kind, active) : 'Ledger';
  const closingStock = data?.closing_stock ?? 0;

  return (
    <StockVariantScreen
      title={title}
      help={help}
      prefix={kind}
      search={search}
      patch={patch}
      actions={countedStock.action}
      above={countedStock.trouble}
      fields={
        <>
          <AsOnField
            prefix={kind}
            period={day}
            autoFocus={!search.at}
            onDate={date => void patch({ as_on_date: date, closing_stock: countedStock.onDay(date) })}
          />
          <SelectField
            label="Tax"
            fieldWidth="10rem"
            value={tax_mode}
            options={finalAccountsTaxModes}
            onValueChange={value => void patch({ tax_mode: value })}
          />
          <ClosingStockField
            id={stockField}
            typed={closing_stock}
            used={data?.closing_stock}
            onChange={value => patch({ closing_stock: value })}
          />
        </>
      }
      findable={false}
      markable={false}
      things="lines"
      table={table}
      view={view}
      sortKeys={[]}
      hideable={balanceSheetHideable}
      {...state}
      emptyText="Nothing recorded up to this day."
      totalLabel="Total"
      rowClass={statementRowClass}
      status={
        <>
          <span>{counted(statement.lines.length, 'line')}</span>
          {statement.difference ? (
            <DifferenceAlert>
              Sides differ by {formatFixedAmount(Math.abs(statement.difference))} ({heavierSide(statement)}{' '}
              more)
            </DifferenceAlert>
          ) : (
            <span>Sides agree</span>
          )}
          <span>
            {closingStockNote(search)}: {formatFixedAmount(closingStock)}
          </span>
          <StockNotesStatus notes={data} />
        </>
      }
      onActiveChange={setActive}
      onOpen={openLabel ? row => !isGroupRow(row) && linkLabel(kind, row) && void openLine(row) : undefined}
      openLabel={openLabel}
      jumpLabel="Jump to line"
      prints={printed => [
        finalAccountsPaper(printed, statement, {
          title: printTitle,
          search,
          closingStock,
          notes: stockNotes(data),
        }),
      ]}
    />
  );
}
