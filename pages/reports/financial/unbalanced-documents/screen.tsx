/*
 * Shows the documents of a period whose debits and credits disagree, or that post to missing
 * accounts, and opens the chosen one. The period comes from the search, the books answer for it,
 * and the model turns that answer into the view that the table, status line and print share. When
 * opening balances are among the documents, the status also tells what they lack and where to
 * enter it.
 */
import {
  getUnbalancedDocuments,
  type OpeningsMended,
  type UnbalancedDocument,
} from '@zarvo/native-contract/books/reports/financial/unbalanced-documents';
import { useMemo } from 'react';
import { formatBalance, formatReportAmount } from '~/kit/figures/formats';
import { useReportAnswer } from '~/kit/report/report-answer';
import { PeriodFields, useReportPeriod } from '~/kit/report/report-period';
import { useSearchPatch } from '~/kit/report/report-search';
import { isGroupRow, type ReportRow } from '~/kit/report/report-view';
import { StockVariantScreen } from '~/kit/report/stock-variant-screen';
import { booksQuery } from '~/runtime/books/call-books';
import { useOpenPosting } from '../../ledgers/open-posting';
import { StatusAlert } from '../status-alert';
import { OpeningLink, OpeningStockAlert } from '../stock-notes';
import { unbalancedColumns, unbalancedPaper } from './columns';
import { documentCount, type UnbalancedLine, unbalancedView } from './model';
import {
  parseUnbalancedDocumentsSearch,
  AppReportsFinancialReportsUnbalancedDocumentsRoute as Route,
} from './route';

/**
 * One fixed array for the time without an answer. A new empty array on each render would make the
 * memo below build its view again every time.
 */
const NO_DOCUMENTS: UnbalancedDocument[] = [];

export function Screen() {
  const search = Route.useSearch();
  const patch = useSearchPatch(parseUnbalancedDocumentsSearch);
  const openPosting = useOpenPosting();
  const period = useReportPeriod(search, patch);
  const { start, end } = period;
  // The books are asked only once both ends of the period are known.
  const { answer, state } = useReportAnswer(
    booksQuery(getUnbalancedDocuments, { query: { start_date: start, end_date: end } }),
    Boolean(start && end),
  );
  const documents = answer?.data ?? NO_DOCUMENTS;
  const view = useMemo(() => unbalancedView(documents), [documents]);
  // The opening balances come as a single line, so the first match is enough. They have no voucher
  // to open, which is why their remedy is put into the status.
  const openings = documents.find(({ voucher_type }) => voucher_type === 'OB');

  const open = (row: ReportRow<UnbalancedLine>) => {
    // A group row stands for no document, so opening it does nothing.
    if (!isGroupRow(row)) openPosting({ invoice: row.invoice_id, posting: row.voucher_entry_id });
  };

  // The status goes by the number of documents and not by the total difference, because a bill
  // that balances is still listed when it posts to a missing account. The lack of the openings is
  // their difference with its sign turned: 700 too much in debit is a lack of -700, written as
  // 700.00 Cr.
  return (
    <StockVariantScreen
      title="Check Trial Balance"
      help={HELP}
      prefix="check"
      search={search}
      patch={patch}
      fields={<PeriodFields prefix="check" period={period} patch={patch} autoFocus={!search.at} />}
      findable={false}
      markable={false}
      things="documents"
      table={unbalancedColumns}
      view={view}
      sortKeys={[]}
      {...state}
      emptyText="Every document of this period balances."
      totalLabel={documentCount(view.count)}
      status={
        view.count ? (
          <>
            <StatusAlert>
              {documentCount(view.count)} {view.count === 1 ? 'does' : 'do'} not balance
            </StatusAlert>
            <span>Difference {formatReportAmount(view.totals.difference)}</span>
            {openings && <OpeningsStatus lack={-openings.difference} mended={answer?.openings} />}
          </>
        ) : (
          <span>All documents balance</span>
        )
      }
      onOpen={open}
      openLabel="Open document"
      prints={printed => [unbalancedPaper(printed, { start_date: start, end_date: end })]}
    />
  );
}

/** Says what the opening balances lack, and the one account with which they agree. */
function OpeningsStatus({ lack, mended }: { lack: number; mended: OpeningsMended | undefined }) {
  // The empty object stands in until the answer carries openings, so both parts are then undefined
  // and the plain advice at the end is shown.
  const { unbooked_opening_stock: unbooked, capital } = mended ?? {};
  const lacking = `Opening balances lack ${formatBalance(lack)}`;
  // Unbooked opening stock goes first: while there is some, no entry on capital is suggested, even
  // if the answer names one.
  if (unbooked) {
    return (
      <>
        <span>{lacking}</span>
        <OpeningStockAlert unbooked={unbooked} />
      </>
    );
  }
  if (!capital) return <span>{lacking}: enter it on the account that it belongs to (2 A)</span>;
  // The balance is signed, with credit below zero, and is the whole figure to enter, not an amount
  // to add. In the browser test the openings lack 700.00 Cr, but -1700 is offered as 1,700.00 Cr.
  const { account_id, account_name, opening_balance } = capital;
  return (
    <span>
      {lacking}. Where no other account lacks it, enter {formatBalance(opening_balance)} as opening balance of{' '}
      <OpeningLink account={account_id} balance={opening_balance}>
        {account_name}
      </OpeningLink>{' '}
      (2 A)
    </span>
  );
}

/**
 * Stands below the components that use it, which works because they read it only when they render,
 * after the module has loaded.
 */
const HELP = (
  <>
    <p>
      Finds what makes the trial balance disagree: every bill, note or voucher of the period whose debits and
      credits differ, or that posts to an account that no longer exists. Opening balances that do not agree
      show as one line.
    </p>
    <p>Enter opens the document so it can be corrected. F10 prints the list.</p>
  </>
);
