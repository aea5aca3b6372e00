/*
 * Ties each report's address to the function that answers it. A handler takes the period from the
 * query through `askedPeriod` and passes it on with the database, and mostly with the query itself
 * as the choice of filters. Large reports come back as pieces of JSON and go out through
 * `writtenReply` without being parsed; the purchase register and the names are plain objects under
 * `data`.
 */
import { getBillLines } from '@zarvo/native-contract/books/reports/lines/bill-lines';
import {
  getPurchaseRegister,
  getRegisterNames,
  getRepresentativeSales,
  getSalesRegister,
} from '@zarvo/native-contract/books/reports/lines/registers';
import {
  getBatchSales,
  getDailyTrade,
  getDealerBills,
  getRateVerification,
} from '@zarvo/native-contract/books/reports/lines/stock-transactions';
import { type Route, route } from '@zarvo/service/routes';
import type { ReadContext } from '../../area';
import { writtenReply } from '../../figures/written-json';
import { askedPeriod } from '../../figures/year-bounds';
import { billLineStatement } from './bill-lines';
import { purchaseRegister, registerNames, representativeSales, salesRegister } from './registers';
import { batchSales, dailyTrade, dealerBills, rateVerification } from './stock-transactions';

/** No variant has anything to remark. */
const transactions = (rows: readonly string[]) =>
  writtenReply(['{"rows":[', rows.join(','), '],"notes":[]}']);

/**
 * The form of the answer depends on the function: `batchSales` and `rateVerification` give one
 * text for each row and need `transactions` to put the commas and the frame around them, while
 * `dailyTrade` and `dealerBills` already give the pieces of a whole JSON value.
 */
export const reads: Route<ReadContext>[] = [
  route(getBillLines, ({ context, query }) =>
    writtenReply(billLineStatement(context.database, askedPeriod(query), query)),
  ),
  route(getPurchaseRegister, ({ context, query }) => ({
    data: { rows: purchaseRegister(context.database, askedPeriod(query)) },
  })),
  route(getRegisterNames, ({ context }) => ({ data: registerNames(context.database) })),
  route(getRepresentativeSales, ({ context, query }) =>
    writtenReply(representativeSales(context.database, askedPeriod(query), query)),
  ),
  route(getSalesRegister, ({ context, query }) =>
    writtenReply(salesRegister(context.database, askedPeriod(query), query)),
  ),
  route(getBatchSales, ({ context, query }) =>
    transactions(batchSales(context.database, askedPeriod(query), query)),
  ),
  route(getDailyTrade, ({ context, query }) =>
    writtenReply(dailyTrade(context.database, askedPeriod(query), query)),
  ),
  route(getDealerBills, ({ context, query }) =>
    writtenReply(dealerBills(context.database, askedPeriod(query), query)),
  ),
  route(getRateVerification, ({ context, query }) =>
    transactions(rateVerification(context.database, askedPeriod(query), query)),
  ),
];
