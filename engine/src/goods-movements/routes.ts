import {
  createInventoryMovement,
  listInventoryMovements,
  removeInventoryMovement,
  updateInventoryMovement,
} from '@zarvo/native-contract/books/goods-movements/inventory-movements';
import { type Route, route } from '@zarvo/service/routes';
import type { ReadContext } from '../area';
import { type WriteRoute, writeRoute } from '../writing/write-route';
import { listMovements } from './list-movements';
import { createMovement, removeMovement, updateMovement } from './save-movement';

export const reads: Route<ReadContext>[] = [
  route(listInventoryMovements, ({ query, context }) => ({ data: listMovements(context.database, query) })),
];

export const writes: WriteRoute[] = [
  writeRoute('createInventoryMovement', createInventoryMovement, ({ body, context }) => ({
    data: createMovement(context.change, body),
  })),
  writeRoute('updateInventoryMovement', updateInventoryMovement, ({ parameters, body, context }) =>
    updateMovement(context.change, parameters.id, body),
  ),
  writeRoute('removeInventoryMovement', removeInventoryMovement, ({ parameters, context }) =>
    removeMovement(context.change, parameters.id),
  ),
];
