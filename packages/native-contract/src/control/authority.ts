import * as z from 'zod/mini';
import type { Authority } from '../authority';
import { endpoint } from '../endpoint';
import { acknowledgedBackups, identifier } from './checks';

// Who keeps a store's books, and how that changes. Every answer is the store's authority afterwards.

const epoch = z.int();

export const readAuthority = endpoint('GET', '/api/control/stores/:store/authority').answers<Authority>();

export const renewLease = endpoint('POST', '/api/control/stores/:store/lease/renew', {
  body: z.object({ epoch }),
}).answers<Authority>();

/** The store's first main device. */
export const activatePrimary = endpoint('POST', '/api/control/stores/:store/primary/activate', {
  body: z.object({ device_id: identifier, ack_backups: acknowledgedBackups }),
}).answers<Authority>();

export const startHandoff = endpoint('POST', '/api/control/stores/:store/handoff/start', {
  body: z.object({ target_device_id: identifier, epoch }),
}).answers<Authority>();

/** The old main device has stopped editing. */
export const freezeHandoff = endpoint('POST', '/api/control/stores/:store/handoff/freeze', {
  body: z.object({ handoff_id: identifier, epoch }),
}).answers<Authority>();

/** The target takes the books over. */
export const acceptHandoff = endpoint('POST', '/api/control/stores/:store/handoff/ack', {
  body: z.object({ handoff_id: identifier, ack_backups: acknowledgedBackups }),
}).answers<Authority>();

export const cancelHandoff = endpoint('POST', '/api/control/stores/:store/handoff/cancel', {
  body: z.object({ handoff_id: identifier }),
}).answers<Authority>();

/** Takes over from a main device that is lost, without what it saved after its last backups. */
export const recoverPrimary = endpoint('POST', '/api/control/stores/:store/recovery/activate', {
  body: z.object({
    device_id: identifier,
    ack_backups: acknowledgedBackups,
    acknowledge_data_loss: z.literal(true, 'The possible loss of changes must be acknowledged.'),
  }),
}).answers<Authority>();

/** Takes in books that an older application kept. */
export const enrollStore = endpoint('POST', '/api/control/stores/:store/enroll', {
  body: z.object({ ack_backups: acknowledgedBackups, acknowledge_existing_data: z.literal(true) }),
}).answers<Authority>();
