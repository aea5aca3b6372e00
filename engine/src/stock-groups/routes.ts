/*
 * Connects the endpoints of stock groups, and the one that saves a single item, to their
 * functions. Creating and updating a group answer with the group as read back from the database,
 * so the caller sees the stored form and not what was typed.
 */
import { saveItem as saveItemEndpoint } from '@zarvo/native-contract/books/items/items';
import {
  createStockGroup,
  getStockGroup,
  listStockGroups,
  removeStockGroup,
  updateStockGroup,
} from '@zarvo/native-contract/books/stock-groups/stock-groups';
import { type Route, route } from '@zarvo/service/routes';
import type { ReadContext } from '../area';
import { type WriteRoute, writeRoute } from '../writing/write-route';
import { findGroup, listGroups } from './list-groups';
import { createGroup, removeGroup, updateGroup } from './save-group';
import { saveItem } from './save-items';

export const reads: Route<ReadContext>[] = [
  route(listStockGroups, ({ context }) => ({ data: listGroups(context.database) })),
  route(getStockGroup, ({ parameters, context }) => ({ data: findGroup(context.database, parameters.id) })),
];

/**
 * Of these writes, only deleting a group asks for the PIN.
 */
export const writes: WriteRoute[] = [
  writeRoute(
    'createStockGroup',
    createStockGroup,
    { asksPin: false },
    ({ body, context: { change, database } }) => ({
      data: findGroup(database, createGroup(change, body)),
    }),
  ),
  writeRoute(
    'updateStockGroup',
    updateStockGroup,
    { asksPin: false },
    ({ parameters: { id }, body, context: { change, database } }) => {
      updateGroup(change, id, body);
      // Read after the update, so that the answer has the normalized name, the trimmed codes and
      // the new count of packings.
      return { data: findGroup(database, id) };
    },
  ),
  writeRoute('deleteStockGroup', removeStockGroup, { asksPin: true }, ({ parameters, context }) =>
    removeGroup(context.change, parameters.id),
  ),
  writeRoute('saveItem', saveItemEndpoint, { asksPin: false }, ({ parameters, body, context }) =>
    saveItem(context.change, parameters.id, body),
  ),
];
