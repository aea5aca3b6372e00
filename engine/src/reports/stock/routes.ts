/*
 * Binds the contracts of the stock reports to the functions that work them out, and exports the
 * bindings as one list. A request goes to the handler of its contract, which passes on the
 * context's database and the query, after `askedPeriod` has made a period of the query where the
 * report function wants one. The answer then leaves in one of three ways: as a `data` object, as
 * rows that `writtenRows` takes from a generator, or as JSON text put together by
 * `stockWithReceipts`. Some contracts share one function and differ in the register chosen from
 * `REGISTERS`.
 */
import { getBankStock, getBankStockAtCost } from '@zarvo/native-contract/books/reports/stock/bank-stock';
import { getBatchWiseStock } from '@zarvo/native-contract/books/reports/stock/batch-wise-stock';
import {
  getClosingStock,
  getCostStock,
  getGstClosingStock,
} from '@zarvo/native-contract/books/reports/stock/closing-stock';
import { getClosingStockValuation } from '@zarvo/native-contract/books/reports/stock/closing-stock-valuation';
import { getCumulativeStock } from '@zarvo/native-contract/books/reports/stock/cumulative-stock';
import { getDailyStock } from '@zarvo/native-contract/books/reports/stock/daily-stock';
import { getExpiryRegister } from '@zarvo/native-contract/books/reports/stock/expiry-register';
import { getFertilizerRegister } from '@zarvo/native-contract/books/reports/stock/fertilizer-register';
import { getGroupAnalysis } from '@zarvo/native-contract/books/reports/stock/group-analysis';
import {
  getDepartmentStock,
  getFertilizerStock,
} from '@zarvo/native-contract/books/reports/stock/inspected-stock';
import { getNetPurchases } from '@zarvo/native-contract/books/reports/stock/net-purchases';
import { getPackingStock } from '@zarvo/native-contract/books/reports/stock/packing-stock';
import { getSeedStock } from '@zarvo/native-contract/books/reports/stock/seed-stock';
import { getStockBoard } from '@zarvo/native-contract/books/reports/stock/stock-board';
import { getStockLedger } from '@zarvo/native-contract/books/reports/stock/stock-ledger';
import {
  getDailyMovement,
  getSourceStatement,
} from '@zarvo/native-contract/books/reports/stock/stock-receipts';
import {
  getAppendixB,
  getFormN,
  getRetailStockRegister,
  getStockRegister,
} from '@zarvo/native-contract/books/reports/stock/stock-registers';
import { getStockStatement } from '@zarvo/native-contract/books/reports/stock/stock-statement';
import { getStockValues } from '@zarvo/native-contract/books/reports/stock/stock-values';
import { type Route, route } from '@zarvo/service/routes';
import type { ReadContext } from '../../area';
import { writtenReply, writtenRows } from '../../figures/written-json';
import { askedPeriod } from '../../figures/year-bounds';
import { bankStock, bankStockAtCost } from './bank-stock';
import { batchWiseStock } from './batch-wise-stock';
import { closingStock, costStock, gstClosingStock } from './closing-stock';
import { closingStockValuation } from './closing-stock-valuation';
import { cumulativeStock } from './cumulative-stock';
import { dailyStock } from './daily-stock';
import { expiryRegister } from './expiry-register';
import { fertilizerRegister } from './fertilizer-register';
import { fertilizerStock } from './fertilizer-stock';
import { groupAnalysis } from './group-analysis';
import { netPurchases } from './net-purchases';
import { seedStock } from './seed-stock';
import { stockBoard } from './stock-board';
import { stockLedger } from './stock-ledger';
import { dailyMovement, type StockWithReceipts, sourceStatement } from './stock-receipts';
import { REGISTERS, stockRegister } from './stock-registers';
import { stockRows } from './stock-rows';
import { stockValues } from './stock-values';

/**
 * The receipts come as JSON already, written by `stockReceipts`, so they are spread between the
 * other parts as they are; putting them through `JSON.stringify` as well would encode them a
 * second time. The rows are still plain objects and are written here. The receipts must together
 * make one whole JSON value, since nothing but the closing brace follows. With no rows the reply
 * begins `{"rows":[],"receipts":`, then come the receipts and `}`. `dailyMovement` and
 * `sourceStatement` both answer through this function, so a change of the keys here changes both
 * replies and must agree with both contracts.
 */
const stockWithReceipts = ({ rows, receipts }: StockWithReceipts) =>
  writtenReply(['{"rows":', JSON.stringify(rows), ',"receipts":', ...receipts, '}']);

/**
 * A report with a shape of its own hands its result over as `data`, while a plain list is put
 * under `rows`. `stockLedger` returns `data` and `meta` itself, so wrapping it again would nest
 * them. `stockRegister` and `seedStock` are generators: their queries run when they are stepped
 * through, not at the call, and an error in them comes up there too. Department stock, the stock
 * statement and packing stock run the same `stockRows` call and differ in their contracts alone.
 * `stockBoard` gets no period, since it reckons one from `as_of`, and the ledger refuses an
 * unknown item with 404.
 */
export const reads: Route<ReadContext>[] = [
  route(getBatchWiseStock, ({ context, query }) => ({ data: batchWiseStock(context.database, query) })),
  route(getClosingStock, ({ context, query }) => ({ data: { rows: closingStock(context.database, query) } })),
  route(getClosingStockValuation, ({ context, query }) => ({
    data: closingStockValuation(context.database, query),
  })),
  route(getCostStock, ({ context, query }) => ({ data: { rows: costStock(context.database, query) } })),
  route(getDailyMovement, ({ context, query }) =>
    stockWithReceipts(dailyMovement(context.database, askedPeriod(query), query)),
  ),
  route(getDailyStock, ({ context, query }) => ({
    data: { rows: dailyStock(context.database, askedPeriod(query), query) },
  })),
  route(getGstClosingStock, ({ context, query }) => ({
    data: { rows: gstClosingStock(context.database, query) },
  })),
  route(getSourceStatement, ({ context, query }) =>
    stockWithReceipts(sourceStatement(context.database, askedPeriod(query), query)),
  ),
  route(getStockBoard, ({ context, query }) => ({ data: stockBoard(context.database, query) })),
  route(getStockLedger, ({ context, query }) =>
    stockLedger(context.database, query.item, askedPeriod(query), query.report_type),
  ),
  route(getAppendixB, ({ context, query }) =>
    writtenRows(stockRegister(context.database, REGISTERS.appendixB, query)),
  ),
  route(getDepartmentStock, ({ context, query }) => ({
    data: { rows: stockRows(context.database, askedPeriod(query), query) },
  })),
  route(getFertilizerRegister, ({ context, query }) => ({
    data: fertilizerRegister(context.database, askedPeriod(query), query.category),
  })),
  route(getFertilizerStock, ({ context, query }) => ({
    data: { rows: fertilizerStock(context.database, askedPeriod(query)) },
  })),
  route(getSeedStock, ({ context, query }) => writtenRows(seedStock(context.database, query))),
  route(getFormN, ({ context, query }) =>
    writtenRows(stockRegister(context.database, REGISTERS.formN, query)),
  ),
  route(getStockRegister, ({ context, query }) =>
    writtenRows(stockRegister(context.database, REGISTERS.stock, query)),
  ),
  route(getRetailStockRegister, ({ context, query }) =>
    writtenRows(stockRegister(context.database, REGISTERS.retail, query)),
  ),
  route(getStockStatement, ({ context, query }) => ({
    data: { rows: stockRows(context.database, askedPeriod(query), query) },
  })),
  route(getBankStock, ({ context, query }) => ({ data: { rows: bankStock(context.database, query) } })),
  route(getBankStockAtCost, ({ context, query }) => ({
    data: { rows: bankStockAtCost(context.database, query) },
  })),
  route(getCumulativeStock, ({ context, query }) => ({
    data: { rows: cumulativeStock(context.database, askedPeriod(query), query) },
  })),
  route(getExpiryRegister, ({ context, query }) => ({
    data: { rows: expiryRegister(context.database, askedPeriod(query), query.category) },
  })),
  route(getGroupAnalysis, ({ context, query }) => ({
    data: groupAnalysis(context.database, askedPeriod(query), query),
  })),
  route(getNetPurchases, ({ context, query }) => ({
    data: { rows: netPurchases(context.database, askedPeriod(query), query) },
  })),
  route(getPackingStock, ({ context, query }) => ({
    data: { rows: stockRows(context.database, askedPeriod(query), query) },
  })),
  route(getStockValues, ({ context, query }) => ({
    data: { rows: stockValues(context.database, askedPeriod(query), query) },
  })),
];
