import type { Authority, HeardAuthority } from '@zarvo/native-contract/authority';
import { DEVICE_REMOVED } from '@zarvo/native-contract/control/devices';
import * as runtime from '@zarvo/native-contract/runtime';
import { RequestFailure } from '@zarvo/service/request-failure';
import type { NativeHost } from './native-host';

// What the controller asks of the engine that its host runs.

/** Settles once no save is under way; none follow. */
export async function freezeEngine(host: NativeHost): Promise<void> {
  await host.local(runtime.freezeBooks.path, { method: runtime.freezeBooks.method });
}

export function readEngineStatus(host: NativeHost): Promise<runtime.RuntimeStatus> {
  return host.local(runtime.readRuntimeStatus.path);
}

/** An engine that can't be told now is told at the next beat. */
export async function tellEngine(host: NativeHost, heard: HeardAuthority): Promise<void> {
  const { method, path } = runtime.tellAuthority;
  await host.local(path, { method, body: heard }).catch(() => undefined);
}

/** What an engine must know of the service's answer. */
export function authorityHeard({ epoch, primary_device_id, without_backup }: Authority): HeardAuthority {
  return { authority: { epoch, primary_device_id, without_backup } };
}

/** What an engine must know of a failed question; a service that can't be reached says nothing about who may write. */
export function refusalHeard(error: unknown): HeardAuthority | null {
  if (!(error instanceof RequestFailure) || ![401, 403].includes(error.status)) return null;
  return { refused: error.reason === DEVICE_REMOVED ? 'removed' : 'refused' };
}
