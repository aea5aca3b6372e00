import { getExtraDiscounts } from '@zarvo/native-contract/books/reports/analytics/extra-discounts';
import { getExtraOptions } from '@zarvo/native-contract/books/reports/analytics/extra-options';
import { type Route, route } from '@zarvo/service/routes';
import type { ReadContext } from '../../area';
import { askedPeriod } from '../../figures/year-bounds';
import { extraDiscounts } from './extra-discounts';
import { manufacturers } from './extra-options';

export const reads: Route<ReadContext>[] = [
  route(getExtraDiscounts, ({ context, query }) => ({
    data: { rows: extraDiscounts(context.database, askedPeriod(query), query) },
  })),
  route(getExtraOptions, ({ context }) => ({ data: { manufacturers: manufacturers(context.database) } })),
];
