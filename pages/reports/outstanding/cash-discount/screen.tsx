/*
 * Shows the cash discount statement of one account over a period, with its print and its workbook.
 * The choices live in the route's search: each field patches it, and the new search drives the
 * request, the columns and the summary. An answer becomes a view and a summary in one step, and
 * these feed the list, the status line and the paper. Nothing is asked for until an account is
 * chosen and the day boundaries rise.
 */
import { useNavigate } from '@tanstack/react-router';
import { getCashDiscount } from '@zarvo/native-contract/books/reports/outstanding/cash-discount';
import { counted } from '@zarvo/values/format';
import { DEALER_TYPES, SUPPLIER_TYPES } from '@zarvo/values/party-types';
import { useMemo } from 'react';
import { NumberRow } from '~/kit/fields/number-row';
import { SelectField } from '~/kit/fields/select';
import { formatFixedAmount } from '~/kit/figures/formats';
import type { PrintedList, ReportPaper } from '~/kit/report/list-prints';
import { dateRangeLine } from '~/kit/report/print/print-model';
import { shownQuery, useReportAnswer } from '~/kit/report/report-answer';
import { PeriodFields, useReportPeriod } from '~/kit/report/report-period';
import { useSearchPatch } from '~/kit/report/report-search';
import { plainView, type ReportLine } from '~/kit/report/report-view';
import { StockVariantScreen } from '~/kit/report/stock-variant-screen';
import { AccountPicker, useAccountOptions } from '~/masters/account-picker';
import { booksQuery } from '~/runtime/books/call-books';
import { boundariesProblem, boundaryList, dayBoundaryKeys, MOST_DAYS } from '../day-boundaries';
import { AccountSummary, accountSummary } from './account-summary';
import { cashDiscountColumns } from './columns';
import { cashDiscountSummary, toCashDiscountLines } from './model';
import {
  cashDiscountPartyOptions,
  cashDiscountRateKeys,
  HIGHEST_RATE,
  parseCashDiscountSearch,
  AppReportsSpecialReportsCashDiscountRoute as Route,
} from './route';

/**
 * Keyed by the party values of the route, so a further party there needs its entry here.
 */
const cashDiscountAccountTypes = {
  customer: DEALER_TYPES,
  supplier: SUPPLIER_TYPES,
};
/**
 * Kept outside the component so that each render without an answer hands on the same object.
 */
const NOTHING = plainView<ReportLine>([]);
/**
 * The lines stay in the order in which the answer gives them, so there are no keys to sort by.
 */
const NOT_SORTED: string[] = [];

export function Screen() {
  const search = Route.useSearch();
  const { party, account, at } = search;
  const patch = useSearchPatch(parseCashDiscountSearch);
  const navigate = useNavigate();
  const period = useReportPeriod(search, patch);
  // Shared by the request and the link to the ledger, so that the ledger opens on the same period.
  const dates = { start_date: period.start, end_date: period.end };
  const accounts = useAccountOptions(cashDiscountAccountTypes[party]);
  const problem = boundariesProblem(search);
  const isChosen = account !== '';
  const rates = cashDiscountRateKeys.map(key => search[key]);
  // The lists travel as text: the usual boundaries go as "30,60,90,120", and the account as a JSON
  // list of one. A boundary of 0 is sent too, which keeps the others in their places.
  const query = {
    kind: party,
    ...dates,
    accounts: JSON.stringify([account]),
    buckets: boundaryList(search).join(),
    discounts: rates.join(),
  };
  // The table depends on nothing but the party, so typing in the other fields keeps the same
  // object.
  const table = useMemo(() => cashDiscountColumns(party), [party]);
  // The second argument holds the request back until there are an account, both dates and
  // boundaries without a problem. `Boolean` is there because the chain of conditions can end in
  // one of the period's own values.
  const { answer, state } = useReportAnswer(
    shownQuery(booksQuery(getCashDiscount, { query }), ({ data }) => {
      const view = toCashDiscountLines(data.rows, table);
      // The summary has the ranges that were asked for: those that are being typed may be others.
      return { view, summary: cashDiscountSummary(view.lines, search) };
    }),
    Boolean(isChosen && period.start && period.end && !problem),
  );
  // With no account chosen, an answer that is still held is ignored. The empty summary still has a
  // row for each range in use, all at zero.
  const { view, summary } = (isChosen && answer) || {
    view: NOTHING,
    summary: cashDiscountSummary([], search),
  };

  // Empty as long as the options have no entry for the account, for instance while they load; the
  // paper then carries no name.
  const name = accounts.options.find(({ value }) => value === account)?.label ?? '';
  const byDays = accountSummary(summary, party === 'customer' ? 'Recd. Amt.' : 'Paid Amt.');
  const paper = ({ total }: PrintedList<ReportLine>): ReportPaper => ({
    title: `${party.toUpperCase()} C.D. STATEMENT`,
    about: name,
    lines: [
      { label: ['Statement of : ', <b key="name">{name}</b>] },
      { label: dateRangeLine(period.start, period.end) },
    ],
    choices: [
      `Days ${boundaryList(search).join(' / ')}`,
      `Discount % ${rates.map(formatFixedAmount).join(' / ')}`,
    ],
    totals: [{ ...total, label: 'Totals' }],
    emptyText: 'No bills for this party in the period.',
    after: <AccountSummary summary={byDays} />,
    workbookAfter: byDays,
  });

  // A new party clears the account, which was picked from the other party's list, and `at` with
  // it. Days are truncated because the search accepts whole days only: 45.5 would fall back to the
  // usual 30. `state` is spread before `loading`, `error` and `retry`, so that the values given
  // here win. A problem with the boundaries stops printing and offers no retry, since asking again
  // can't mend it.
  return (
    <StockVariantScreen
      title="C.D. Statement"
      help={HELP}
      prefix="cash-discount"
      search={search}
      patch={patch}
      fields={
        <>
          <SelectField
            label="Party"
            fieldWidth="10rem"
            data-autofocus={at || account ? undefined : ''}
            value={party}
            options={cashDiscountPartyOptions}
            onValueChange={value => void patch({ party: value, account: '', at: '' })}
          />
          <AccountPicker
            id="cash-discount-account"
            value={account}
            options={accounts.options}
            loading={accounts.loading}
            placeholder={party === 'customer' ? 'Type the dealer (not for farmers)' : undefined}
            onSelect={({ value }) => void patch({ account: value, at: '' })}
          />
          <PeriodFields prefix="cash-discount" period={period} patch={patch} />
          <NumberRow
            label="Days"
            keys={dayBoundaryKeys}
            values={search}
            max={MOST_DAYS}
            nameOf={place => `Day boundary ${place}`}
            onValueChange={(key, days) => void patch({ [key]: Math.trunc(days) })}
          />
          <NumberRow
            label="Disc %"
            keys={cashDiscountRateKeys}
            values={search}
            max={HIGHEST_RATE}
            nameOf={place => `Discount % for day range ${place}`}
            onValueChange={(key, rate) => void patch({ [key]: rate })}
          />
        </>
      }
      findable={false}
      markable={false}
      beginsInList={isChosen}
      things="lines"
      pinned={2}
      table={table}
      view={view}
      sortKeys={NOT_SORTED}
      onOpen={() => void navigate({ to: '/reports/financial-reports/ledger', search: { account, ...dates } })}
      openLabel="Ledger"
      jumpLabel="Jump to bill"
      unchosen={!isChosen && 'No party chosen'}
      emptyText={isChosen ? 'No bills for this party in the period.' : 'Choose the party.'}
      status={
        <>
          <span>{counted(view.lines.length, 'line')}</span>
          <span>Due {formatFixedAmount(view.totals.due ?? 0)}</span>
          <span>Disc {formatFixedAmount(view.totals.discount ?? 0)}</span>
          {summary.rows
            .filter(({ received }) => received > 0)
            .map(({ label, received, discount }) => (
              <span key={label}>
                {label} days: {formatFixedAmount(received)}
                {discount > 0 && ` → ${formatFixedAmount(discount)}`}
              </span>
            ))}
        </>
      }
      printable={!problem}
      prints={printed => [paper(printed)]}
      {...state}
      loading={isChosen && state.loading}
      error={accounts.error ?? problem ?? state.error}
      retry={problem ? undefined : state.retry}
    />
  );
}

/**
 * Stands below the component that uses it, which works because it is read only on rendering, after
 * the module has run. It puts rules of the model and the boundaries into words, such as the zero
 * boundary and the opening without discount, so a change to those has to be made here too.
 */
const HELP = (
  <>
    <p>
      One party's bills settled oldest first by its receipts (payments for a supplier): each settled amount,
      the days it took and the cash discount at the rate of its day range. A bill paid in parts shows a line
      per part and its unpaid rest as "Pend.". The discount is only worked out here; nothing is posted.
    </p>
    <p>
      A cheque that came back is entered as a payment of its amount out of the same bank, within 30 days: the
      bills that it had paid are open again, from their own dates, and earn nothing.
    </p>
    <p>
      Type the four day boundaries and the five discount rates, one per range; a zero boundary leaves its
      range unused. What was brought forward to From earns nothing: begin with the year’s first day to see all
      discounts. F10 prints the statement with the [A/c Summary] by day range. Enter opens the party's ledger.
    </p>
  </>
);
