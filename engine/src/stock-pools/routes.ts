/*
 * Ties the endpoints for godowns, allocations, transfers and register pages to the functions that
 * do the work. Reads take the database and only wrap the result in `data`; writes go through the
 * `Change` of their context. Creating and updating share one save function, which tells the two
 * apart by whether it gets an id.
 */
import {
  createGodown,
  createStockAllocation,
  createStockTransfer,
  listGodowns as listGodownsEndpoint,
  listStockSources,
  listStockTransfers,
  readGodownStock,
  removeGodown as removeGodownEndpoint,
  removeStockAllocation,
  removeStockTransfer,
  saveRegisterPage,
  updateGodown,
  updateStockAllocation,
  updateStockTransfer,
} from '@zarvo/native-contract/books/stock-pools/stock-pools';
import { type Route, route } from '@zarvo/service/routes';
import type { ReadContext } from '../area';
import { laidOver } from '../writing/laid-over';
import { type WriteRoute, writeRoute } from '../writing/write-route';
import { saveAllocation } from './allocations';
import { godownStock } from './godown-stock';
import { listGodowns, removeGodown, saveGodown } from './godowns';
import { stockEntries } from './stock-entries';
import { findTransfer, listTransfers, saveTransfer } from './transfers';

export const reads: Route<ReadContext>[] = [
  route(listGodownsEndpoint, ({ context }) => ({ data: listGodowns(context.database) })),
  route(readGodownStock, ({ query, context }) => ({
    data: godownStock(context.database, query.exclude_invoice),
  })),
  route(listStockSources, ({ query, context }) => ({ data: stockEntries(context.database, query.product) })),
  route(listStockTransfers, ({ query, context }) => ({
    data: listTransfers(context.database, query.product),
  })),
];

/**
 * New records need no PIN. Changing or removing an allocation or a transfer asks for it, whereas a
 * godown can be renamed without one and only its removal asks.
 */
export const writes: WriteRoute[] = [
  writeRoute('createGodown', createGodown, { asksPin: false }, ({ body, context }) => ({
    data: saveGodown(context.change, body),
  })),
  writeRoute('updateGodown', updateGodown, { asksPin: false }, ({ parameters, body, context }) => ({
    data: saveGodown(context.change, body, parameters.id),
  })),
  writeRoute('removeGodown', removeGodownEndpoint, { asksPin: true }, ({ parameters, context }) =>
    removeGodown(context.change, parameters.id),
  ),
  writeRoute('createStockAllocation', createStockAllocation, { asksPin: false }, ({ body, context }) => ({
    data: saveAllocation(context.change, body),
  })),
  writeRoute(
    'updateStockAllocation',
    updateStockAllocation,
    { asksPin: true },
    ({ parameters, body, context }) => ({
      data: saveAllocation(context.change, body, parameters.id),
    }),
  ),
  writeRoute('removeStockAllocation', removeStockAllocation, { asksPin: true }, ({ parameters, context }) =>
    context.change.delete('inventory_stock_allocations', parameters.id),
  ),
  writeRoute('createStockTransfer', createStockTransfer, { asksPin: false }, ({ body, context }) => ({
    data: saveTransfer(context.change, body),
  })),
  writeRoute(
    'updateStockTransfer',
    updateStockTransfer,
    { asksPin: true },
    ({ parameters: { id }, body, context }) => {
      // `laid_over` has to come out of the body here, because `saveTransfer` spreads all the
      // fields it gets into the row to be stored.
      const { laid_over, ...typed } = body;
      // Read before the save, as afterwards the old values would be gone; the answer carries them
      // next to the new ones. An id that isn't there ends the request here, before anything is
      // written.
      const before = findTransfer(context.database, id);
      return { data: saveTransfer(context.change, laidOver(before, typed, laid_over), id), before };
    },
  ),
  writeRoute('removeStockTransfer', removeStockTransfer, { asksPin: true }, ({ parameters, context }) =>
    context.change.delete('inventory_stock_transfers', parameters.id),
  ),
  writeRoute('saveRegisterPage', saveRegisterPage, { asksPin: false }, ({ parameters, body, context }) => {
    const { register_page, register_sequence } = body;
    // A sequence that wasn't sent stays out of the update, so saving just the page leaves the
    // stored sequence alone. The page itself is written each time, and an empty one clears it.
    const sequence = register_sequence === undefined ? {} : { register_sequence };
    context.change.update('stock', parameters.id, { register_page: register_page.trim(), ...sequence });
  }),
];
