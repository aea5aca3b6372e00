/*
 * Ties the contracts for linked books and consolidated accounts to the functions that do the work.
 * A read gets the open database from its context, a write gets the Change through which it alters
 * the books. Ids come from the parameters of the path and new values from the body. The functions
 * hold the rules themselves; the routes pass arguments on and shape the answer.
 */
import * as databases from '@zarvo/native-contract/books/linked-companies/company-databases';
import * as accounts from '@zarvo/native-contract/books/linked-companies/consolidated-accounts';
import { type Route, route } from '@zarvo/service/routes';
import type { ReadContext } from '../area';
import { type WriteRoute, writeRoute } from '../writing/write-route';
import {
  createCompanyDatabase,
  listCompanyBooks,
  listCompanyDatabases,
  listDatabaseAccounts,
  removeCompanyDatabase,
  updateCompanyDatabase,
} from './company-databases';
import {
  createConsolidatedAccount,
  listConsolidatedAccounts,
  removeConsolidatedAccount,
  updateConsolidatedAccount,
} from './consolidated-accounts';

/**
 * Each result is wrapped in data, the form in which callers receive it. Nothing here is given a
 * Change, so a function that has to write belongs in the list below.
 */
export const reads: Route<ReadContext>[] = [
  route(databases.listCompanyBooks, ({ context }) => ({ data: listCompanyBooks(context.database) })),
  route(databases.listCompanyDatabases, ({ context }) => ({
    data: listCompanyDatabases(context.database),
  })),
  route(databases.listDatabaseAccounts, ({ parameters, context }) => ({
    data: listDatabaseAccounts(context.database, parameters.id),
  })),
  route(accounts.listConsolidatedAccounts, ({ context }) => ({
    data: listConsolidatedAccounts(context.database),
  })),
];

/**
 * Both deletions set asksPin, creating and updating don't. A create wraps what its function
 * returns in data, from which the caller takes the new id; the others hand on their function's
 * result as it is.
 */
export const writes: WriteRoute[] = [
  writeRoute(
    'createCompanyDatabase',
    databases.createCompanyDatabase,
    { asksPin: false },
    ({ body, context }) => ({
      data: createCompanyDatabase(context.change, body),
    }),
  ),
  writeRoute(
    'updateCompanyDatabase',
    databases.updateCompanyDatabase,
    { asksPin: false },
    ({ parameters, body, context }) => updateCompanyDatabase(context.change, parameters.id, body),
  ),
  writeRoute(
    'deleteCompanyDatabase',
    databases.deleteCompanyDatabase,
    { asksPin: true },
    ({ parameters, context }) => removeCompanyDatabase(context.change, parameters.id),
  ),
  writeRoute(
    'createConsolidatedAccount',
    accounts.createConsolidatedAccount,
    { asksPin: false },
    ({ body, context }) => ({
      data: createConsolidatedAccount(context.change, body),
    }),
  ),
  writeRoute(
    'updateConsolidatedAccount',
    accounts.updateConsolidatedAccount,
    { asksPin: false },
    ({ parameters, body, context }) => updateConsolidatedAccount(context.change, parameters.id, body),
  ),
  writeRoute(
    'deleteConsolidatedAccount',
    accounts.deleteConsolidatedAccount,
    { asksPin: true },
    ({ parameters, context }) => removeConsolidatedAccount(context.change, parameters.id),
  ),
];
