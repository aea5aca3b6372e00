import { getClosingStockValuation } from '@zarvo/native-contract/books/reports/stock/closing-stock-valuation';
import { getStockStatement } from '@zarvo/native-contract/books/reports/stock/stock-statement';
import { type Route, route } from '@zarvo/service/routes';
import type { ReadContext } from '../../area';
import { askedPeriod } from '../../figures/year-bounds';
import { closingStockValuation } from './closing-stock-valuation';
import { stockRows } from './stock-rows';

export const reads: Route<ReadContext>[] = [
  route(getClosingStockValuation, ({ context, query }) => ({
    data: closingStockValuation(context.database, query),
  })),
  route(getStockStatement, ({ context, query }) => ({
    data: { rows: stockRows(context.database, askedPeriod(query), query) },
  })),
];
