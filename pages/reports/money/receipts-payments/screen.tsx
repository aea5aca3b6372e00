/*
 * Shows the total that each account received or paid in a period, as one list with a minimum. The
 * choices live in the page address: fields patch it, the parsed search comes back, and the view is
 * built from that and the answer. Period and type go to the server, while minimum and sort are
 * applied here to the entries already loaded. Opening a row leads to the ledger of its account for
 * the same period.
 */
import { useNavigate } from '@tanstack/react-router';
import {
  type CashOfAccount,
  getReceiptsPayments,
} from '@zarvo/native-contract/books/reports/money/receipts-payments';
import { counted } from '@zarvo/values/format';
import { useMemo } from 'react';
import { SelectField } from '~/kit/fields/select';
import { formatCount } from '~/kit/figures/formats';
import { dateRangeLine } from '~/kit/report/print/print-model';
import { useReportAnswer } from '~/kit/report/report-answer';
import { PeriodFields, useReportPeriod } from '~/kit/report/report-period';
import { useSearchPatch } from '~/kit/report/report-search';
import type { ReportRow } from '~/kit/report/report-view';
import { StockVariantScreen } from '~/kit/report/stock-variant-screen';
import { booksQuery } from '~/runtime/books/call-books';
import { receiptsPaymentsColumns } from './columns';
import { MinimumField } from './minimum-field';
import { buildReceiptsPayments } from './model';
import {
  parseReceiptsPaymentsSearch,
  AppReportsFinancialReportsReceiptsPaymentsRoute as Route,
  receiptsPaymentsSortKeys,
  receiptsPaymentsTypes,
} from './route';

/**
 * One constant array, so that the memo below sees the same entries on each render while there is
 * no answer. A new empty array each time would rebuild the view.
 */
const NO_ENTRIES: CashOfAccount[] = [];

export function Screen() {
  const search = Route.useSearch();
  const { type, min, sort, at } = search;
  const patch = useSearchPatch(parseReceiptsPaymentsSearch);
  const navigate = useNavigate();
  const period = useReportPeriod(search, patch);
  const { start, end } = period;
  // The second argument keeps the query from being asked until both ends of the period are known.
  const { answer, state } = useReportAnswer(
    booksQuery(getReceiptsPayments, { query: { start_date: start, end_date: end, direction: type } }),
    Boolean(start && end),
  );
  const entries = answer?.data.entries ?? NO_ENTRIES;
  const cash = answer?.data.cash_account_name ?? '';
  const view = useMemo(
    () => buildReceiptsPayments(entries, { min, sort }, receiptsPaymentsColumns),
    [entries, min, sort],
  );

  // The id of a row is the account id, as the builder set it, so it can go into the ledger address
  // directly.
  const open = ({ id: account }: ReportRow) =>
    void navigate({
      to: '/reports/financial-reports/ledger',
      search: { account, start_date: start, end_date: end },
    });

  // Another type is another list, so changing it also clears the marks and the place kept in the
  // address. The first field asks for the focus only when the address holds no place. The empty
  // text depends on the loaded entries, not on the view: with entries but no rows, the minimum is
  // the cause; without entries, the period is. On paper the minimum is named if there is one, and
  // the order only if it is not by account alone.
  return (
    <StockVariantScreen
      title="Receipts/Payments List"
      help={HELP}
      prefix="receipts-payments"
      search={search}
      patch={patch}
      fields={
        <>
          <SelectField
            label="List"
            fieldWidth="11rem"
            data-autofocus={at ? undefined : ''}
            value={type}
            options={receiptsPaymentsTypes}
            onValueChange={value => void patch({ type: value, sel: [], at: '' })}
          />
          <PeriodFields prefix="receipts-payments" period={period} patch={patch} />
          <MinimumField min={min} onChange={value => patch({ min: value })} />
        </>
      }
      findable={false}
      things="accounts"
      table={receiptsPaymentsColumns}
      view={view}
      sortKeys={receiptsPaymentsSortKeys}
      totalLabel={`Grand Total · ${counted(view.count, 'account')}`}
      {...state}
      emptyText={entries.length ? 'No account reaches the minimum.' : `No cash ${type}s in this period.`}
      status={
        <>
          <span>{cash}</span>
          <span>{counted(view.count, 'account')}</span>
          {view.below > 0 && <span>{formatCount(view.below)} below the minimum left out</span>}
        </>
      }
      onOpen={open}
      openLabel="Ledger"
      jumpLabel="Jump to account"
      prints={({ total, marked, order }) => [
        {
          title: `${type.toUpperCase()}S STATEMENT`,
          lines: [{ label: dateRangeLine(start, end), value: `Cash A/c : ${cash}` }],
          choices: [min && `Accounts with at least ${min}`, marked, sort === 'account' ? '' : order],
          totals: [{ ...total, label: 'Grand Total' }],
          emptyText: 'No accounts for these choices.',
        },
      ]}
    />
  );
}

/**
 * A constant outside the component, as the text depends on no choice. It has to be kept in step
 * with what the list does, such as the keys it names.
 */
const HELP = (
  <>
    <p>
      Cash received from, or paid to, each customer, farmer and supplier account in the period. Minimum leaves
      out accounts whose total is smaller.
    </p>
    <p>
      Click Amount or A/c Name to order the list. Enter opens the account ledger; F2 marks accounts, and F10
      then prints only the marked ones. Every choice is kept in the page address.
    </p>
  </>
);
