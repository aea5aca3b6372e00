/*
 * Connects the packings endpoints to the packings list. A read goes to listPackings with the
 * request's database and wraps the result as `data`; a save hands the body's packings to
 * savePackings along with the request's change.
 */
import {
  listPackings as listPackingsEndpoint,
  savePackings as savePackingsEndpoint,
} from '@zarvo/native-contract/books/packings/packings';
import { type Route, route } from '@zarvo/service/routes';
import type { ReadContext } from '../area';
import { type WriteRoute, writeRoute } from '../writing/write-route';
import { listPackings, savePackings } from './packings';

export const reads: Route<ReadContext>[] = [
  route(listPackingsEndpoint, ({ context }) => ({ data: listPackings(context.database) })),
];

export const writes: WriteRoute[] = [
  writeRoute('savePackings', savePackingsEndpoint, { asksPin: false }, ({ body, context }) =>
    savePackings(context.change, body.packings),
  ),
];
