import { listRequests } from '@zarvo/native-contract/books/request-log/request-log';
import { type Route, route } from '@zarvo/service/routes';
import { neverKept, type ReadContext } from '../area';
import { pageOfRequests } from './list-requests';

export const reads: Route<ReadContext>[] = [
  // A request is in the log before it has been answered.
  neverKept(route(listRequests, ({ query, context }) => ({ data: pageOfRequests(context.database, query) }))),
];
