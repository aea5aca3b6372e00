/*
 * Connects the endpoints of stock adjustments to the functions that list and save them. Creating
 * an entry asks for no PIN, while changing or removing a saved one does.
 */
import {
  createStockAdjustment,
  listStockAdjustments,
  removeStockAdjustment,
  updateStockAdjustment,
} from '@zarvo/native-contract/books/stock-adjustments/stock-adjustments';
import { type Route, route } from '@zarvo/service/routes';
import type { ReadContext } from '../area';
import { laidOver } from '../writing/laid-over';
import { type WriteRoute, writeRoute } from '../writing/write-route';
import { findAdjustment, listAdjustments } from './list-adjustments';
import { createAdjustment, removeAdjustment, updateAdjustment } from './save-adjustment';

export const reads: Route<ReadContext>[] = [
  route(listStockAdjustments, ({ query, context }) => ({ data: listAdjustments(context.database, query) })),
];

export const writes: WriteRoute[] = [
  writeRoute('createStockAdjustment', createStockAdjustment, { asksPin: false }, ({ body, context }) => ({
    data: createAdjustment(context.change, body),
  })),
  writeRoute(
    'updateStockAdjustment',
    updateStockAdjustment,
    { asksPin: true },
    ({ parameters: { id }, body, context }) => {
      // laid_over is no field of an adjustment, so it is split off and handed to laidOver on its
      // own.
      const { laid_over, ...typed } = body;
      // Read before the update, since afterwards the old state is gone, and it is both merged with
      // the typed fields and returned. An unknown id is refused here, before anything is written.
      const before = findAdjustment(context.database, id);
      updateAdjustment(context.change, id, laidOver(before, typed, laid_over));
      return { before };
    },
  ),
  writeRoute('removeStockAdjustment', removeStockAdjustment, { asksPin: true }, ({ parameters, context }) =>
    removeAdjustment(context.change, parameters.id),
  ),
];
