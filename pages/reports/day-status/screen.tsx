/*
 * Shows how the shop stands on the working day: key figures, the day's bills and the stock alerts.
 * Accounts, account types, items and bills are four separate queries, and each part is worked out
 * from its own data, so one failure leaves the others standing. The address holds the current row
 * and the folded sections, which is why a row is written there before its bill or ledger opens.
 */
import { useQuery } from '@tanstack/react-query';
import { useNavigate } from '@tanstack/react-router';
import { addAmounts } from '@zarvo/bill-model/amounts';
import { recordsOfDays } from '@zarvo/native-contract/books/columns';
import {
  type DocumentRegisterRow,
  readDocumentRegister,
} from '@zarvo/native-contract/books/documents/document-register';
import { type ReactNode, useMemo, useRef } from 'react';
import { useWidthRem } from '~/kit/grid/column-layout';
import { ReportGrid } from '~/kit/grid/report-grid';
import { KeyLegend } from '~/kit/legend/key-legend';
import { useSearchPatch } from '~/kit/report/report-search';
import { ErrorLine } from '~/kit/screen/error-line';
import { useLiveRefresh } from '~/kit/screen/live-refresh';
import { WorkbenchHeader } from '~/kit/screen/workbench-header';
import { classNames } from '~/kit/theme/class-names';
import { accountsQuery, accountTypesQuery } from '~/masters/account-queries';
import { booksQuery } from '~/runtime/books/call-books';
import { useCompanyInfo } from '~/runtime/company/company-info';
import { keyText } from '~/runtime/keyboard/key-text';
import { useOpenBill } from '~/runtime/navigation/open-bill';
import { PageTitle } from '~/runtime/page-title';
import { useWorkingDate } from '~/runtime/working-date';
import { itemMastersQuery } from '~/stock/stock-queries';
import { alertColumns, billColumns, narrowAlertColumns, narrowBillColumns } from './columns';
import { dayFigures } from './day-figures';
import styles from './day-status.module.css';
import { type DayTrade, KeyFigures } from './key-figures';
import { parseDayStatusSearch, AppStatusRoute as Route } from './route';
import { type StockAlertRow, stockAlerts } from './stock-alerts';

const TITLE = 'Day Status';
/**
 * The bill list shows all four types, while the tiles count SIN and PIN alone.
 */
const TYPES = 'SIN,PIN,SR,PR';
/** Half of it holds what a list is about, and from twice as much as that needs all of it. */
const SIDE_BY_SIDE_REM = 52;
/**
 * With 60rem the lists stand beside each other in narrow form, from 63rem they have all columns,
 * and below 52rem they stand one under the other.
 */
const ALL_COLUMNS_REM = 63;

export function Screen() {
  const { at, fold } = Route.useSearch();
  const patch = useSearchPatch(parseDayStatusSearch);
  const navigate = useNavigate();
  const openBill = useOpenBill();
  const day = useWorkingDate();
  const { data: company } = useCompanyInfo();
  const lists = useRef<HTMLDivElement>(null);
  // Measured on the element around the lists, not on the window, so the layout follows the room
  // they really have.
  const roomRem = useWidthRem(lists);
  const isBeside = roomRem >= SIDE_BY_SIDE_REM;
  // Stacked lists are never narrow, as each has the full width to itself.
  const isNarrow = isBeside && roomRem < ALL_COLUMNS_REM;
  const belowRem = isBeside ? 2 : 20;
  useLiveRefresh();

  const accounts = useQuery(accountsQuery);
  const types = useQuery(accountTypesQuery);
  const items = useQuery(itemMastersQuery);
  // Start and end are the same day; a new working date makes a new query.
  const query = { start_date: day, end_date: day, types: TYPES };
  const register = useQuery(booksQuery(readDocumentRegister, { query }));
  // Stays undefined until the answer is in, which is how the tiles tell loading from a day without
  // bills.
  const bills = useMemo(() => register.data && recordsOfDays(register.data.data), [register.data]);
  // Needs both answers, because the types give the names by which accounts are sorted into cash,
  // bank and parties.
  const figures = useMemo(
    () => accounts.data && types.data && dayFigures(accounts.data, types.data),
    [accounts.data, types.data],
  );
  // The day is a dependency too: the days left to expiry change with it even when the stock
  // doesn't.
  const alerts = useMemo(() => items.data && stockAlerts(items.data, day), [items.data, day]);
  // Either failure leaves the figures unknown, so one line reports it and its retry fetches both.
  // Figures already worked out are still shown in preference to the failed mark.
  const accountsError = accounts.error ?? types.error;
  // Alert row ids hold a colon, as in negative:item1, and bill ids are taken to have none. This
  // decides which list gets the focus, so a new id format must keep the difference.
  const beginsAtAlert = at.includes(':');

  const openRow = async (row: DocumentRegisterRow) => {
    // Awaited so that the address names this row before the bill opens; otherwise going back could
    // miss it.
    await patch({ at: row.id });
    openBill(row.id);
  };
  const openAlert = async (row: StockAlertRow) => {
    // A heading has no item to open; the grid folds it instead.
    if (row.kind === 'group') return;
    await patch({ at: row.id });
    const yearStart = company?.fyStartDate ?? '';
    // The ledger begins with the financial year unless that is unknown or begins after the working
    // day. With a year from 2026-04-01, the day 2026-06-01 starts at 2026-04-01, but 2026-03-15
    // starts at itself. Comparing as text works because the dates are written year first.
    const start_date = yearStart && yearStart <= day ? yearStart : day;
    const search = { item: row.itemId, item_name: row.name, start_date, end_date: day };
    await navigate({ to: '/reports/stock-reports/ledger', search });
  };

  return (
    <>
      <PageTitle title={TITLE} />
      <WorkbenchHeader title={TITLE} help={<Help />} />
      <ErrorLine
        error={accountsError}
        onRetry={() => void Promise.all([accounts.refetch(), types.refetch()])}
      />
      <KeyFigures
        day={day}
        figures={figures ?? (accountsError ? 'failed' : null)}
        trade={(bills && tradeOf(bills)) ?? (register.error ? 'failed' : null)}
      />
      <div
        ref={lists}
        className={classNames(styles.lists, isBeside && styles.beside, isNarrow && styles.narrow)}
      >
        <List title="Bills today" failure={register.error && "Today's bills could not be loaded."}>
          <ReportGrid
            label="Bills today"
            columns={isNarrow ? narrowBillColumns : billColumns}
            rows={bills ?? []}
            rowKey={row => row.id}
            onOpen={row => void openRow(row)}
            activeKey={at}
            jumpText={row => row.party}
            autoFocus={!beginsAtAlert}
            loading={register.isPending}
            emptyText={register.error ? '' : 'No bills yet today.'}
            showTotals={false}
            belowRem={belowRem}
          />
        </List>
        <List title="Stock alerts" failure={items.error && 'Stock could not be loaded.'}>
          <ReportGrid
            label="Stock alerts"
            columns={isNarrow ? narrowAlertColumns : alertColumns}
            rows={alerts ?? []}
            rowKey={row => row.id}
            isGroup={row => row.kind === 'group'}
            foldable
            folded={fold}
            onFold={folded => void patch({ fold: folded })}
            onOpen={row => void openAlert(row)}
            activeKey={at}
            jumpText={row => (row.kind === 'line' ? row.name : '')}
            autoFocus={beginsAtAlert}
            loading={items.isPending}
            emptyText=""
            showTotals={false}
            pinned={1}
            belowRem={belowRem}
          />
        </List>
      </div>
      <KeyLegend keys={['move', 'jump', ['open', 'Open / fold'], 'back']} />
    </>
  );
}

/**
 * The failure stands above the list and doesn't replace it, so the grid stays in place and rows it
 * already has remain in view.
 */
function List({ title, failure, children }: { title: string; failure: string | null; children: ReactNode }) {
  return (
    <section>
      <h2>{title}</h2>
      <ErrorLine error={failure ? new Error(failure) : null} />
      {children}
    </section>
  );
}

/**
 * Returns (SR and PR) are in the bills but not taken off: sales of 500 with a return of 100 still
 * show 500.
 */
function tradeOf(bills: readonly Pick<DocumentRegisterRow, 'invoice_type' | 'net'>[]): DayTrade {
  const of = (type: string) => bills.filter(({ invoice_type }) => invoice_type === type);
  // Starts at 0, so a day without bills of a type gives a sum of 0 and not an unknown figure.
  const sum = (rows: typeof bills) => rows.reduce((all, { net }) => addAmounts(all, net), 0);
  const [sales, purchases] = [of('SIN'), of('PIN')];
  return {
    sales: sum(sales),
    salesCount: sales.length,
    purchases: sum(purchases),
    purchasesCount: purchases.length,
  };
}

/**
 * The shortcut's name comes from keyText, so it isn't written a second time in this text.
 */
function Help() {
  return (
    <>
      <p>
        The cash and bank balances, what customers owe and what is owed to suppliers, today's sales and
        purchases, every bill made today and the stock that needs attention. It is kept off the main menu so a
        screen facing customers never shows it; press 0 on the main menu, or {keyText('dayStatus')} anywhere,
        to open it.
      </p>
      <p>
        Each figure opens its book or statement. Tab moves between the bills and the stock alerts; Enter opens
        the bill, or the item's stock ledger.
      </p>
      <p>
        A click, Enter or Space on a stock alert heading (Expired batches, Expiring within 90 days…) folds its
        lines away or opens them again; ← folds and → opens.
      </p>
    </>
  );
}
