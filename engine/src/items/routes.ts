/*
 * Binds the item endpoints of the contract to the functions and queries that answer them. Reads
 * work on the context's database and are listed apart from writes, which go through the write
 * route and state whether they ask for a PIN.
 */
import {
  mergeItems as mergeItemsEndpoint,
  previewItemMerge,
} from '@zarvo/native-contract/books/items/item-merge';
import {
  countItemBills,
  type ItemCategory,
  listBareItems as listBareItemsEndpoint,
  listCategories,
  listGstRates as listGstRatesEndpoint,
  listItemAlternatives,
  listItems as listItemsEndpoint,
} from '@zarvo/native-contract/books/items/items';
import { rows, value } from '@zarvo/service/database';
import { type Route, route } from '@zarvo/service/routes';
import type { ReadContext } from '../area';
import { jsonReply } from '../figures/written-json';
import { type WriteRoute, writeRoute } from '../writing/write-route';
import { listAlternatives } from './alternatives';
import { listGstRates } from './gst-rates';
import { listBareItems, listItems } from './list-items';
import { mergeItems, previewMerge } from './merge-items';

export const reads: Route<ReadContext>[] = [
  route(listItemsEndpoint, ({ query, context }) => {
    // Splitting an empty text gives one empty entry, which the filter drops: no groups arrive as
    // an empty list, and 'a,,b' as a and b.
    const groups = query.groups.split(',').filter(Boolean);
    return jsonReply(listItems(context.database, groups));
  }),
  route(listBareItemsEndpoint, ({ context }) => jsonReply(listBareItems(context.database))),
  // As made: several reports begin with the first.
  route(listCategories, ({ context }) =>
    rows<ItemCategory>(context.database, 'SELECT id, name FROM item_categories ORDER BY id'),
  ),
  route(listGstRatesEndpoint, ({ context }) => ({ data: listGstRates(context.database) })),
  route(countItemBills, ({ parameters, context }) => ({
    data: Number(
      value(
        context.database,
        'SELECT count(DISTINCT invoice) FROM invoice_items WHERE product_id = ?',
        parameters.id,
      ),
    ),
  })),
  route(listItemAlternatives, ({ parameters, context }) => ({
    data: listAlternatives(context.database, parameters.id),
  })),
];

/**
 * In both routes the item in the path is the one that goes and the body names the one that stays.
 * The preview gets only the database and asks for no PIN; the merge itself gets the change to
 * write through, and does ask.
 */
export const writes: WriteRoute[] = [
  writeRoute('previewItemMerge', previewItemMerge, { asksPin: false }, ({ parameters, body, context }) => ({
    data: previewMerge(context.database, { from: parameters.id, into: body.into }),
  })),
  writeRoute('mergeItems', mergeItemsEndpoint, { asksPin: true }, ({ parameters, body, context }) => ({
    data: mergeItems(context.change, { from: parameters.id, into: body.into }),
  })),
];
