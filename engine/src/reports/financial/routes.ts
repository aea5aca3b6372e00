import { getTrialBalance } from '@zarvo/native-contract/books/reports/financial/trial-balance';
import { type Route, route } from '@zarvo/service/routes';
import type { ReadContext } from '../../area';
import { askedPeriod } from '../../figures/year-bounds';
import { trialBalance } from './trial-balance';

export const reads: Route<ReadContext>[] = [
  route(getTrialBalance, ({ context, query }) => ({
    data: { entries: trialBalance(context.database, askedPeriod(query)) },
  })),
];
