/*
 * Shows one party's ledger for a period, with a running balance, and prints it. The address holds
 * the choices; account and period go into the question to the books, while side and Find are
 * applied afterwards to the answer by the model. The model's view then feeds the table, the status
 * line and the printed totals, so all three agree. Controls never change the view directly: they
 * patch the address, and the next render works everything out again from there.
 */
import { getAccountSummary } from '@zarvo/native-contract/books/reports/ledgers/account-summary';
import { counted, formatDate } from '@zarvo/values/format';
import { PARTY_TYPES } from '@zarvo/values/party-types';
import { useMemo } from 'react';
import { SelectField } from '~/kit/fields/select';
import { formatBalance, formatFixedAmount } from '~/kit/figures/formats';
import { dateRangeLine } from '~/kit/report/print/print-model';
import { useReportAnswer } from '~/kit/report/report-answer';
import { PeriodFields, useReportPeriod } from '~/kit/report/report-period';
import { useSearchPatch } from '~/kit/report/report-search';
import { isGroupRow } from '~/kit/report/report-view';
import { StockVariantScreen } from '~/kit/report/stock-variant-screen';
import { AccountPicker, useAccountOptions } from '~/masters/account-picker';
import { booksQuery } from '~/runtime/books/call-books';
import { useOpenPosting } from '../open-posting';
import { accountSummaryColumns, formatFromOpening } from './columns';
import styles from './columns.module.css';
import { type AccountSummaryLine, buildAccountSummaryLines } from './model';
import {
  accountSummarySides,
  parseAccountSummarySearch,
  AppReportsSpecialReportsAccountSummaryRoute as Route,
} from './route';

const PRINT_TITLES = {
  customer: 'CUSTOMER SALES SUMMARY REPORT',
  supplier: 'SUPPLIER PURCHASE SUMMARY REPORT',
  both: 'CUSTOMER/SUPPLIER A/C SUMMARY',
};
/**
 * One array kept outside the component, so that its identity stays the same from render to render.
 */
const NOT_SORTED: string[] = [];

export function Screen() {
  const search = Route.useSearch();
  const { side, account, q, at } = search;
  const patch = useSearchPatch(parseAccountSummarySearch);
  const openPosting = useOpenPosting();
  const period = useReportPeriod(search, patch);
  const { start, end } = period;
  const accounts = useAccountOptions(PARTY_TYPES);
  // Stays empty until the options hold the chosen account, for instance while they load; the
  // printed heading is then without a name.
  const name = accounts.options.find(({ value }) => value === account)?.label ?? '';
  const isChosen = account !== '';
  // The flag is true only with an account and both ends of the period. Side and Find are absent
  // from the question, so changing them needs no other answer.
  const { answer, state } = useReportAnswer(
    booksQuery(getAccountSummary, { query: { account, start_date: start, end_date: end } }),
    Boolean(isChosen && start && end),
  );

  // Without an account an answer that is still at hand is set aside. The model then gets undefined
  // and returns no rows, not even the opening line, with sums and balances of zero.
  const data = isChosen ? answer?.data : undefined;
  const view = useMemo(() => buildAccountSummaryLines(data, { side, q }), [data, side, q]);
  const { opening, closing, totals } = view;
  // The opening comes from the answer alone, before side or Find play a part. Typing in Find
  // therefore makes new lines but keeps the same columns.
  const table = useMemo(() => accountSummaryColumns(opening), [opening]);
  // Uses the rule of the Balance column, so that both show the same side: an opening of -150, a
  // bill of 300 and a receipt of 150 come to 0, written "0.00 Cr".
  const closingText = formatFromOpening(closing, opening);
  const sums = {
    debit: formatFixedAmount(totals.debit ?? 0),
    credit: formatFixedAmount(totals.credit ?? 0),
  };

  // Choosing another account also empties the "at" choice in the same patch. The loading and error
  // settings must come after the spread state, or it would override them: loading counts only once
  // an account is chosen, and an error in reading the accounts goes before one of the report.
  return (
    <StockVariantScreen
      title="Cust./Supp. Analysis"
      help={HELP}
      prefix="account-summary"
      search={search}
      patch={patch}
      fields={
        <>
          <SelectField
            label="Cust/Supp/Both"
            fieldWidth="13rem"
            data-autofocus={at || account ? undefined : ''}
            value={side}
            options={accountSummarySides}
            onValueChange={value => void patch({ side: value })}
          />
          <AccountPicker
            id="account-summary-account"
            label="Account Name"
            value={account}
            options={accounts.options}
            loading={accounts.loading}
            onSelect={({ value }) => void patch({ account: value, at: '' })}
          />
          <PeriodFields prefix="account-summary" period={period} patch={patch} />
        </>
      }
      findPlaceholder="Item, reference…"
      markable={false}
      beginsInList={isChosen}
      pinned={3}
      things="entries"
      totalLabel={`Total · ${counted(view.documents, 'entry')}`}
      table={table}
      view={view}
      sortKeys={NOT_SORTED}
      rowClass={line => (line.kind === 'opening' ? styles.opening : undefined)}
      jumpText={line => line.particulars}
      jumpLabel="Jump to item"
      onOpen={row => !isGroupRow(row) && openPosting(row)}
      openLabel="Open bill / voucher"
      unchosen={!isChosen && 'No account chosen'}
      emptyText={isChosen ? 'No entries in the period.' : 'Choose the account.'}
      status={
        <>
          <span>Opening Balance {formatBalance(opening)}</span>
          <span>
            Debit {sums.debit} · Credit {sums.credit}
          </span>
          <span>Closing Balance {closingText}</span>
          {q && <span>Find shows matching lines; the totals and balances cover every entry.</span>}
        </>
      }
      prints={() => [
        {
          title: PRINT_TITLES[side],
          about: name,
          lines: [
            { label: ['Name : ', <b key="name">{name.toUpperCase()}</b>] },
            { label: dateRangeLine(start, end) },
          ],
          // Of what Find has left, nobody could tell which bill it belongs to.
          depth: (row: AccountSummaryLine) => Number(!row.first && !q),
          // Further items can be named this way too: the model copies date, type and reference to
          // each line of a document, and only the columns blank them.
          nameOfLine: ({ date, type, ref }: AccountSummaryLine) => `${formatDate(date)}  ${type}  ${ref}`,
          totals: [
            { label: 'Totals', values: sums },
            { label: 'Closing Balance', values: { balance: closingText } },
          ],
          after: LEGEND,
        },
      ]}
      {...state}
      loading={isChosen && state.loading}
      error={accounts.error ?? state.error}
    />
  );
}

/**
 * The codes are those of the Type column. SIN, SR, PIN and PR are also the ones by which the model
 * leaves documents out for a side.
 */
const LEGEND = (
  <>
    <div>:: SIN - Sales :: PIN - Purchases :: SR - Sl.Returns :: PR - Pur. Returns ::</div>
    <div>:: CR/BR - Receipt :: CP/BP - Payment :: CN/DN - Credit/Debit Notes ::</div>
  </>
);

/**
 * The second paragraph puts the model's excluded kinds into words, so a change to those lists has
 * to be made here as well.
 */
const HELP = (
  <>
    <p>
      One party's statement for the period with the items of each bill: date, type, reference, the item or the
      voucher's narration, units, price and amount, the bill or voucher amount as debit or credit, and the
      running balance from the opening.
    </p>
    <p>
      Customer leaves out purchase bills and returns, Supplier leaves out sales bills and returns; receipts,
      payments, journals and notes always show. Enter opens the bill or voucher.
    </p>
  </>
);
