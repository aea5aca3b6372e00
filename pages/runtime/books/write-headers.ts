import type { StoreDevice } from '@zarvo/native-contract/bridge';
import { ACTOR_HEADER, DEVICE_ID_HEADER, REQUEST_ID_HEADER } from '@zarvo/native-contract/headers';
import { toBase64 } from '@zarvo/values/base64';
import { controlSession } from '../control/control-account';
import { hostBridge } from '../host/bridges';
import type { ActiveSession } from '../session/active-session';

/** No change of the books waits longer than this to learn the device's name. */
const DEVICE_WAIT_MS = 500;

/** Names one change of the books: sent again under the same id, it is never carried out twice. */
export function newRequestId(): string {
  const text = toBase64(crypto.getRandomValues(new Uint8Array(16)));
  return text.replaceAll('+', '-').replaceAll('/', '_').replaceAll('=', '');
}

/** Who made a change, for the request log; what isn't known is the empty text. */
interface Actor {
  user_id: string;
  email: string;
  device_id: string;
  device: string;
}

function actorHeaderValue(actor: Actor): string {
  return toBase64(new TextEncoder().encode(JSON.stringify(actor)));
}

/** `quiet` is for what changes no books, such as drafts: it has no id and waits for nothing. */
export async function writeHeaders(
  session: ActiveSession | null,
  quiet = false,
): Promise<Record<string, string>> {
  const headers: Record<string, string> = quiet ? {} : { [REQUEST_ID_HEADER]: newRequestId() };
  const device = session && (quiet ? knownDevice(session.storeId) : await deviceFor(session.storeId));

  if (session?.mode === 'connected_primary') {
    return device ? { ...headers, [DEVICE_ID_HEADER]: device.id } : headers;
  }
  const account = controlSession();
  if (!account && !device) return headers;
  const actor = {
    user_id: account?.userId ?? '',
    email: account?.email ?? '',
    device_id: device?.id ?? '',
    device: device?.label ?? '',
  };
  return { ...headers, [ACTOR_HEADER]: actorHeaderValue(actor) };
}

interface DeviceLookup {
  answer: Promise<StoreDevice | null>;
  device: StoreDevice | null;
}

/** For each store the lookup of this device, as long as its answer holds. */
const lookups = new Map<string, DeviceLookup>();

/**
 * Has this device looked up anew. One that was removed and added back is another one to its company, which refuses the
 * one before.
 */
export function forgetDevice(storeId: string): void {
  lookups.delete(storeId);
}

function lookUpDevice(storeId: string): DeviceLookup | null {
  const host = hostBridge();
  if (!host || !storeId) return null;
  const started = lookups.get(storeId);
  if (started) return started;

  const lookup: DeviceLookup = {
    device: null,
    answer: host.getDevice({ storeId }).then(
      device => {
        lookup.device = device;
        return device;
      },
      () => null,
    ),
  };
  lookups.set(storeId, lookup);
  return lookup;
}

function knownDevice(storeId: string): StoreDevice | null {
  return lookUpDevice(storeId)?.device ?? null;
}

/** This device as the store knows it; null when the host doesn't say within half a second. */
export async function deviceFor(storeId: string): Promise<StoreDevice | null> {
  const lookup = lookUpDevice(storeId);
  if (!lookup) return null;
  let timer: ReturnType<typeof setTimeout> | undefined;
  const late = new Promise<null>(resolve => {
    timer = setTimeout(resolve, DEVICE_WAIT_MS, null);
  });
  try {
    return await Promise.race([lookup.answer, late]);
  } finally {
    clearTimeout(timer);
  }
}
