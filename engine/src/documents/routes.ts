import { getAlteredInvoice, getInvoice, removeInvoice } from '@zarvo/native-contract/books/bills/bills';
import { readDocumentRegister } from '@zarvo/native-contract/books/documents/document-register';
import { textAnswer } from '@zarvo/service/http-message';
import { Reply, type Route, route } from '@zarvo/service/routes';
import type { ReadContext } from '../area';
import { askedPeriod } from '../figures/year-bounds';
import { INVOICE_TYPES } from '../schema/document-tables';
import { type WriteRoute, writeRoute } from '../write-route';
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
    const wanted = query.types.split(',');
    const types = query.types ? INVOICE_TYPES.filter(type => wanted.includes(type)) : INVOICE_TYPES;
    const list = query.changed === 'true' ? changedDocuments : documentRegister;
    const rows = list(database, askedPeriod(query), types).join(',');
    return new Reply(textAnswer(200, 'application/json; charset=utf-8', `{"data":[${rows}]}`));
  }),
];

export const writes: WriteRoute[] = [
  writeRoute('removeInvoice', removeInvoice, ({ parameters, context: { change, now } }) =>
    removeDocument(change, parameters.id, now),
  ),
];
