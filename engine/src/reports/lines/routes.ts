import { getBillLines } from '@zarvo/native-contract/books/reports/lines/bill-lines';
import { type Route, route } from '@zarvo/service/routes';
import type { ReadContext } from '../../area';
import { askedPeriod } from '../../figures/year-bounds';
import { billLineStatement } from './bill-lines';
import { jsonReply } from './json-lines';

export const reads: Route<ReadContext>[] = [
  route(getBillLines, ({ context, query }) =>
    jsonReply('{"data":[', billLineStatement(context.database, askedPeriod(query), query), ']}'),
  ),
];
