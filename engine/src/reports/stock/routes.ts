import { getStockStatement } from '@zarvo/native-contract/books/reports/stock/stock-statement';
import { type Route, route } from '@zarvo/service/routes';
import type { ReadContext } from '../../area';
import { askedPeriod } from '../../figures/year-bounds';
import { stockRows } from './stock-rows';

export const reads: Route<ReadContext>[] = [
  route(getStockStatement, ({ context, query }) => ({
    data: { rows: stockRows(context.database, askedPeriod(query), query) },
  })),
];
