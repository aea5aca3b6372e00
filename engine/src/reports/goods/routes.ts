/*
 * Ties the contracts of the goods reports to the functions that answer them. Reads work on
 * context.database and mostly turn the query into a period with askedPeriod first, while the write
 * goes through context.change. The handlers hold little logic of their own, apart from the rate
 * difference, which is put together from several results.
 */
import { getPendingDeliveryNotes } from '@zarvo/native-contract/books/reports/goods/pending-delivery-notes';
import {
  getRateDifference,
  getRateDifferenceBill,
  saveAgreedPrices,
} from '@zarvo/native-contract/books/reports/goods/rate-difference';
import {
  getGodownBoard,
  getPoolMovement,
  getStockOutsidePools,
} from '@zarvo/native-contract/books/reports/goods/stock-pool-report';
import { type Route, route } from '@zarvo/service/routes';
import type { ReadContext } from '../../area';
import { askedPeriod } from '../../figures/year-bounds';
import { type WriteRoute, writeRoute } from '../../writing/write-route';
import { setAgreedPrices } from './agreed-prices';
import { godownBoard } from './godown-board';
import { billOfEitherYear, lastYearLines } from './last-year-lines';
import { stockOutsidePools } from './outside-pools';
import { pendingDeliveryNotes } from './pending-delivery-notes';
import { poolMovement } from './pool-movement';
import { inOrder, partyBalances, rateDifference } from './rate-difference';

export const reads: Route<ReadContext>[] = [
  route(getGodownBoard, ({ context, query }) => ({ data: godownBoard(context.database, query) })),
  route(getPoolMovement, ({ context, query }) => ({
    data: poolMovement(context.database, askedPeriod(query), query),
  })),
  route(getStockOutsidePools, ({ context, query }) => ({
    data: { notes: stockOutsidePools(context.database, askedPeriod(query), query.category) },
  })),
  route(getPendingDeliveryNotes, ({ context, query }) => ({
    data: { rows: pendingDeliveryNotes(context.database, askedPeriod(query), query.business_purpose) },
  })),
  route(getRateDifference, ({ context: { database }, query: { accounts, order, ...query } }) => {
    const period = askedPeriod(query);
    // rateDifference is handed over as the finder for last year's lines and called again below for
    // these books. Last year's lines have to come first: inOrder leaves date order as it gets it,
    // and its other orders keep equal keys in the order given.
    const { lines, notice } = lastYearLines(database, period, accounts, rateDifference);
    return {
      data: {
        rows: inOrder([...lines, ...rateDifference(database, period, accounts)], order),
        account_balances: partyBalances(database, period, accounts),
        notice,
      },
    };
  }),
  route(getRateDifferenceBill, ({ context: { database }, parameters }) =>
    billOfEitherYear(database, parameters.id),
  ),
];

/**
 * The write asks for no PIN.
 */
export const writes: WriteRoute[] = [
  writeRoute('saveAgreedPrices', saveAgreedPrices, { asksPin: false }, ({ body, context }) =>
    setAgreedPrices(context.change, body),
  ),
];
