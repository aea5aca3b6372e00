import { getTrialBalance } from '@zarvo/native-contract/books/reports/trial-balance';
import { type Route, route } from '@zarvo/service/routes';
import type { ReadContext } from '../../area';
import { trialBalance } from './trial-balance';

export const reads: Route<ReadContext>[] = [
  route(getTrialBalance, ({ context, query }) => ({
    data: { entries: trialBalance(context.database, { start: query.start_date, end: query.end_date }) },
  })),
];
