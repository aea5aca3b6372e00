/*
 * Binds the contract's account group endpoints to the functions that do the work. A read takes the
 * database from its context, while a write takes the change and hands on the checked-in body or
 * the id from the address.
 */
import {
  createAccountGroup,
  listAccountGroups,
  removeAccountGroup,
  saveAccountGrouping,
  updateAccountGroup,
} from '@zarvo/native-contract/books/account-groups/account-groups';
import { type Route, route } from '@zarvo/service/routes';
import type { ReadContext } from '../area';
import { type WriteRoute, writeRoute } from '../writing/write-route';
import { createGroup, groupAccounts, listGroups, removeGroup, updateGroup } from './groups';

export const reads: Route<ReadContext>[] = [
  route(listAccountGroups, ({ context }) => ({ data: listGroups(context.database) })),
];

/**
 * Removing a group and regrouping accounts ask for the PIN; creating and updating don't. Creation
 * answers with the new id, which a caller needs to address the group later.
 */
export const writes: WriteRoute[] = [
  writeRoute('createAccountGroup', createAccountGroup, { asksPin: false }, ({ body, context }) => ({
    data: createGroup(context.change, body),
  })),
  writeRoute('updateAccountGroup', updateAccountGroup, { asksPin: false }, ({ parameters, body, context }) =>
    updateGroup(context.change, parameters.id, body),
  ),
  writeRoute('removeAccountGroup', removeAccountGroup, { asksPin: true }, ({ parameters, context }) =>
    removeGroup(context.change, parameters.id),
  ),
  writeRoute('saveAccountGrouping', saveAccountGrouping, { asksPin: true }, ({ body, context }) =>
    groupAccounts(context.change, body.accounts),
  ),
];
