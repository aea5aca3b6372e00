/*
 * Connects the contracts of the analytical reports to the functions that compute them. A handler
 * takes the database from the context, turns the query into a period with askedPeriod where the
 * report has one, and passes on the filters that the report accepts. Results then leave in one of
 * two ways: as plain objects under data, or, for reports that already produce JSON text, through
 * writtenReply. A function that changes from one form to the other needs its route changed with
 * it.
 */
import {
  getBillWisePurchases,
  getBillWiseSales,
  getDailySalesDetail,
} from '@zarvo/native-contract/books/reports/analytics/bill-wise';
import { getCompanyAnalysis } from '@zarvo/native-contract/books/reports/analytics/company-analysis';
import { getCompanyTurnover } from '@zarvo/native-contract/books/reports/analytics/company-turnover';
import {
  getDayToDayPurchases,
  getDayToDaySales,
} from '@zarvo/native-contract/books/reports/analytics/day-to-day';
import { getExtraDiscounts } from '@zarvo/native-contract/books/reports/analytics/extra-discounts';
import { getExtraOptions } from '@zarvo/native-contract/books/reports/analytics/extra-options';
import { getGroupBatchSales } from '@zarvo/native-contract/books/reports/analytics/group-batch-sales';
import {
  getMonthlyCustomerSales,
  getMonthlyGroupSales,
  getMonthlyPurchases,
  getMonthlyReceipts,
  getMonthlyTechnicalSales,
} from '@zarvo/native-contract/books/reports/analytics/monthly';
import { partyProductAnalysisApi } from '@zarvo/native-contract/books/reports/analytics/party-product-analysis';
import { getProductAnalysis } from '@zarvo/native-contract/books/reports/analytics/product-analysis';
import { getPurchaseDiscounts } from '@zarvo/native-contract/books/reports/analytics/purchase-discounts';
import { type Route, route } from '@zarvo/service/routes';
import type { ReadContext } from '../../area';
import { writtenReply } from '../../figures/written-json';
import { askedPeriod } from '../../figures/year-bounds';
import { companyAnalysis } from './company-analysis';
import { companyTurnover } from './company-turnover';
import { extraDiscounts } from './extra-discounts';
import { manufacturers } from './extra-options';
import { groupBatchSales } from './group-batch-sales';
import { groupTurnover } from './group-turnover';
import { monthlyCustomerSales, monthlyReceipts } from './monthly-customers';
import { monthlyPurchases, monthlySales } from './monthly-items';
import { partyProducts, productParties } from './party-products';
import { priceAnalysis, supplierAnalysis } from './price-analysis';
import { productAnalysis } from './product-analysis';
import { purchaseDiscounts, unallocatedCharges } from './purchase-discounts';
import { billWise, dayToDayPurchases, dayToDaySales } from './trade-bills';

/**
 * Several routes share one function and differ in what they add to the query. Those additions
 * stand after the spread, so a query field of the same name cannot replace them: by stays
 * technical_name or product_name, and trade stays sales or purchases. The choice of returns is
 * turned into a boolean here, from the word returns in the bill-wise reports and from R in the
 * day-to-day ones; the daily detail fixes it to false. Where a function gives a bare list of rows,
 * the route wraps it in rows; otherwise its result is already the whole of data.
 */
export const reads: Route<ReadContext>[] = [
  route(getExtraDiscounts, ({ context, query }) => ({
    data: { rows: extraDiscounts(context.database, askedPeriod(query), query) },
  })),
  route(getExtraOptions, ({ context }) => ({ data: { manufacturers: manufacturers(context.database) } })),
  route(getBillWiseSales, ({ context: { database }, query: { type, ...choice } }) =>
    writtenReply(
      billWise(database, askedPeriod(choice), { ...choice, trade: 'sales', returns: type === 'returns' }),
    ),
  ),
  route(getBillWisePurchases, ({ context: { database }, query: { type, ...choice } }) =>
    writtenReply(
      billWise(database, askedPeriod(choice), { ...choice, trade: 'purchases', returns: type === 'returns' }),
    ),
  ),
  route(getDailySalesDetail, ({ context: { database }, query }) =>
    writtenReply(billWise(database, askedPeriod(query), { ...query, trade: 'sales', returns: false })),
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
  route(partyProductAnalysisApi.partyProduct, ({ context, query }) => ({
    data: { rows: partyProducts(context.database, askedPeriod(query), query) },
  })),
  route(partyProductAnalysisApi.productParty, ({ context, query }) => ({
    data: { rows: productParties(context.database, askedPeriod(query), query) },
  })),
  route(partyProductAnalysisApi.priceAnalysis, ({ context, query }) =>
    writtenReply(priceAnalysis(context.database, askedPeriod(query), query)),
  ),
  route(partyProductAnalysisApi.supplierAnalysis, ({ context, query }) =>
    writtenReply(supplierAnalysis(context.database, askedPeriod(query))),
  ),
  route(partyProductAnalysisApi.groupTurnover, ({ context, query }) =>
    writtenReply(groupTurnover(context.database, askedPeriod(query), query)),
  ),
  route(getPurchaseDiscounts, ({ context, query }) => {
    // One period serves both queries, so the charges belong to the same span of bills as the rows.
    const period = askedPeriod(query);
    // The charges come as objects with amounts in rupees, so they are turned into text here. The
    // result brings its own square brackets, and an empty list gives [].
    const charges = JSON.stringify(unallocatedCharges(context.database, period));
    // Each row is already the text of a JSON object. Passing this list through JSON.stringify
    // would turn the rows into quoted strings.
    const rows = purchaseDiscounts(context.database, period);
    // The pieces form one object only in this order: the first opens the object and the list, the
    // last closes both. Two rows give {"rows":[{…},{…}],"unallocated_charges":[]}, and a period
    // without lines still gives valid JSON, since joining no rows leaves an empty list.
    return writtenReply(['{"rows":[', rows.join(','), `],"unallocated_charges":${charges}}`]);
  }),
  route(getCompanyAnalysis, ({ context, query }) => ({
    data: companyAnalysis(context.database, askedPeriod(query), query),
  })),
  route(getCompanyTurnover, ({ context, query }) => ({
    data: { rows: companyTurnover(context.database, askedPeriod(query), query) },
  })),
  route(getGroupBatchSales, ({ context, query }) => ({
    data: { rows: groupBatchSales(context.database, askedPeriod(query), query) },
  })),
];
