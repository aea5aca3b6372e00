import { readGodownStock } from '@zarvo/native-contract/books/stock-pools/stock-pools';
import { type Route, route } from '@zarvo/service/routes';
import type { ReadContext } from '../area';
import { godownStock } from './godown-stock';

export const reads: Route<ReadContext>[] = [
  route(readGodownStock, ({ query, context: { database } }) => ({
    data: godownStock(database, query.exclude_invoice),
  })),
];
