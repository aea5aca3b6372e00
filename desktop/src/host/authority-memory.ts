/*
 * Remembers one authority per store, in memory and in a single JSON file. The file is read at
 * first need, and reads and writes go through one queue, so each sees the finished result of the
 * one before. A damaged file makes `read` fail, while `write` sets it aside and starts anew.
 */
import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { RememberedAuthority } from '@zarvo/native-contract/authority';
import { move } from '@zarvo/service/held-files';
import { isMissingFile, writeFileSafely } from '@zarvo/service/safe-file';
import { SerialQueue } from '@zarvo/service/serial-queue';
import { messageOf } from '@zarvo/values/message-of';

type Authorities = Record<string, RememberedAuthority>;

/** Keeps the last authority seen for each store, so that the main device opens its books without the network. */
export class AuthorityMemory {
  readonly #file: string;
  /**
   * Without the queue, two writes for different stores could start from the same record, and the
   * later would drop the other's entry.
   */
  readonly #queue = new SerialQueue();
  #known: Authorities | null = null;

  constructor(folder: string) {
    this.#file = join(folder, 'authority.json');
  }

  read(storeId: string): Promise<RememberedAuthority | null> {
    return this.#queue.run(async () => {
      // A failed load leaves `#known` null, so the next read tries the file again.
      this.#known ??= await this.#load();
      return this.#known[storeId] ?? null;
    });
  }

  write(storeId: string, { epoch, primary_device_id, status }: RememberedAuthority): Promise<void> {
    return this.#queue.run(async () => {
      const known = this.#known ?? (await this.#load().catch(error => this.#setAside(error)));
      this.#known = known;
      // Naming the three fields fixes their order, on which the comparison of JSON text below
      // relies, and leaves out any others.
      const next = { epoch, primary_device_id, status };
      if (JSON.stringify(known[storeId]) === JSON.stringify(next)) return;
      const changed = { ...known, [storeId]: next };
      await writeFileSafely(this.#file, JSON.stringify(changed));
      // Changed only after the file is written. If writing fails, memory keeps the old entry, and
      // the same write isn't skipped next time.
      this.#known = changed;
    });
  }

  async #load(): Promise<Authorities> {
    try {
      return JSON.parse(await readFile(this.#file, 'utf8'));
    } catch (error) {
      // No file yet means that no store is known, which is not an error.
      if (isMissingFile(error)) return {};
      throw new Error(
        'This computer cannot read who keeps your books (authority.json is damaged). Connect to the internet to open them.',
      );
    }
  }

  /** Puts a broken file aside for whoever wants to know; the control service has just said it all again. */
  async #setAside(error: unknown): Promise<Authorities> {
    const aside = `${this.#file}.invalid-${Date.now()}`;
    console.error(`${messageOf(error)} It was set aside as ${aside}.`);
    await move(this.#file, aside);
    return {};
  }
}
