import {
  ACTOR_HEADER,
  ADMIN_UNLOCK_HEADER,
  headerOf,
  RELAY_JOB_HEADER,
} from '@zarvo/native-contract/headers';
import type { HttpRequest } from '@zarvo/service/http-message';
import { readJson } from '@zarvo/values/read-json';
import { isRecord } from '@zarvo/values/record';

/** Who asks: for the request log, and for the admin lock. */
export interface Actor {
  name: string;
  email: string;
  device: string;
  /** Two devices may have the same name. */
  deviceId: string;
  via: 'local' | 'relay';
  ip: string;
  /** The unlock of the admin PIN; it never goes into the log. */
  unlock: string;
}

const LOOPBACK = '127.0.0.1';

/** Pages of this computer and the main device's relay describe the asker differently; both are understood. */
export function readActor({ headers }: HttpRequest): Actor {
  const relayed = headerOf(headers, RELAY_JOB_HEADER) !== undefined;
  const sent = decodeActor(headerOf(headers, ACTOR_HEADER) ?? '');
  const text = (name: string) => (typeof sent[name] === 'string' ? sent[name].slice(0, 200) : '');
  return {
    name: text('name'),
    email: text('email'),
    device: text('device'),
    deviceId: text('device_id'),
    via: relayed ? 'relay' : 'local',
    ip: relayed ? text('ip') : LOOPBACK,
    unlock: relayed ? text('admin_unlock') : (headerOf(headers, ADMIN_UNLOCK_HEADER) ?? ''),
  };
}

function decodeActor(header: string): Record<string, unknown> {
  const actor = readJson(Buffer.from(header, 'base64').toString('utf8'));
  return isRecord(actor) ? actor : {};
}
