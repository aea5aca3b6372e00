/*
 * Ties the contract's endpoints for item companies and technical names to the code that lists and
 * saves them. Reads work on the context's database, writes on its change. Companies go straight to
 * the general name list, while technical names pass through their own module, which adds the
 * ingredients to each.
 */
import {
  listItemCompanies,
  listTechnicalNames as listTechnicalNamesEndpoint,
  saveItemCompanies,
  saveTechnicalNames as saveTechnicalNamesEndpoint,
} from '@zarvo/native-contract/books/item-names/item-names';
import { type Route, route } from '@zarvo/service/routes';
import type { ReadContext } from '../area';
import { type WriteRoute, writeRoute } from '../writing/write-route';
import { COMPANIES, listNames, saveNames } from './name-list';
import { listTechnicalNames, saveTechnicalNames } from './technical-names';

export const reads: Route<ReadContext>[] = [
  route(listItemCompanies, ({ context }) => ({ data: listNames(context.database, COMPANIES) })),
  route(listTechnicalNamesEndpoint, ({ context }) => ({ data: listTechnicalNames(context.database) })),
];

export const writes: WriteRoute[] = [
  writeRoute('saveItemCompanies', saveItemCompanies, { asksPin: false }, ({ body, context }) =>
    saveNames(context.change, COMPANIES, body.companies),
  ),
  writeRoute('saveTechnicalNames', saveTechnicalNamesEndpoint, { asksPin: false }, ({ body, context }) =>
    saveTechnicalNames(context.change, body.technical_names),
  ),
];
