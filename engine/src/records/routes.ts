/*
 * Offers the collections as one read address, whose path names the collection and whose query is
 * passed on to `listRecords`.
 */
import { listRecords as listRecordsEndpoint } from '@zarvo/native-contract/books/records/records';
import { type Route, route } from '@zarvo/service/routes';
import type { ReadContext } from '../area';
import { listRecords } from './list-records';

export const reads: Route<ReadContext>[] = [
  route(listRecordsEndpoint, ({ parameters, query, context }) => ({
    items: listRecords(context.database, parameters.collection, query),
  })),
];
