import {
  cancelEinvoice,
  cancelEwayBill,
  generateEinvoice,
  generateEwayBill,
  readTransporterName,
} from '@zarvo/native-contract/books/e-invoice/e-invoice';
import { Refusal } from '@zarvo/service/refusal';
import { type Route, route } from '@zarvo/service/routes';
import type { ReadContext } from '../area';
import { type WriteRoute, writeRoute } from '../write-route';

/** Nothing is stored: a made-up number on a real bill would be a false success. */
function refuseWithoutPortal(): never {
  throw new Refusal(503, 'The e-invoice portal is not set up.');
}

export const reads: Route<ReadContext>[] = [route(readTransporterName, refuseWithoutPortal)];

export const writes: WriteRoute[] = [
  writeRoute('generateEinvoice', generateEinvoice, refuseWithoutPortal),
  writeRoute('generateEwayBill', generateEwayBill, refuseWithoutPortal),
  writeRoute('cancelEinvoice', cancelEinvoice, refuseWithoutPortal),
  writeRoute('cancelEwayBill', cancelEwayBill, refuseWithoutPortal),
];
