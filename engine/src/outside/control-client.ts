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
import { DEVICE_ID_HEADER, DEVICE_SECRET_HEADER } from '@zarvo/native-contract/headers';
import { fillPath, type Query, withQuery } from '@zarvo/native-contract/request-address';
import { requestBytes } from '@zarvo/service/http-client';
import { RequestFailure } from '@zarvo/service/request-failure';
import { isOwnAddress } from '@zarvo/values/own-address';

export interface DeviceAccess {
  controlUrl: string;
  storeId: string;
  ledgerId: string;
  deviceId: string;
  deviceSecret: string;
}

const WAITS = {
  /** Long enough for 8 MiB over a slow line. */
  timeoutMs: 300_000,
  /** A slow line brings something all the time, a dead one nothing. */
  quietMs: 20_000,
  /** The first thing asked. Somebody may be waiting to close the application. */
  questionMs: 10_000,
};

/** The backups of one year at the control service, asked for with this device's own credential. */
export class ControlClient {
  readonly #access: DeviceAccess;
  readonly #waits: typeof WAITS;

  constructor(access: DeviceAccess, waits = WAITS) {
    this.#access = access;
    this.#waits = waits;
  }

  async latestBackup(): Promise<BackupRecord | null> {
    try {
      const parameters = { backup: 'latest' };
      const query = { ledger_id: this.#access.ledgerId };
      const waits = { timeoutMs: this.#waits.questionMs };
      return readRecord(await this.#call(readBackup, { parameters, query, waits }));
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
    // The service puts the whole file together before it answers.
    const waits = { timeoutMs: this.#waits.timeoutMs };
    return readRecord(await this.#call(registerBackup, { query: { ...backup }, body: pageList, waits }));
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
      waits?: { timeoutMs: number; quietMs?: number };
    },
  ): Promise<Uint8Array> {
    const address = controlAddress(this.#access, path, call.parameters);
    const { timeoutMs, quietMs } = this.#waits;
    try {
      return await requestBytes(withQuery(address, call.query), {
        method,
        headers: deviceHeaders(this.#access),
        ...(call.body && { body: call.body }),
        ...(call.waits ?? { timeoutMs, quietMs }),
      });
    } catch (error) {
      if (!(error instanceof RequestFailure) || error.status !== 0) throw error;
      throw new RequestFailure(unreachable(this.#access), 0);
    }
  }
}

/** A shop without a server has the service on this very computer, where no network stands in between. */
export function unreachable({ controlUrl }: Pick<DeviceAccess, 'controlUrl'>): string {
  return isOwnAddress(controlUrl)
    ? "Zarvo's service on this computer doesn't answer. If it stays so, start Zarvo again."
    : "Zarvo's service can't be reached. Check the internet connection.";
}

export function controlAddress(
  { controlUrl, storeId, ledgerId }: DeviceAccess,
  path: string,
  parameters: Record<string, string> = {},
): string {
  return new URL(fillPath(path, { store: storeId, ledger: ledgerId, ...parameters }), controlUrl).href;
}

export function deviceHeaders({ deviceId, deviceSecret }: DeviceAccess): Record<string, string> {
  return { [DEVICE_ID_HEADER]: deviceId, [DEVICE_SECRET_HEADER]: deviceSecret };
}

function readRecord(bytes: Uint8Array): BackupRecord {
  return JSON.parse(new TextDecoder().decode(bytes));
}
