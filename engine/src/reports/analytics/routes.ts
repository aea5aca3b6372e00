import {
  getBillWisePurchases,
  getBillWiseSales,
  getDailySalesDetail,
} from '@zarvo/native-contract/books/reports/analytics/bill-wise';
import {
  getDayToDayPurchases,
  getDayToDaySales,
} from '@zarvo/native-contract/books/reports/analytics/day-to-day';
import { getExtraDiscounts } from '@zarvo/native-contract/books/reports/analytics/extra-discounts';
import { getExtraOptions } from '@zarvo/native-contract/books/reports/analytics/extra-options';
import {
  getMonthlyCustomerSales,
  getMonthlyGroupSales,
  getMonthlyPurchases,
  getMonthlyReceipts,
  getMonthlyTechnicalSales,
} from '@zarvo/native-contract/books/reports/analytics/monthly';
import { getProductAnalysis } from '@zarvo/native-contract/books/reports/analytics/product-analysis';
import { type Route, route } from '@zarvo/service/routes';
import type { ReadContext } from '../../area';
import { askedPeriod } from '../../figures/year-bounds';
import { jsonReply } from '../lines/json-lines';
import { extraDiscounts } from './extra-discounts';
import { manufacturers } from './extra-options';
import { monthlyCustomerSales, monthlyReceipts } from './monthly-customers';
import { monthlyPurchases, monthlySales } from './monthly-items';
import { productAnalysis } from './product-analysis';
import { billWise, dayToDayPurchases, dayToDaySales } from './trade-bills';

const billsReply = ({ bills, series }: ReturnType<typeof billWise>) =>
  jsonReply('{"data":{"bills":[', bills, `],"series":${JSON.stringify(series)}}}`);

export const reads: Route<ReadContext>[] = [
  route(getExtraDiscounts, ({ context, query }) => ({
    data: { rows: extraDiscounts(context.database, askedPeriod(query), query) },
  })),
  route(getExtraOptions, ({ context }) => ({ data: { manufacturers: manufacturers(context.database) } })),
  route(getBillWiseSales, ({ context: { database }, query: { type, ...choice } }) =>
    billsReply(
      billWise(database, askedPeriod(choice), { ...choice, trade: 'sales', returns: type === 'returns' }),
    ),
  ),
  route(getBillWisePurchases, ({ context: { database }, query: { type, ...choice } }) =>
    billsReply(
      billWise(database, askedPeriod(choice), { ...choice, trade: 'purchases', returns: type === 'returns' }),
    ),
  ),
  route(getDailySalesDetail, ({ context: { database }, query }) =>
    billsReply(billWise(database, askedPeriod(query), { ...query, trade: 'sales', returns: false })),
  ),
  route(getDayToDaySales, ({ context: { database }, query }) => ({
    data: dayToDaySales(database, askedPeriod(query), { ...query, returns: query.type === 'R' }),
  })),
  route(getDayToDayPurchases, ({ context: { database }, query }) => ({
    data: dayToDayPurchases(database, askedPeriod(query), { ...query, returns: query.type === 'R' }),
  })),
  route(getProductAnalysis, ({ context, query }) => ({
    data: productAnalysis(context.database, askedPeriod(query), query),
  })),
  route(getMonthlyCustomerSales, ({ context, query }) => ({
    data: { rows: monthlyCustomerSales(context.database, askedPeriod(query), query) },
  })),
  route(getMonthlyTechnicalSales, ({ context, query }) => ({
    data: { rows: monthlySales(context.database, askedPeriod(query), { ...query, by: 'technical_name' }) },
  })),
  route(getMonthlyGroupSales, ({ context, query }) => ({
    data: { rows: monthlySales(context.database, askedPeriod(query), { ...query, by: 'product_name' }) },
  })),
  route(getMonthlyPurchases, ({ context, query }) => ({
    data: { rows: monthlyPurchases(context.database, askedPeriod(query), query) },
  })),
  route(getMonthlyReceipts, ({ context, query }) => ({
    data: { rows: monthlyReceipts(context.database, askedPeriod(query), query) },
  })),
];
