/*
 * Ties the endpoints for accounts, their addresses, types and merges to the functions that answer
 * them. Reads get the database, while writes get a Change through which they record what they do.
 * The handlers only take requests apart and pass them on; checks such as whether an account exists
 * are made in the functions they call.
 */
import {
  createAccountAddress,
  createAddressRecord,
  updateAccountAddress,
  updateAddressRecord,
} from '@zarvo/native-contract/books/accounts/account-addresses';
import {
  mergeAccounts as mergeAccountsEndpoint,
  previewAccountMerge,
} from '@zarvo/native-contract/books/accounts/account-merge';
import { listAccountTypes, saveAccountTypeOrder } from '@zarvo/native-contract/books/accounts/account-types';
import {
  createAccount as createAccountEndpoint,
  getAccount,
  listAccounts as listAccountsEndpoint,
  updateAccount as updateAccountEndpoint,
} from '@zarvo/native-contract/books/accounts/accounts';
import { type Route, route } from '@zarvo/service/routes';
import type { ReadContext } from '../area';
import { jsonReply } from '../figures/written-json';
import { type WriteRoute, writeRoute } from '../writing/write-route';
import { findAccount, listAccounts } from './list-accounts';
import { mergeAccounts, previewMerge } from './merge-accounts';
import { createAccount, updateAccount } from './save-account';
import { createAddress, updateAddress } from './save-address';
import { listTypes, saveTypeOrder } from './type-order';

/**
 * The list and the single account arrive as finished JSON bytes, so they go through jsonReply;
 * wrapped in data like the other two, they would be written as JSON a second time.
 */
export const reads: Route<ReadContext>[] = [
  route(listAccountsEndpoint, ({ context }) => jsonReply(listAccounts(context.database))),
  route(getAccount, ({ context, parameters }) => jsonReply(findAccount(context.database, parameters.id))),
  route(listAccountTypes, ({ context }) => ({ data: listTypes(context.database) })),
  route(previewAccountMerge, ({ query, context }) => ({ data: previewMerge(context.database, query) })),
];

/**
 * Creating answers with data, while the other handlers return what their function returns. Each
 * pair of address endpoints shares one handler and one name, so both do the same. The account is
 * taken out of the body there because it is passed separately from the address fields. Only the
 * order of types and the merge ask for the PIN.
 */
export const writes: WriteRoute[] = [
  writeRoute('createAccount', createAccountEndpoint, { asksPin: false }, ({ body, context }) => ({
    data: createAccount(context.change, body),
  })),
  writeRoute('updateAccount', updateAccountEndpoint, { asksPin: false }, ({ parameters, body, context }) =>
    updateAccount(context.change, parameters.id, body),
  ),
  ...[createAccountAddress, createAddressRecord].map(endpoint =>
    writeRoute(
      'createAccountAddress',
      endpoint,
      { asksPin: false },
      ({ body: { account, ...address }, context }) => ({
        data: createAddress(context.change, account, address),
      }),
    ),
  ),
  ...[updateAccountAddress, updateAddressRecord].map(endpoint =>
    writeRoute(
      'updateAccountAddress',
      endpoint,
      { asksPin: false },
      ({ parameters, body: { account, ...address }, context }) =>
        updateAddress(context.change, parameters.id, account, address),
    ),
  ),
  writeRoute('saveAccountTypeOrder', saveAccountTypeOrder, { asksPin: true }, ({ body, context }) =>
    saveTypeOrder(context.change, body.ids),
  ),
  writeRoute('mergeAccounts', mergeAccountsEndpoint, { asksPin: true }, ({ body, context }) =>
    mergeAccounts(context.change, body),
  ),
];
