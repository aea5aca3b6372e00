import { getCompanyAnalysis } from '@zarvo/native-contract/books/reports/analytics/company-analysis';
import { getCompanyTurnover } from '@zarvo/native-contract/books/reports/analytics/company-turnover';
import { getExtraDiscounts } from '@zarvo/native-contract/books/reports/analytics/extra-discounts';
import { getExtraOptions } from '@zarvo/native-contract/books/reports/analytics/extra-options';
import { getGroupBatchSales } from '@zarvo/native-contract/books/reports/analytics/group-batch-sales';
import { partyProductAnalysisApi } from '@zarvo/native-contract/books/reports/analytics/party-product-analysis';
import { getPurchaseDiscounts } from '@zarvo/native-contract/books/reports/analytics/purchase-discounts';
import { type Route, route } from '@zarvo/service/routes';
import type { ReadContext } from '../../area';
import { askedPeriod } from '../../figures/year-bounds';
import { jsonReply } from '../lines/json-lines';
import { companyAnalysis } from './company-analysis';
import { companyTurnover } from './company-turnover';
import { extraDiscounts } from './extra-discounts';
import { manufacturers } from './extra-options';
import { groupBatchSales } from './group-batch-sales';
import { groupTurnover } from './group-turnover';
import { partyProducts, productParties } from './party-products';
import { priceAnalysis, supplierAnalysis } from './price-analysis';
import { purchaseDiscounts, unallocatedCharges } from './purchase-discounts';

export const reads: Route<ReadContext>[] = [
  route(getExtraDiscounts, ({ context, query }) => ({
    data: { rows: extraDiscounts(context.database, askedPeriod(query), query) },
  })),
  route(getExtraOptions, ({ context }) => ({ data: { manufacturers: manufacturers(context.database) } })),
  route(partyProductAnalysisApi.partyProduct, ({ context, query }) => ({
    data: { rows: partyProducts(context.database, askedPeriod(query), query) },
  })),
  route(partyProductAnalysisApi.productParty, ({ context, query }) => ({
    data: { rows: productParties(context.database, askedPeriod(query), query) },
  })),
  route(partyProductAnalysisApi.priceAnalysis, ({ context, query }) =>
    jsonReply('{"data":', [priceAnalysis(context.database, askedPeriod(query), query)], '}'),
  ),
  route(partyProductAnalysisApi.supplierAnalysis, ({ context, query }) =>
    jsonReply('{"data":', [supplierAnalysis(context.database, askedPeriod(query))], '}'),
  ),
  route(partyProductAnalysisApi.groupTurnover, ({ context, query }) => ({
    data: groupTurnover(context.database, askedPeriod(query), query),
  })),
  route(getPurchaseDiscounts, ({ context, query }) => {
    const period = askedPeriod(query);
    const charges = JSON.stringify(unallocatedCharges(context.database, period));
    const rows = purchaseDiscounts(context.database, period);
    return jsonReply('{"data":{"rows":[', rows, `],"unallocated_charges":${charges}}}`);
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
