/*
 * Connects the ledger reports to their routes. Each handler makes a period of the query, hands it
 * with the context's database to the function that works out the report, and returns the result
 * under `data`. Nothing is caught here, so a refusal thrown by a report passes on to whatever
 * called the handler.
 */
import { getAccountLedger } from '@zarvo/native-contract/books/reports/ledgers/account-ledger';
import { getAccountSummary } from '@zarvo/native-contract/books/reports/ledgers/account-summary';
import { getMultiLedger } from '@zarvo/native-contract/books/reports/ledgers/multi-ledger';
import { getCategoryLedger, getSalesLedger } from '@zarvo/native-contract/books/reports/ledgers/part-ledgers';
import { type Route, route } from '@zarvo/service/routes';
import type { ReadContext } from '../../area';
import { askedPeriod } from '../../figures/year-bounds';
import { accountLedger } from './account-ledger';
import { accountSummary } from './account-summary';
import { categoryLedger } from './category-ledger';
import { multiLedger } from './multi-ledger';
import { salesLedger } from './sales-ledger';

/**
 * The accounts of the multi ledger come as one text parted by commas: `a,b` asks for two. An empty
 * text still gives one empty id.
 */
export const reads: Route<ReadContext>[] = [
  route(getAccountLedger, ({ context, query }) => ({
    data: accountLedger(context.database, askedPeriod(query), query),
  })),
  route(getMultiLedger, ({ context, query }) => ({
    data: multiLedger(context.database, askedPeriod(query), query.accounts.split(',')),
  })),
  route(getCategoryLedger, ({ context, query }) => ({
    data: categoryLedger(context.database, askedPeriod(query), query),
  })),
  route(getSalesLedger, ({ context, query }) => ({
    data: salesLedger(context.database, askedPeriod(query), query.account),
  })),
  route(getAccountSummary, ({ context, query }) => ({
    data: accountSummary(context.database, askedPeriod(query), query.account),
  })),
];
