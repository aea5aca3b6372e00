import { getExtraDiscounts } from '@zarvo/native-contract/books/reports/analytics/extra-discounts';
import { type Route, route } from '@zarvo/service/routes';
import type { ReadContext } from '../../area';
import { askedPeriod } from '../../figures/year-bounds';
import { extraDiscounts } from './extra-discounts';

export const reads: Route<ReadContext>[] = [
  route(getExtraDiscounts, ({ context, query }) => ({
    data: { rows: extraDiscounts(context.database, askedPeriod(query), query) },
  })),
];
