import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { type ControlStore, listStores } from '@zarvo/native-contract/control/stores';
import { OWN_COMPANIES_FILE, type OwnCompanies } from '@zarvo/native-contract/own-companies';
import { remove } from '@zarvo/service/held-files';
import { RequestFailure } from '@zarvo/service/request-failure';
import { writeFileSafely } from '@zarvo/service/safe-file';
import { SerialQueue } from '@zarvo/service/serial-queue';
import { readJson } from '@zarvo/values/read-json';
import { isRecord } from '@zarvo/values/record';
import type { DesktopHost } from '../host/desktop-host';

/**
 * How often the list is asked for anew: this computer may be removed from a company while another one's books are open.
 */
const REFRESH_EVERY_MS = 300_000;

/** Tells the engines which companies the signed-in account owns, and so which other books they may read. */
export class OwnCompaniesFile {
  readonly #host: Pick<DesktopHost, 'booksFolder' | 'control'>;
  readonly #changes = new SerialQueue();
  #account = '';
  #timer: NodeJS.Timeout | null = null;

  constructor(host: Pick<DesktopHost, 'booksFolder' | 'control'>) {
    this.#host = host;
  }

  /**
   * Begins to keep the list for an account, before its first books open: what the file says of another account must be
   * gone by then.
   */
  begin(account: string): Promise<void> {
    this.#timer ??= setInterval(() => void this.refresh(), REFRESH_EVERY_MS).unref();
    return this.#changes.run(async () => {
      this.#account = account;
      if ((await this.#read())?.account !== account) await remove(this.#file);
    });
  }

  /** Asks for the list anew. Without the network, the companies last heard of stay. */
  async refresh(): Promise<void> {
    const account = this.#account;
    if (!account) return;
    try {
      const { items } = await this.#host.control<{ items: ControlStore[] }>(listStores.path);
      const companies = items.filter(({ role }) => role === 'owner').map(({ store_id }) => store_id);
      await this.#changes.run(() => this.#write({ account, companies }));
    } catch (error) {
      if (!(error instanceof RequestFailure)) console.error(error);
    }
  }

  async #write(own: OwnCompanies): Promise<void> {
    // Somebody else may have signed in while the service was asked.
    if (own.account !== this.#account) return;
    const text = JSON.stringify(own);
    if (text !== JSON.stringify(await this.#read())) await writeFileSafely(this.#file, text);
  }

  get #file(): string {
    return join(this.#host.booksFolder, OWN_COMPANIES_FILE);
  }

  async #read(): Promise<Record<string, unknown> | null> {
    const known = readJson(await readFile(this.#file, 'utf8').catch(() => ''));
    return isRecord(known) ? known : null;
  }
}
