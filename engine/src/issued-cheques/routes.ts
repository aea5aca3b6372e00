/*
 * Binds the endpoints for issued cheques to the code that does the work. The one read passes its
 * query on as filters; each write hands the `Change` of its request, the id from the path where
 * there is one, and the body to one function. The endpoints are imported under other names because
 * they are called like those functions.
 */
import {
  cancelCheque as cancelEndpoint,
  clearCheque as clearEndpoint,
  editCheque as editEndpoint,
  issueCheque as issueEndpoint,
  reopenCheque as reopenEndpoint,
} from '@zarvo/native-contract/books/issued-cheques/cheque-changes';
import { listIssuedCheques } from '@zarvo/native-contract/books/issued-cheques/issued-cheques';
import { type Route, route } from '@zarvo/service/routes';
import type { ReadContext } from '../area';
import { type WriteRoute, writeRoute } from '../writing/write-route';
import { cancelCheque, clearCheque, editCheque, issueCheque, reopenCheque } from './change-cheque';
import { listedCheques } from './list-cheques';

export const reads: Route<ReadContext>[] = [
  route(listIssuedCheques, ({ query, context }) => ({ data: listedCheques(context.database, query) })),
];

/**
 * No route asks for the admin PIN by itself. Reopening a cheque with a posted payment is still
 * refused without it once a PIN is set.
 */
export const writes: WriteRoute[] = [
  writeRoute('issueCheque', issueEndpoint, { asksPin: false }, ({ body, context }) =>
    issueCheque(context.change, body),
  ),
  writeRoute('editCheque', editEndpoint, { asksPin: false }, ({ parameters, body, context }) =>
    editCheque(context.change, parameters.id, body),
  ),
  writeRoute('clearCheque', clearEndpoint, { asksPin: false }, ({ parameters, body, context }) =>
    clearCheque(context.change, parameters.id, body),
  ),
  writeRoute('cancelCheque', cancelEndpoint, { asksPin: false }, ({ parameters, body, context }) =>
    cancelCheque(context.change, parameters.id, body.cancelled_date),
  ),
  writeRoute('reopenCheque', reopenEndpoint, { asksPin: false }, ({ parameters, context }) =>
    reopenCheque(context.change, parameters.id),
  ),
];
