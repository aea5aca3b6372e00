import { listIssuedCheques } from '@zarvo/native-contract/books/issued-cheques/issued-cheques';
import { type Route, route } from '@zarvo/service/routes';
import type { ReadContext } from '../area';
import { issuedCheques } from './list-cheques';

export const reads: Route<ReadContext>[] = [
  route(listIssuedCheques, ({ query, context }) => ({ data: issuedCheques(context.database, query) })),
];
