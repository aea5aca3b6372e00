/*
 * Ties the address of each money report to the function that answers it. Each handler works out
 * the period from the query and passes on the database of its context, together with the account,
 * variant or direction where the report takes one.
 */
import { getBankBook } from '@zarvo/native-contract/books/reports/money/bank-book';
import { getCashBalanceBreakup } from '@zarvo/native-contract/books/reports/money/cash-balance-breakup';
import { getCashBook } from '@zarvo/native-contract/books/reports/money/cash-book';
import { getFourColumnDayBook } from '@zarvo/native-contract/books/reports/money/four-column-day-book';
import { getJournalBook } from '@zarvo/native-contract/books/reports/money/journal-book';
import { getReceiptsPayments } from '@zarvo/native-contract/books/reports/money/receipts-payments';
import { type Route, route } from '@zarvo/service/routes';
import type { ReadContext } from '../../area';
import { writtenReply } from '../../figures/written-json';
import { askedPeriod } from '../../figures/year-bounds';
import { bankBook } from './bank-book';
import { cashBalanceBreakup } from './cash-balance-breakup';
import { cashBook } from './cash-book';
import { fourColumnDayBook } from './four-column-day-book';
import { journalBook } from './journal-book';
import { receiptsPayments } from './receipts-payments';

/**
 * Replies come in two forms. The cash book, journal book and day book return pieces of finished
 * JSON, which have to go through writtenReply; the bank book, cash breakup and receipts return
 * plain objects, handed over under `data`. A report that changes its return type needs its route
 * changed with it.
 */
export const reads: Route<ReadContext>[] = [
  route(getCashBook, ({ context, query }) =>
    writtenReply(cashBook(context.database, askedPeriod(query), query.account)),
  ),
  route(getBankBook, ({ context, query }) => ({
    data: bankBook(context.database, askedPeriod(query), query.account),
  })),
  route(getJournalBook, ({ context, query }) =>
    writtenReply(journalBook(context.database, askedPeriod(query))),
  ),
  route(getFourColumnDayBook, ({ context, query }) =>
    writtenReply(fourColumnDayBook(context.database, askedPeriod(query), query.variant)),
  ),
  route(getCashBalanceBreakup, ({ context, query }) => ({
    data: cashBalanceBreakup(context.database, askedPeriod(query), query.account),
  })),
  route(getReceiptsPayments, ({ context, query }) => ({
    data: receiptsPayments(context.database, askedPeriod(query), query.direction),
  })),
];
