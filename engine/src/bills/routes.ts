/*
 * Binds the requests about bills to the functions that answer them. A read gets the database
 * alone; a write also gets the change through which it stores, and states whether it asks for the
 * PIN. After a sale, a multi bill or a correction the answer also carries the stock that has run
 * short, worked out once the bill is stored, so a shortage is reported and does not stop the save.
 */
import {
  listBillReturns,
  listEnteredBills,
  listPriceHistory,
  listReturnBillLines,
} from '@zarvo/native-contract/books/bills/bill-lookups';
import {
  createInwardInvoice,
  createMultiInvoice,
  createOutwardInvoice,
  updateInvoice,
} from '@zarvo/native-contract/books/bills/bills';
import { type Route, route } from '@zarvo/service/routes';
import type { ReadContext } from '../area';
import { findBook } from '../documents/document-book';
import { type WriteRoute, writeRoute } from '../writing/write-route';
import { billReturns } from './bill-returns';
import { creditedReturns, enteredBills } from './entered-bills';
import { priceHistory } from './price-history';
import { returnLines } from './return-lines';
import { createBill, createMultiBill, updateBill } from './save-bill';
import { broughtStock, shortSince, shortStock } from './short-stock';

/** What a bill that is numbered here has none of. */
const NOT_RECEIVED = { invoice_number: '', posting_date: '', delivery_date: '' };

export const reads: Route<ReadContext>[] = [
  route(listReturnBillLines, ({ query, context: { database } }) => {
    // Splitting an empty string would give one product with an empty id, so nothing asked for
    // becomes an empty list.
    const products = query.products ? query.products.split(',') : [];
    return { data: returnLines(database, { ...query, products }) };
  }),
  route(listEnteredBills, ({ query, context: { database } }) => ({
    data: enteredBills(database, query),
    ...(query.paper === 'CNR' && { returns: creditedReturns(database, query) }),
  })),
  route(listBillReturns, ({ parameters, context: { database } }) => ({
    data: billReturns(database, parameters.id),
  })),
  route(listPriceHistory, ({ parameters, query, context: { database } }) => ({
    data: priceHistory(database, parameters.id, query.kind, query),
  })),
];

export const writes: WriteRoute[] = [
  writeRoute(
    'createOutwardInvoice',
    createOutwardInvoice,
    { asksPin: false },
    ({ body, context: { change, database } }) => {
      const book = findBook(database, body.document_series, ['SIN', 'PR'], body.transaction_type);
      // Spread last, the blanks win over whatever the body holds under these names.
      const invoiceID = createBill(change, book, { ...body, ...NOT_RECEIVED });
      return { data: { invoiceID }, short_stock: shortStock(database, [invoiceID]) };
    },
  ),
  writeRoute(
    'createInwardInvoice',
    createInwardInvoice,
    { asksPin: false },
    ({ body, context: { change, database } }) => ({
      invoiceID: createBill(change, findBook(database, body.document_series, ['PIN', 'SR']), body),
    }),
  ),
  writeRoute(
    'createMultiInvoice',
    createMultiInvoice,
    { asksPin: false },
    ({ parameters, body, context: { change, database } }) => {
      const invoiceIDs = createMultiBill(change, parameters.key, { ...body, ...NOT_RECEIVED });
      return { data: { invoiceIDs }, short_stock: shortStock(database, invoiceIDs) };
    },
  ),
  writeRoute('updateInvoice', updateInvoice, { asksPin: true }, ({ parameters: { id }, body, context }) => {
    const { change, database, now } = context;
    // Has to be read before the update: shortSince needs the stock as it was to tell a batch that
    // fell from one that was short already.
    const brought = broughtStock(database, id);
    updateBill(change, id, { ...body, posting_date: body.posting_date ?? '' }, now);
    // By the bill's type, at most one of the two lists has entries. If 15 of a purchase of 20 were
    // sold and it is cut to 10, its batch falls from 5 to -5 and is reported as 5 short; one that
    // stays at -5 is not.
    return { short_stock: [...shortStock(database, [id]), ...shortSince(database, brought)] };
  }),
];
