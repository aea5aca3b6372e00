import { getBatchWiseStock } from '@zarvo/native-contract/books/reports/stock/batch-wise-stock';
import {
  getClosingStock,
  getCostStock,
  getGstClosingStock,
} from '@zarvo/native-contract/books/reports/stock/closing-stock';
import { getClosingStockValuation } from '@zarvo/native-contract/books/reports/stock/closing-stock-valuation';
import { getStockBoard } from '@zarvo/native-contract/books/reports/stock/stock-board';
import { getStockLedger } from '@zarvo/native-contract/books/reports/stock/stock-ledger';
import {
  getDailyMovement,
  getSourceStatement,
} from '@zarvo/native-contract/books/reports/stock/stock-receipts';
import { getStockStatement } from '@zarvo/native-contract/books/reports/stock/stock-statement';
import { type Route, route } from '@zarvo/service/routes';
import type { ReadContext } from '../../area';
import { askedPeriod } from '../../figures/year-bounds';
import { batchWiseStock } from './batch-wise-stock';
import { closingStock, costStock, gstClosingStock } from './closing-stock';
import { closingStockValuation } from './closing-stock-valuation';
import { stockBoard } from './stock-board';
import { stockLedger } from './stock-ledger';
import { dailyMovement, sourceStatement } from './stock-receipts';
import { stockRows } from './stock-rows';

export const reads: Route<ReadContext>[] = [
  route(getBatchWiseStock, ({ context, query }) => ({ data: batchWiseStock(context.database, query) })),
  route(getClosingStock, ({ context, query }) => ({ data: { rows: closingStock(context.database, query) } })),
  route(getClosingStockValuation, ({ context, query }) => ({
    data: closingStockValuation(context.database, query),
  })),
  route(getCostStock, ({ context, query }) => ({ data: { rows: costStock(context.database, query) } })),
  route(getDailyMovement, ({ context, query }) => ({
    data: dailyMovement(context.database, askedPeriod(query), query),
  })),
  route(getGstClosingStock, ({ context, query }) => ({
    data: { rows: gstClosingStock(context.database, query) },
  })),
  route(getSourceStatement, ({ context, query }) => ({
    data: sourceStatement(context.database, askedPeriod(query), query),
  })),
  route(getStockBoard, ({ context, query }) => ({ data: stockBoard(context.database, query) })),
  route(getStockLedger, ({ context, query }) =>
    stockLedger(context.database, query.item, askedPeriod(query), query.report_type),
  ),
  route(getStockStatement, ({ context, query }) => ({
    data: { rows: stockRows(context.database, askedPeriod(query), query) },
  })),
];
