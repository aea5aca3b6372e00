import { getBatchWiseStock } from '@zarvo/native-contract/books/reports/stock/batch-wise-stock';
import {
  getClosingStock,
  getCostStock,
  getGstClosingStock,
} from '@zarvo/native-contract/books/reports/stock/closing-stock';
import { getClosingStockValuation } from '@zarvo/native-contract/books/reports/stock/closing-stock-valuation';
import { getFertilizerRegister } from '@zarvo/native-contract/books/reports/stock/fertilizer-register';
import {
  getDepartmentStock,
  getFertilizerStock,
} from '@zarvo/native-contract/books/reports/stock/inspected-stock';
import { getSeedStock } from '@zarvo/native-contract/books/reports/stock/seed-stock';
import { getStockBoard } from '@zarvo/native-contract/books/reports/stock/stock-board';
import { getStockLedger } from '@zarvo/native-contract/books/reports/stock/stock-ledger';
import {
  getAppendixB,
  getFormN,
  getRetailStockRegister,
  getStockRegister,
} from '@zarvo/native-contract/books/reports/stock/stock-registers';
import { getStockStatement } from '@zarvo/native-contract/books/reports/stock/stock-statement';
import { type Route, route } from '@zarvo/service/routes';
import type { ReadContext } from '../../area';
import { askedPeriod } from '../../figures/year-bounds';
import { batchWiseStock } from './batch-wise-stock';
import { closingStock, costStock, gstClosingStock } from './closing-stock';
import { closingStockValuation } from './closing-stock-valuation';
import { fertilizerRegister } from './fertilizer-register';
import { fertilizerStock } from './fertilizer-stock';
import { seedStock } from './seed-stock';
import { stockBoard } from './stock-board';
import { stockLedger } from './stock-ledger';
import { REGISTERS, stockRegister } from './stock-registers';
import { stockRows } from './stock-rows';

export const reads: Route<ReadContext>[] = [
  route(getBatchWiseStock, ({ context, query }) => ({ data: batchWiseStock(context.database, query) })),
  route(getClosingStock, ({ context, query }) => ({ data: { rows: closingStock(context.database, query) } })),
  route(getClosingStockValuation, ({ context, query }) => ({
    data: closingStockValuation(context.database, query),
  })),
  route(getCostStock, ({ context, query }) => ({ data: { rows: costStock(context.database, query) } })),
  route(getGstClosingStock, ({ context, query }) => ({
    data: { rows: gstClosingStock(context.database, query) },
  })),
  route(getStockBoard, ({ context, query }) => ({ data: stockBoard(context.database, query) })),
  route(getStockLedger, ({ context, query }) =>
    stockLedger(context.database, query.item, askedPeriod(query), query.report_type),
  ),
  route(getAppendixB, ({ context, query }) => ({
    data: { rows: stockRegister(context.database, REGISTERS.appendixB, query) },
  })),
  route(getDepartmentStock, ({ context, query }) => ({
    data: { rows: stockRows(context.database, askedPeriod(query), query) },
  })),
  route(getFertilizerRegister, ({ context, query }) => ({
    data: fertilizerRegister(context.database, askedPeriod(query), query.category),
  })),
  route(getFertilizerStock, ({ context, query }) => ({
    data: { rows: fertilizerStock(context.database, askedPeriod(query)) },
  })),
  route(getSeedStock, ({ context, query }) => ({ data: { rows: seedStock(context.database, query) } })),
  route(getFormN, ({ context, query }) => ({
    data: { rows: stockRegister(context.database, REGISTERS.formN, query) },
  })),
  route(getStockRegister, ({ context, query }) => ({
    data: { rows: stockRegister(context.database, REGISTERS.stock, query) },
  })),
  route(getRetailStockRegister, ({ context, query }) => ({
    data: { rows: stockRegister(context.database, REGISTERS.retail, query) },
  })),
  route(getStockStatement, ({ context, query }) => ({
    data: { rows: stockRows(context.database, askedPeriod(query), query) },
  })),
];
