/*
 * Binds the voucher contracts to the functions that answer them. Reads work on `context.database`,
 * whereas writes go through `context.change`, which the saving functions use for both their checks
 * and their changes. Creating a voucher asks for no PIN; changing or removing one does.
 */
import { readVoucherRegister } from '@zarvo/native-contract/books/vouchers/voucher-register';
import {
  createAccountingVoucher,
  findVoucherOfEntry,
  getAccountingVoucher,
  removeAccountingVoucher,
  updateAccountingVoucher,
} from '@zarvo/native-contract/books/vouchers/vouchers';
import { type Route, route } from '@zarvo/service/routes';
import type { ReadContext } from '../area';
import { writtenReply } from '../figures/written-json';
import { askedPeriod } from '../figures/year-bounds';
import { type WriteRoute, writeRoute } from '../writing/write-route';
import { readVoucher, voucherOfEntry } from './read-voucher';
import { createVouchers, removeVoucher, updateVoucher } from './save-voucher';
import { voucherRegister } from './voucher-register';

export const reads: Route<ReadContext>[] = [
  route(getAccountingVoucher, ({ parameters, context }) => readVoucher(context.database, parameters.id)),
  route(findVoucherOfEntry, ({ parameters, context }) => ({
    data: voucherOfEntry(context.database, parameters.entry),
  })),
  route(readVoucherRegister, ({ query, context: { database } }) => {
    // Splitting an empty text would give one empty kind, which no voucher has, and so an empty
    // register. An empty list lets all kinds through.
    const kinds = query.types ? query.types.split(',') : [];
    // The register comes as parts of JSON that are already written, so it goes out by
    // `writtenReply` and not as an object.
    return writtenReply(voucherRegister(database, askedPeriod(query), kinds));
  }),
];

export const writes: WriteRoute[] = [
  writeRoute('createAccountingVoucher', createAccountingVoucher, { asksPin: false }, ({ body, context }) => ({
    data: createVouchers(context.change, body),
  })),
  writeRoute(
    'updateAccountingVoucher',
    updateAccountingVoucher,
    { asksPin: true },
    ({ parameters, body, context }) => updateVoucher(context.change, parameters.id, body),
  ),
  writeRoute(
    'removeAccountingVoucher',
    removeAccountingVoucher,
    { asksPin: true },
    ({ parameters, context }) => removeVoucher(context.change, parameters.id),
  ),
];
