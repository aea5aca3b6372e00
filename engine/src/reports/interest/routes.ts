import { getInterestReport } from '@zarvo/native-contract/books/reports/interest/interest-report';
import { getOutstandingInterest } from '@zarvo/native-contract/books/reports/interest/outstanding-interest';
import { type Route, route } from '@zarvo/service/routes';
import type { ReadContext } from '../../area';
import { askedPeriod } from '../../figures/year-bounds';
import { interestReport } from './interest-report';
import { outstandingInterest } from './outstanding-interest';

export const reads: Route<ReadContext>[] = [
  route(getInterestReport, ({ context, query }) => {
    const { method, side, debit_rate, debit_basis, credit_rate, credit_basis, credit_days } = query;
    const debit = { rate: debit_rate, basis: debit_basis };
    const credit = { rate: credit_rate, basis: credit_basis };
    const terms =
      method === 'multiple'
        ? ({ method, side: 'both', debit, credit: debit, creditDays: 0 } as const)
        : { method, side, debit, credit, creditDays: credit_days };
    return { data: interestReport(context.database, askedPeriod(query), terms, query) };
  }),
  route(getOutstandingInterest, ({ context, query }) => ({
    data: { rows: outstandingInterest(context.database, askedPeriod(query), query) },
  })),
];
