/*
 * Ties the contract's document calls to the functions that answer them: reads get a database, the
 * deletion gets a change and the present time. Both register reads send the asked period and types
 * through the same helpers and answer with a written reply.
 */
import { getAlteredInvoice, getInvoice, removeInvoice } from '@zarvo/native-contract/books/bills/bills';
import {
  readDocumentRegister,
  readRatedDocuments,
} from '@zarvo/native-contract/books/documents/document-register';
import { type Route, route } from '@zarvo/service/routes';
import type { ReadContext } from '../area';
import { writtenReply } from '../figures/written-json';
import { askedPeriod } from '../figures/year-bounds';
import { INVOICE_TYPES } from '../schema/document-tables';
import type { InvoiceType } from '../schema/invoice-type';
import { type WriteRoute, writeRoute } from '../writing/write-route';
import { readKeptVersion } from './kept-versions';
import { changedDocuments, documentRegister } from './register';
import { removeDocument } from './remove-document';
import { readInvoice } from './saved-invoice';

export const reads: Route<ReadContext>[] = [
  route(getInvoice, ({ parameters, context: { database } }) => readInvoice(database, parameters.id)),
  route(getAlteredInvoice, ({ parameters, context: { database } }) =>
    readKeptVersion(database, parameters.id),
  ),
  route(readDocumentRegister, ({ query, context: { database } }) => {
    // Nothing but the exact text 'true' chooses the changed documents; any other value gives the
    // ordinary register.
    const list = query.changed === 'true' ? changedDocuments : documentRegister;
    return writtenReply(list(database, { period: askedPeriod(query), types: askedTypes(query.types) }));
  }),
  route(readRatedDocuments, ({ query, context: { database } }) => {
    const choice = { period: askedPeriod(query), types: askedTypes(query.types), withRates: true };
    return writtenReply(documentRegister(database, choice));
  }),
];

export const writes: WriteRoute[] = [
  writeRoute('removeInvoice', removeInvoice, { asksPin: true }, ({ parameters, context: { change, now } }) =>
    removeDocument(change, parameters.id, now),
  ),
];

function askedTypes(types: string): readonly InvoiceType[] {
  const wanted = types.split(',');
  // An empty text gives all types, since splitting it yields one empty name that would match none.
  // Unknown names drop out, so 'SIN,XX' gives sales alone and 'XX' an empty list. The order is
  // that of INVOICE_TYPES, not of the request.
  return types ? INVOICE_TYPES.filter(type => wanted.includes(type)) : INVOICE_TYPES;
}
