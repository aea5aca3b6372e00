import {
  createStockAdjustment,
  listStockAdjustments,
  removeStockAdjustment,
  updateStockAdjustment,
} from '@zarvo/native-contract/books/stock-adjustments/stock-adjustments';
import { type Route, route } from '@zarvo/service/routes';
import type { ReadContext } from '../area';
import { type WriteRoute, writeRoute } from '../writing/write-route';
import { listAdjustments } from './list-adjustments';
import { createAdjustment, removeAdjustment, updateAdjustment } from './save-adjustment';

export const reads: Route<ReadContext>[] = [
  route(listStockAdjustments, ({ query, context }) => ({ data: listAdjustments(context.database, query) })),
];

export const writes: WriteRoute[] = [
  writeRoute('createStockAdjustment', createStockAdjustment, ({ body, context }) => ({
    data: createAdjustment(context.change, body),
  })),
  writeRoute('updateStockAdjustment', updateStockAdjustment, ({ parameters, body, context }) =>
    updateAdjustment(context.change, parameters.id, body),
  ),
  writeRoute('removeStockAdjustment', removeStockAdjustment, ({ parameters, context }) =>
    removeAdjustment(context.change, parameters.id),
  ),
];
