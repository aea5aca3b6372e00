/*
 * Ties the charge endpoints of the contract to the functions that do the work. The endpoints are
 * imported under other names because the functions are called the same.
 */
import {
  createCharge as createChargeEndpoint,
  listCharges as listChargesEndpoint,
  removeCharge as removeChargeEndpoint,
  updateCharge as updateChargeEndpoint,
} from '@zarvo/native-contract/books/charges/charges';
import { type Route, route } from '@zarvo/service/routes';
import type { ReadContext } from '../area';
import { type WriteRoute, writeRoute } from '../writing/write-route';
import { createCharge, listCharges, removeCharge, updateCharge } from './charges';

export const reads: Route<ReadContext>[] = [
  route(listChargesEndpoint, ({ context }) => ({ items: listCharges(context.database) })),
];

/**
 * All three ask for the PIN. Creating answers with the new id under `data`, which the caller needs
 * to address the charge later; changing and deleting return nothing.
 */
export const writes: WriteRoute[] = [
  writeRoute('createCharge', createChargeEndpoint, { asksPin: true }, ({ body, context }) => ({
    data: createCharge(context.change, body),
  })),
  writeRoute('updateCharge', updateChargeEndpoint, { asksPin: true }, ({ parameters, body, context }) =>
    updateCharge(context.change, parameters.id, body),
  ),
  writeRoute('removeCharge', removeChargeEndpoint, { asksPin: true }, ({ parameters, context }) =>
    removeCharge(context.change, parameters.id),
  ),
];
