/*
 * Shows the opening, receipts, payments and closing of a cash account by day or by month. The
 * search in the address decides the account, period and view; the answer is read into rows by the
 * model and handed to StockVariantScreen with the matching columns. Changes go back through patch,
 * and opening a row leads to the cash book for its days. When the books have no cash account, a
 * text saying so takes the place of loading and errors.
 */
import { useNavigate } from '@tanstack/react-router';
import { getCashBalanceBreakup } from '@zarvo/native-contract/books/reports/money/cash-balance-breakup';
import { counted } from '@zarvo/values/format';
import { useMemo } from 'react';
import { SelectField } from '~/kit/fields/select';
import { formatBalance } from '~/kit/figures/formats';
import { dateRangeLine } from '~/kit/report/print/print-model';
import { useReportAnswer } from '~/kit/report/report-answer';
import { PeriodFields, useReportPeriod } from '~/kit/report/report-period';
import { useSearchPatch } from '~/kit/report/report-search';
import { isGroupRow, type ReportRow } from '~/kit/report/report-view';
import { StockVariantScreen } from '~/kit/report/stock-variant-screen';
import { useAccountOptions } from '~/masters/account-picker';
import { booksQuery } from '~/runtime/books/call-books';
import { keyText } from '~/runtime/keyboard/key-text';
import { missingAccountText } from '../missing-account';
import { MoneyAccountField } from '../money-account-field';
import { cashBreakupColumns } from './columns';
import { type BreakupRow, readCashBalanceBreakup } from './model';
import {
  cashBreakupViews,
  parseCashBreakupSearch,
  AppReportsFinancialReportsCashBalanceBreakupRoute as Route,
} from './route';

/**
 * Kept outside the component so that the hook gets the same array on each render.
 */
const CASH = ['Cash'];

export function Screen() {
  const search = Route.useSearch();
  const { account, view: by, at } = search;
  const patch = useSearchPatch(parseCashBreakupSearch);
  const navigate = useNavigate();
  const period = useReportPeriod(search, patch);
  const { start, end } = period;
  const { options: accounts, loading, error } = useAccountOptions(CASH);
  // The view is not part of the query, since one answer has both days and months. An empty account
  // is left out, and the answer then names the account it is about. Nothing is asked until both
  // dates are there.
  const { answer, state } = useReportAnswer(
    booksQuery(getCashBalanceBreakup, {
      query: { start_date: start, end_date: end, ...(account && { account }) },
    }),
    Boolean(start && end),
  );
  // True once the accounts have loaded without error, there are none, and no breakup has been
  // answered. While they are loading or have failed, an empty list proves nothing.
  const lacksAccount = !loading && !error && accounts.length === 0 && !answer;
  const data = answer?.data;
  // Switching the view reads the same data again, without another question to the books.
  const view = useMemo(() => readCashBalanceBreakup(data, by, start, end), [data, by, start, end]);
  const table = useMemo(() => cashBreakupColumns(by), [by]);

  // The chosen account goes first, then the one that the answer is about, so the field shows the
  // right account even when the address has none.
  const shown = account || (data?.account_id ?? '');
  // The answer's name helps out while the account options are loading or lack this account.
  const name = accounts.find(({ value }) => value === shown)?.label ?? data?.account_name ?? '';
  const other = by === 'day' ? cashBreakupViews[1] : cashBreakupViews[0];
  // Row ids are dates in one view and months in the other, so at is emptied together with the
  // switch.
  const switchView = () => void patch({ view: other.value, at: '' });
  const open = (row: ReportRow<BreakupRow>) => {
    // Group rows have no from and to, and the check also narrows the type for the lines below.
    if (isGroupRow(row)) return;
    // Takes shown and not account, so the cash book opens for the account on screen even if nobody
    // chose one. A day row passes the same date twice.
    const stretch = { account: shown, start_date: row.from, end_date: row.to };
    void navigate({ to: '/reports/financial-reports/cash-book', search: stretch });
  };

  // One field asks for the focus, and only while at is empty: the account if there are several,
  // otherwise the period. The balances in the status read as zero until the totals arrive.
  return (
    <StockVariantScreen
      title="Cash Balance Breakup"
      help={<Help />}
      prefix="cash-breakup"
      search={search}
      patch={patch}
      fields={
        <>
          {accounts.length > 1 && (
            <MoneyAccountField
              label="Cash A/c"
              accounts={accounts}
              value={shown}
              autoFocus={!at}
              onChange={chosen => void patch({ account: chosen, at: '' })}
            />
          )}
          <PeriodFields
            prefix="cash-breakup"
            period={period}
            patch={patch}
            autoFocus={!at && accounts.length <= 1}
          />
          <SelectField
            label="Breakup"
            fieldWidth="12rem"
            value={by}
            options={cashBreakupViews}
            onValueChange={value => void patch({ view: value, at: '' })}
          />
        </>
      }
      findable={false}
      markable={false}
      things={`${by}s`}
      table={table}
      view={view}
      sortKeys={[]}
      totalLabel="Total"
      {...state}
      loading={!lacksAccount && state.loading}
      error={lacksAccount ? null : state.error}
      emptyText={lacksAccount ? missingAccountText('cash') : 'No cash receipts or payments in this period.'}
      status={
        <>
          <span>{name}</span>
          <span>{counted(view.count, by)}</span>
          <span>Opening {formatBalance(view.totals.opening ?? 0)}</span>
          <span>Closing {formatBalance(view.totals.closing ?? 0)}</span>
        </>
      }
      onOpen={open}
      openLabel="Cash book"
      keys={{ view: switchView }}
      legend={[['view', other.label]]}
      prints={({ total }) => [
        {
          title: `${by === 'day' ? 'DAY' : 'MONTH'} WISE CASH BALANCE BREAKUP`,
          lines: [{ label: dateRangeLine(start, end), value: `Cash A/c : ${name}` }],
          totals: [{ ...total, label: 'Total' }],
        },
      ]}
    />
  );
}

function Help() {
  return (
    <>
      <p>
        Opening balance, receipts, payments and closing balance of the cash account for each day of the
        period. {keyText('view')} switches to one line per month and back.
      </p>
      <p>
        Enter on a day opens the Cash Book for that day; on a month, for that month. Every choice is kept in
        the page address, so a copied link opens the same report. F10 prints it.
      </p>
    </>
  );
}
