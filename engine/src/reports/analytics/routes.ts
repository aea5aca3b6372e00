import { getExtraDiscounts } from '@zarvo/native-contract/books/reports/analytics/extra-discounts';
import { getExtraOptions } from '@zarvo/native-contract/books/reports/analytics/extra-options';
import { partyProductAnalysisApi } from '@zarvo/native-contract/books/reports/analytics/party-product-analysis';
import { type Route, route } from '@zarvo/service/routes';
import type { ReadContext } from '../../area';
import { askedPeriod } from '../../figures/year-bounds';
import { jsonReply } from '../lines/json-lines';
import { extraDiscounts } from './extra-discounts';
import { manufacturers } from './extra-options';
import { partyProducts, productParties } from './party-products';
import { priceAnalysis, supplierAnalysis } from './price-analysis';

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
];
