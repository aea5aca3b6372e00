/*
 * Ties five read requests for interest reports to the functions that answer them. A handler takes
 * the period from the query, shapes the rates where the report needs terms, and passes on the
 * database of the request's context. The reports do the reading and reckoning; here the flat query
 * fields only become nested terms.
 */
import {
  getConsolidatedInterest,
  getConsolidatedLedger,
  getConsolidatedOutstanding,
} from '@zarvo/native-contract/books/reports/interest/consolidated';
import { getInterestReport } from '@zarvo/native-contract/books/reports/interest/interest-report';
import { getOutstandingInterest } from '@zarvo/native-contract/books/reports/interest/outstanding-interest';
import { type Route, route } from '@zarvo/service/routes';
import type { ReadContext } from '../../area';
import { askedPeriod } from '../../figures/year-bounds';
import { consolidatedOutstanding } from './consolidated-outstanding';
import { consolidatedInterest, consolidatedLedger } from './consolidated-statement';
import { interestReport } from './interest-report';
import { outstandingInterest } from './outstanding-interest';

export const reads: Route<ReadContext>[] = [
  route(getInterestReport, ({ context, query }) => {
    const { method, side, debit_rate, debit_basis, credit_rate, credit_basis, credit_days } = query;
    const debit = { rate: debit_rate, basis: debit_basis };
    const credit = { rate: credit_rate, basis: credit_basis };
    // The method 'multiple' works with one rate for both sides: whatever the query says of side,
    // credit rate and credit days is set aside, and the debit rate and basis stand in for credit
    // too. With 12 for debit and 9 for credit, both sides get 12.
    const terms =
      method === 'multiple'
        ? ({ method, side: 'both', debit, credit: debit, creditDays: 0 } as const)
        : { method, side, debit, credit, creditDays: credit_days };
    // The query goes along whole, since the report takes more from it than the terms.
    return { data: interestReport(context.database, askedPeriod(query), terms, query) };
  }),
  route(getConsolidatedLedger, ({ context, query }) => ({
    data: consolidatedLedger(context.database, askedPeriod(query), query.account),
  })),
  route(getConsolidatedInterest, ({ context, query }) => {
    const { account, method, side, credit_days: creditDays } = query;
    const debit = { rate: query.debit_rate, basis: query.debit_basis };
    const credit = { rate: query.credit_rate, basis: query.credit_basis };
    // Here the terms go on just as they were asked for, whatever the method; nothing is evened out
    // as it is for the single-company report above.
    const terms = { method, side, debit, credit, creditDays };
    return { data: consolidatedInterest(context.database, askedPeriod(query), account, terms) };
  }),
  route(getConsolidatedOutstanding, ({ context, query }) => ({
    data: consolidatedOutstanding(context.database, askedPeriod(query), query),
  })),
  route(getOutstandingInterest, ({ context, query }) => ({
    data: { rows: outstandingInterest(context.database, askedPeriod(query), query) },
  })),
];
