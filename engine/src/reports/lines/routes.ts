import { getBillLines } from '@zarvo/native-contract/books/reports/lines/bill-lines';
import {
  getPurchaseRegister,
  getRepresentativeSales,
  getSalesRegister,
} from '@zarvo/native-contract/books/reports/lines/registers';
import { type Route, route } from '@zarvo/service/routes';
import type { ReadContext } from '../../area';
import { askedPeriod } from '../../figures/year-bounds';
import { billLineStatement } from './bill-lines';
import { jsonReply } from './json-lines';
import { purchaseRegister, representativeSales, salesRegister } from './registers';

export const reads: Route<ReadContext>[] = [
  route(getBillLines, ({ context, query }) =>
    jsonReply('{"data":[', billLineStatement(context.database, askedPeriod(query), query), ']}'),
  ),
  route(getPurchaseRegister, ({ context, query }) => ({
    data: { rows: purchaseRegister(context.database, askedPeriod(query)) },
  })),
  route(getRepresentativeSales, ({ context, query }) => ({
    data: { rows: representativeSales(context.database, askedPeriod(query), query) },
  })),
  route(getSalesRegister, ({ context, query }) =>
    jsonReply('{"data":{"rows":[', salesRegister(context.database, askedPeriod(query), query), ']}}'),
  ),
];
