/*
 * Connects the addresses for e-invoices and e-way bills with the functions that do the work. Reads
 * answer from the database or, for a transporter's name, from the portal. A write is an errand:
 * its async function does the work first, and then returns a function that gives the answer.
 * Errands about a bill do their work inside `whileFiled` under the bill's id, while the sign-in
 * goes straight to `online`. Only the two cancellations ask for the PIN.
 */
import { signInThroughBooks } from '@zarvo/native-contract/books/e-invoice/control-sign-in';
import {
  cancelEinvoice,
  cancelEwayBill,
  generateEinvoice,
  generateEwayBill,
  readTransporterName as readTransporter,
  settleFiled,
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
import { readIrnDetails } from './kept-answers';
import { readTransporterName } from './portal-answers';
import { portalNotice } from './portal-notice';
import { portalRefusal } from './portal-refusal';
import { settleAsked } from './settle-asked';

export const reads: Route<ReadContext>[] = [
  route(getEinvoiceExport, ({ query, context: { database } }) => ({
    data: { rows: einvoiceExport(database, askedPeriod(query)) },
  })),
  route(getEinvoiceWorksheet, ({ query, context: { database } }) => ({
    data: einvoiceWorksheet(database, askedPeriod(query)),
  })),
  route(readTransporter, async ({ parameters: { id }, context: { online } }) => {
    // A refusal comes back as an ordinary answer with `success` false, so it has to be thrown here
    // to reach the caller as an error.
    const { success, message, result } = await online.askPortal('readTransporter', { query: { trn_no: id } });
    if (!success) throw portalRefusal(message);
    return { name: readTransporterName(result) };
  }),
];

export const writes: WriteRoute[] = [
  errandRoute(
    'generateEinvoice',
    generateEinvoice,
    { asksPin: false },
    async ({ parameters: { id }, body, context }) => {
      const { EwbDtls: transport, ToPincode: pincode } = body ?? {};
      const { database, now } = context;
      const refusal = await whileFiled(database, id, () => getEinvoice(context, id, { transport, pincode }));
      // The details are read once `getEinvoice` has ended, so the notice sees what it has saved. A
      // refusal that it returned goes before any notice.
      return () => refusal ?? portalNotice(readIrnDetails(database, id), now, transport);
    },
  ),
  errandRoute(
    'generateEwayBill',
    generateEwayBill,
    { asksPin: false },
    async ({ parameters: { id }, body, context }) => {
      // All that isn't pincode or place counts as transport, so a field added to the body lands
      // there by itself.
      const { ToPincode: pincode, ToPlace: place, ...transport } = body;
      // A field that wasn't sent is left out, not set to undefined: with a pincode alone,
      // `delivery` has that one key.
      const delivery = { ...(pincode !== undefined && { pincode }), ...(place !== undefined && { place }) };
      const { database, now } = context;
      await whileFiled(database, id, () => getEwayBill(context, id, transport, delivery));
      return () => portalNotice(readIrnDetails(database, id), now, transport);
    },
  ),
  errandRoute(
    'settleFiled',
    settleFiled,
    { asksPin: false },
    async ({ parameters: { id }, body, context }) => {
      // `forgets` matters only where the portal can't be asked for this company any more: the open
      // question is then dropped, and not refused with 409.
      await whileFiled(context.database, id, () => settleAsked(context, id, body.forgets));
      return () => undefined;
    },
  ),
  errandRoute(
    'cancelEinvoice',
    cancelEinvoice,
    { asksPin: true },
    async ({ parameters: { id }, body, context }) => {
      await whileFiled(context.database, id, () => cancelAtPortal(context, id, body));
      return () => undefined;
    },
  ),
  errandRoute(
    'cancelEwayBill',
    cancelEwayBill,
    { asksPin: true },
    async ({ parameters: { id }, body, context }) => {
      await whileFiled(context.database, id, () => cancelEwayBillAtPortal(context, id, body));
      return () => undefined;
    },
  ),
  errandRoute(
    'signInToControl',
    signInThroughBooks,
    { asksPin: false },
    async ({ body, context: { online } }) => {
      const account = await online.signIn(body.email, body.password);
      return () => account;
    },
  ),
];
