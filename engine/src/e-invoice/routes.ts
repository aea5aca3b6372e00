import { signInThroughBooks } from '@zarvo/native-contract/books/e-invoice/control-sign-in';
import {
  cancelEinvoice,
  cancelEwayBill,
  generateEinvoice,
  generateEwayBill,
  readTransporterName as readTransporter,
} from '@zarvo/native-contract/books/e-invoice/e-invoice';
import {
  getEinvoiceExport,
  getEinvoiceWorksheet,
} from '@zarvo/native-contract/books/e-invoice/einvoice-export';
import { type Route, route } from '@zarvo/service/routes';
import type { ReadContext } from '../area';
import { whileFiled } from '../documents/portal-status';
import { askedPeriod } from '../figures/year-bounds';
import { errandRoute, type WriteRoute } from '../writing/write-route';
import { cancelAtPortal, cancelEwayBillAtPortal } from './cancel-filed';
import { einvoiceExport, einvoiceWorksheet } from './einvoice-export';
import { getEinvoice } from './get-einvoice';
import { getEwayBill } from './get-eway-bill';
import { readTransporterName } from './portal-answers';
import { portalRefusal } from './portal-refusal';

export const reads: Route<ReadContext>[] = [
  route(getEinvoiceExport, ({ query, context: { database } }) => ({
    data: { rows: einvoiceExport(database, askedPeriod(query)) },
  })),
  route(getEinvoiceWorksheet, ({ query, context: { database } }) => ({
    data: einvoiceWorksheet(database, askedPeriod(query)),
  })),
  route(readTransporter, async ({ parameters: { id }, context: { online } }) => {
    const { success, message, result } = await online.askPortal('readTransporter', { query: { trn_no: id } });
    if (!success) throw portalRefusal(message);
    return { name: readTransporterName(result) };
  }),
];

export const writes: WriteRoute[] = [
  errandRoute('generateEinvoice', generateEinvoice, ({ parameters: { id }, body, context }) =>
    whileFiled(context.database, id, () => getEinvoice(context, id, body?.EwbDtls)),
  ),
  errandRoute('generateEwayBill', generateEwayBill, ({ parameters: { id }, body, context }) => {
    const { ToPincode: pincode, ToPlace: place, ...transport } = body;
    const delivery = { ...(pincode !== undefined && { pincode }), ...(place !== undefined && { place }) };
    return whileFiled(context.database, id, () => getEwayBill(context, id, transport, delivery));
  }),
  errandRoute('cancelEinvoice', cancelEinvoice, ({ parameters: { id }, body, context }) =>
    whileFiled(context.database, id, () => cancelAtPortal(context, id, body)),
  ),
  errandRoute('cancelEwayBill', cancelEwayBill, ({ parameters: { id }, body, context }) =>
    whileFiled(context.database, id, () => cancelEwayBillAtPortal(context, id, body)),
  ),
  errandRoute('signInToControl', signInThroughBooks, async ({ body, context: { online } }) => {
    const account = await online.signIn(body.email, body.password);
    return () => account;
  }),
];
