import {
  createInventoryMovement,
  findReceivedBill,
  listInventoryMovements,
  removeInventoryMovement,
  updateInventoryMovement,
} from '@zarvo/native-contract/books/goods-movements/inventory-movements';
import { type Route, route } from '@zarvo/service/routes';
import type { ReadContext } from '../area';
import { laidOver } from '../writing/laid-over';
import { type WriteRoute, writeRoute } from '../writing/write-route';
import { findMovement, listMovements } from './list-movements';
import { receivedBill } from './received-bill';
import { createMovement, removeMovement, updateMovement } from './save-movement';

export const reads: Route<ReadContext>[] = [
  route(findReceivedBill, ({ query, context }) => ({ data: receivedBill(context.database, query) })),
  route(listInventoryMovements, ({ query, context }) => ({ data: listMovements(context.database, query) })),
];

export const writes: WriteRoute[] = [
  writeRoute('createInventoryMovement', createInventoryMovement, { asksPin: false }, ({ body, context }) => ({
    data: createMovement(context.change, body),
  })),
  writeRoute(
    'updateInventoryMovement',
    updateInventoryMovement,
    { asksPin: true },
    ({ parameters: { id }, body, context }) => {
      const { laid_over, ...typed } = body;
      const before = findMovement(context.database, id);
      updateMovement(context.change, id, laidOver(before, typed, laid_over));
      return { before };
    },
  ),
  writeRoute(
    'removeInventoryMovement',
    removeInventoryMovement,
    { asksPin: true },
    ({ parameters, context }) => removeMovement(context.change, parameters.id),
  ),
];
