import type { BackupRecord } from '@zarvo/native-contract/backup-record';
import {
  findMissingPages,
  type NewBackup,
  readBackup,
  readPageList,
  readPages,
  registerBackup,
  sendPages,
} from '@zarvo/native-contract/control/backups';
import type { Endpoint } from '@zarvo/native-contract/endpoint';
import { fillPath, type Query, withQuery } from '@zarvo/native-contract/request-address';
import { requestBytes } from '@zarvo/service/http-client';
import { RequestFailure } from '@zarvo/service/request-failure';

export interface DeviceAccess {
  controlUrl: string;
  storeId: string;
  ledgerId: string;
  deviceId: string;
  deviceSecret: string;
}

/** Long enough for 8 MiB over a slow line. */
const TIMEOUT_MS = 300_000;
/** Somebody may be waiting to close the application. */
const QUESTION_TIMEOUT_MS = 5_000;

/** The backups of one year at the control service, asked for with this device's own credential. */
export class ControlClient {
  readonly #access: DeviceAccess;

  constructor(access: DeviceAccess) {
    this.#access = access;
  }

  latestBackup(): Promise<BackupRecord | null> {
    return this.#findBackup('latest');
  }

  /**
   * Whoever loses the service's disk puts back an older copy of its data, and years that nobody changes any more would
   * stay without their latest backup. A service that doesn't answer is taken to have it.
   */
  stillHolds({ id }: BackupRecord): Promise<boolean> {
    return this.#findBackup(id, QUESTION_TIMEOUT_MS).then(
      found => found !== null,
      () => true,
    );
  }

  async #findBackup(backup: string, timeoutMs?: number): Promise<BackupRecord | null> {
    try {
      const query = { ledger_id: this.#access.ledgerId };
      return readRecord(await this.#call(readBackup, { parameters: { backup }, query, timeoutMs }));
    } catch (error) {
      if (error instanceof RequestFailure && error.status === 404) return null;
      throw error;
    }
  }

  missingPages(pageList: Uint8Array): Promise<Uint8Array> {
    return this.#call(findMissingPages, { body: pageList });
  }

  async sendPages(pages: Uint8Array): Promise<void> {
    await this.#call(sendPages, { body: pages });
  }

  async registerBackup(backup: NewBackup, pageList: Uint8Array): Promise<BackupRecord> {
    return readRecord(await this.#call(registerBackup, { query: { ...backup }, body: pageList }));
  }

  pageList(backupId: string): Promise<Uint8Array> {
    return this.#call(readPageList, { parameters: { backup: backupId } });
  }

  /** At most `PAGES_PER_CALL` of them. */
  readPages(digests: Uint8Array): Promise<Uint8Array> {
    return this.#call(readPages, { body: digests });
  }

  async #call(
    { method, path }: Pick<Endpoint, 'method' | 'path'>,
    call: {
      parameters?: Record<string, string>;
      query?: Query;
      body?: Uint8Array;
      timeoutMs?: number | undefined;
    },
  ): Promise<Uint8Array> {
    const address = controlAddress(this.#access, path, call.parameters);
    try {
      return await requestBytes(withQuery(address, call.query), {
        method,
        headers: deviceHeaders(this.#access),
        ...(call.body && { body: call.body }),
        timeoutMs: call.timeoutMs ?? TIMEOUT_MS,
      });
    } catch (error) {
      if (!(error instanceof RequestFailure) || error.status !== 0) throw error;
      throw new RequestFailure('The backup service cannot be reached. Check the network.', 0);
    }
  }
}

export function controlAddress(
  { controlUrl, storeId, ledgerId }: DeviceAccess,
  path: string,
  parameters: Record<string, string> = {},
): string {
  return new URL(fillPath(path, { store: storeId, ledger: ledgerId, ...parameters }), controlUrl).href;
}

export function deviceHeaders({ deviceId, deviceSecret }: DeviceAccess): Record<string, string> {
  return { 'x-zarvo-device-id': deviceId, 'x-zarvo-device-secret': deviceSecret };
}

function readRecord(bytes: Uint8Array): BackupRecord {
  return JSON.parse(new TextDecoder().decode(bytes));
}
