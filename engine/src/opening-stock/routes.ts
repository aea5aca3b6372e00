/*
 * Ties an item's opening lots to their two routes: the read takes the context's database, while
 * the save writes through the context's change and is declared as not asking for a PIN.
 */
import { readOpeningLots, saveOpeningLots } from '@zarvo/native-contract/books/opening-stock/opening-lots';
import { type Route, route } from '@zarvo/service/routes';
import type { ReadContext } from '../area';
import { type WriteRoute, writeRoute } from '../writing/write-route';
import { readLots } from './read-lots';
import { replaceLots } from './save-lots';

export const reads: Route<ReadContext>[] = [
  route(readOpeningLots, ({ parameters, context }) => ({ data: readLots(context.database, parameters.id) })),
];

export const writes: WriteRoute[] = [
  writeRoute('saveOpeningStock', saveOpeningLots, { asksPin: false }, ({ parameters, body, context }) =>
    replaceLots(context.change, parameters.id, body),
  ),
];
