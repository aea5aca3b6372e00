/*
 * Binds the contracts of the financial reports to the functions that compute them, for requests
 * that only read. A handler takes the database from the context and, but for the stock basis, the
 * choices from the query. Most answers are objects under `data`; the trial balance is instead put
 * together from pieces of finished JSON, because the database writes its entries itself.
 */
import {
  getBalanceSheet,
  getProfitAndLoss,
  getStockBasis,
  getTradingAccount,
} from '@zarvo/native-contract/books/reports/financial/final-accounts';
import { getGroupedBalanceSheet } from '@zarvo/native-contract/books/reports/financial/grouped-balance-sheet';
import { getTrialBalance } from '@zarvo/native-contract/books/reports/financial/trial-balance';
import { getUnbalancedDocuments } from '@zarvo/native-contract/books/reports/financial/unbalanced-documents';
import { type Route, route } from '@zarvo/service/routes';
import type { ReadContext } from '../../area';
import { writtenReply } from '../../figures/written-json';
import { askedPeriod } from '../../figures/year-bounds';
import { stockBasis } from '../../stock-basis';
import { balanceSheet, profitAndLoss, tradingAccount } from './final-accounts';
import { groupedBalanceSheet } from './grouped-balance-sheet';
import { trialBalance } from './trial-balance';
import { mendedOpenings, unbalancedDocuments } from './unbalanced-documents';

export const reads: Route<ReadContext>[] = [
  route(getTrialBalance, ({ context, query }) =>
    writtenReply(['{"entries":', trialBalance(context.database, askedPeriod(query)), '}']),
  ),
  route(getStockBasis, ({ context }) => ({ data: stockBasis(context.database) })),
  route(getTradingAccount, ({ context, query }) => ({ data: tradingAccount(context.database, query) })),
  route(getProfitAndLoss, ({ context, query }) => ({ data: profitAndLoss(context.database, query) })),
  route(getBalanceSheet, ({ context, query }) => ({ data: balanceSheet(context.database, query) })),
  route(getGroupedBalanceSheet, ({ context, query }) => ({
    data: groupedBalanceSheet(context.database, query),
  })),
  route(getUnbalancedDocuments, ({ context, query }) => {
    // The period is worked out once, and the documents found for it are handed on:
    // `mendedOpenings` looks among them for the one of type 'OB' and answers undefined without it.
    // Its answer stands beside `data`, not within it.
    const period = askedPeriod(query);
    const data = unbalancedDocuments(context.database, period);
    return { data, openings: mendedOpenings(context.database, data) };
  }),
];
