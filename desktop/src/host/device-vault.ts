import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { StoreDevice } from '@zarvo/native-contract/bridge';
import type { NewDevice } from '@zarvo/native-contract/control/devices';
import { move } from '@zarvo/service/held-files';
import { isMissingFile, writeFileSafely } from '@zarvo/service/safe-file';
import { SerialQueue } from '@zarvo/service/serial-queue';
import { KeyDelayed } from '../platform/key-places';
import type { Secrets } from '../platform/platform';

/** What this computer proves itself with to one store. */
export interface DeviceCredential extends StoreDevice {
  secret: string;
}

const UNREADABLE =
  'Device identity could not be opened. If this computer has just asked for a password, start Zarvo again and give it. Otherwise go on: this device is set up anew, which takes a minute at most, and your books stay as they are.';

/** Keeps the device identities of this computer, one for each store, encrypted by the operating system. */
export class DeviceVault {
  /** Why the identities that this computer had are not there; empty when they are. */
  problem = '';
  readonly #file: string;
  readonly #secrets: Secrets;
  readonly #registrations = new SerialQueue();
  #credentials = new Map<string, DeviceCredential>();

  constructor(folder: string, secrets: Secrets) {
    this.#file = join(folder, 'devices.vault');
    this.#secrets = secrets;
  }

  async open(): Promise<void> {
    try {
      const text = await this.#secrets.decrypt(await readFile(this.#file));
      this.#credentials = new Map(Object.entries(JSON.parse(text)));
    } catch (error) {
      if (isMissingFile(error)) return;
      if (error instanceof KeyDelayed) throw error;
      this.problem = UNREADABLE;
    }
  }

  get(storeId: string): DeviceCredential | null {
    return this.#credentials.get(storeId) ?? null;
  }

  /** Answers the device that this computer is to the store, having it made when there is none that still holds. */
  register(
    storeId: string,
    isOver: (known: DeviceCredential) => boolean,
    request: () => Promise<NewDevice>,
  ): Promise<DeviceCredential> {
    return this.#registrations.run(async () => {
      const known = this.get(storeId);
      if (known && !isOver(known)) return known;
      // The service tells the secret only once, so it must be certain beforehand that it can be kept.
      await this.#save('Secure credential storage is required');
      const made = await request();
      const credential = { id: made.device_id, label: made.label, secret: made.device_secret };
      this.#credentials.set(storeId, credential);
      try {
        await this.#save('Secure operating-system credential storage is unavailable');
      } catch (error) {
        if (known) this.#credentials.set(storeId, known);
        else this.#credentials.delete(storeId);
        throw error;
      }
      return credential;
    });
  }

  async #save(unavailable: string): Promise<void> {
    const text = JSON.stringify(Object.fromEntries(this.#credentials));
    const encrypted = await this.#secrets.encrypt(text).catch(() => null);
    if (!encrypted) throw new Error(unavailable);
    // The unreadable file stays: the system may still find its key one day.
    if (this.problem) await move(this.#file, `${this.#file}.unreadable`);
    this.problem = '';
    await writeFileSafely(this.#file, encrypted);
  }
}
