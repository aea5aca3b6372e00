/*
 * Shows what makes up one account's balance on a day, as sections that unfold into their
 * documents. The account, day and open sections live in the search; the answer and the open ids go
 * through `buildAccountPosition`, whose rows decide both the view and the columns. Enter on a
 * section patches the search, which rebuilds the rows, while Enter on a document leaves for its
 * bill. The closing balance comes signed, and the total line, status and paper all draw on that
 * one figure.
 */
import { getAccountSummary } from '@zarvo/native-contract/books/reports/ledgers/account-summary';
import { clampDate } from '@zarvo/values/calendar-date';
import { formatDate } from '@zarvo/values/format';
import { useMemo, useRef } from 'react';
import { formatBalance, formatFixedAmount } from '~/kit/figures/formats';
import { useReportAnswer } from '~/kit/report/report-answer';
import { AsOnField, useReportDate } from '~/kit/report/report-period';
import { useSearchPatch } from '~/kit/report/report-search';
import { isGroupRow, plainView, type ReportRow } from '~/kit/report/report-view';
import { StockVariantScreen } from '~/kit/report/stock-variant-screen';
import { AccountPicker, useAccountOptions } from '~/masters/account-picker';
import { booksQuery } from '~/runtime/books/call-books';
import { useOpenPosting } from '../open-posting';
import { positionColumns } from './columns';
import styles from './columns.module.css';
import { buildAccountPosition, type PositionRow } from './model';
import { parseAccountPositionSearch, AppReportsFinancialReportsAccountPositionRoute as Route } from './route';

const TITLE = 'A/c Position';
/**
 * The sections keep the order of the answer, so no column can sort them.
 */
const NOT_SORTED: string[] = [];

export function Screen() {
  const search = Route.useSearch();
  const { account, open, at } = search;
  const patch = useSearchPatch(parseAccountPositionSearch);
  const openPosting = useOpenPosting();
  const day = useReportDate(search.as_on, date => void patch({ as_on: date }));
  // Points to the grid, so that choosing an account can move the focus there.
  const list = useRef<HTMLDivElement>(null);
  const accounts = useAccountOptions();
  const name = accounts.options.find(({ value }) => value === account)?.label ?? '';
  const isChosen = account !== '';
  // The start is clamped by the as-on day, so that the period does not begin after its end.
  // Nothing is asked until there is an account and both dates.
  const { answer, state } = useReportAnswer(
    booksQuery(getAccountSummary, {
      query: { account, start_date: clampDate(day.start, '', day.end), end_date: day.end },
    }),
    Boolean(isChosen && day.start && day.end),
  );

  // Without an account an answer still at hand is ignored, which leaves the list empty and the
  // closing zero.
  const position = isChosen ? answer?.data.position : undefined;
  const notice = position?.notice;
  const { rows, closing } = useMemo(() => buildAccountPosition(position, open), [position, open]);
  // The model's sign becomes a column here: -5 puts 5 under Credit, 5 puts it under Debit, and
  // zero goes to Debit.
  const side = closing < 0 ? 'credit' : 'debit';
  // The total is handed over rather than summed, since the rows of open sections repeat the
  // amounts of their documents.
  const view = useMemo(() => plainView(rows, { [side]: Math.abs(closing) }), [rows, side, closing]);
  // Depends on the rows because the document columns come and go with them.
  const table = useMemo(() => positionColumns(rows), [rows]);

  // A row with documents is toggled: with `goods` open, Enter on it leaves an empty list, and
  // Enter on `pending_cheques` gives both ids. Rows with a count of zero, documents among them, go
  // to `openPosting`.
  const openRow = (row: ReportRow<PositionRow>) => {
    if (isGroupRow(row)) return;
    if (!row.count) openPosting(row);
    else void patch({ open: row.open ? open.filter(id => id !== row.id) : [...open, row.id] });
  };

  // The account takes the focus only on a fresh visit without account or place; with an account
  // the screen begins in the list. The paper repeats the closing under the same `side` as the
  // grid, and the notice, when there is one, gets a line of its own there.
  return (
    <StockVariantScreen
      title={TITLE}
      pageTitle={name ? `${name} — ${TITLE}` : TITLE}
      help={HELP}
      prefix="account-position"
      search={search}
      patch={patch}
      fields={
        <>
          <AccountPicker
            id="account-position-account"
            value={account}
            options={accounts.options}
            loading={accounts.loading}
            autoFocus={!at && !account}
            onSelect={({ value }) => {
              // The open sections and the place belong to the previous account, so both are
              // cleared along with the change.
              void patch({ account: value, open: [], at: '' });
              // Enter can then work on the sections at once; `preventScroll` keeps the page from
              // jumping as the focus moves.
              list.current?.focus({ preventScroll: true });
            }}
          />
          <AsOnField prefix="account-position" period={day} onDate={date => void patch({ as_on: date })} />
        </>
      }
      findable={false}
      markable={false}
      foldable={false}
      beginsInList={isChosen}
      gridRef={list}
      things="sections"
      totalLabel="Closing Balance"
      table={table}
      view={view}
      sortKeys={NOT_SORTED}
      rowClass={row => (row.kind === 'section' ? styles.section : undefined)}
      jumpText={row => row.label}
      onOpen={openRow}
      openLabel="Show details / open bill"
      unchosen={!isChosen && 'No account chosen'}
      emptyText={isChosen ? 'Nothing recorded for this account.' : 'Choose the account.'}
      status={
        <>
          <span>Closing Balance {formatBalance(closing)}</span>
          {notice && <span role="alert">{notice}</span>}
        </>
      }
      prints={() => [
        {
          title: 'A/C STATUS',
          about: name,
          lines: [
            { label: ['A/c Name : ', <b key="name">{name}</b>], value: `As On : ${formatDate(day.end)}` },
            ...(notice ? [{ label: notice }] : []),
          ],
          totals: [
            {
              label: `Closing Balance : ${formatBalance(closing)}`,
              values: { [side]: formatFixedAmount(Math.abs(closing)) },
            },
          ],
        },
      ]}
      {...state}
      loading={isChosen && state.loading}
      error={accounts.error ?? state.error}
    />
  );
}

/**
 * Explains the sections and the keys to the user; the last paragraph describes what `openRow` does
 * and has to change with it.
 */
const HELP = (
  <>
    <p>
      What makes up one account's balance as on the date: the opening and ledger balances, goods delivered or
      received but not yet billed (D.C. value), issued cheques not yet cleared and the rate differences on
      bills, each on its side, adding up to the closing balance.
    </p>
    <p>
      The rate difference of a bill counts until it is credited: by a note that names the bill and comes to
      that amount, alone or with others.
    </p>
    <p>Enter on a section lists its documents under it; Enter on a document opens its bill.</p>
  </>
);
