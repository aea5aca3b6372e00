import * as z from 'zod/mini';
import { endpoint } from '../endpoint';
import { shortText } from './checks';
import type { ControlDevice } from './stores';

/** The code of a refusal that a device gets once it has been removed from the store. */
export const DEVICE_REMOVED = 'DEVICE_REMOVED';

/** The code of a refusal of a device that the store doesn't know by this secret. */
export const DEVICE_UNKNOWN = 'DEVICE_UNKNOWN';

/** The code of a refusal while the main device, or a computer that says it is, may still be at work. */
export const MAIN_DEVICE_AT_WORK = 'MAIN_DEVICE_AT_WORK';

const label = z.object({ label: shortText(100) });

export interface NewDevice {
  device_id: string;
  label: string;
  /** Told this once and kept only as a hash. */
  device_secret: string;
}

/** Always makes a new device, also for a computer that was removed earlier. */
export const registerDevice = endpoint('POST', '/api/control/stores/:store/devices', {
  body: label,
}).answers<NewDevice>();

/** Gives the main device a new secret: its computer has lost the old one, and with it nothing else. */
export const renewDevice = endpoint(
  'POST',
  '/api/control/stores/:store/devices/:device/renew',
).answers<NewDevice>();

export const labelDevice = endpoint('POST', '/api/control/stores/:store/devices/:device/label', {
  body: label,
}).answers<ControlDevice>();

export const removeDevice = endpoint('POST', '/api/control/stores/:store/devices/:device/remove').answers();
