import { type ControlStore, listStores } from '@zarvo/native-contract/control/stores';
import { checkAuthority } from '@zarvo/native-runtime/authority-check';
import { readEngineStatus } from '@zarvo/native-runtime/engine-calls';
import type { Year } from '@zarvo/native-runtime/native-host';
import { ownAuthority } from '@zarvo/native-runtime/store-calls';
import type { DesktopHost } from '../host/desktop-host';
import type { OpenYears } from './open-years';
import { isEdited, keyFor, type SessionEntry } from './session-entry';

interface AuthorityWatchOptions {
  host: DesktopHost;
  years: OpenYears;
  everyMs: number;
  /** A year of each company that this computer has to do with, whether it is open or not. */
  known(): readonly Year[];
  changed(storeId: string): Promise<void>;
  unhealthy(entry: SessionEntry): Promise<void>;
  /** A year isn't open here that another device edits through this one, or that a later year needs. */
  missing(year: Year): Promise<void>;
  failed(error: unknown): void;
}

/** A missing year that can't be opened is tried again after this: each try holds up this computer's own tabs. */
const MISSING_AGAIN_AFTER_MS = 60_000;

/** Looks regularly whether this computer still is the main device of the stores that it edits. */
export class AuthorityWatch {
  readonly #options: AuthorityWatchOptions;
  readonly #checking = new Set<string>();
  /** When to look again at a company of which no year is open here, or to try such a year again. */
  readonly #missingAgainAt = new Map<string, number>();
  #timer: NodeJS.Timeout | null = null;

  constructor(options: AuthorityWatchOptions) {
    this.#options = options;
  }

  start(): void {
    this.#timer = setInterval(() => this.check(), this.#options.everyMs);
    this.#timer.unref();
  }

  stop(): void {
    if (this.#timer) clearInterval(this.#timer);
    this.#timer = null;
  }

  /** Looks at once, for when something is known to have changed. */
  check(): void {
    if (!this.#timer) return;
    for (const storeId of new Set(this.#options.years.edited.map(({ session }) => session.storeId))) {
      if (!this.#checking.has(storeId)) void this.#checkStore(storeId);
    }
    this.#serveOthers().catch(this.#options.failed);
  }

  /**
   * Opens a year of each company that has none open here, where this is its main device and it has others: without a
   * main device at work, these never get as far as asking for a year.
   */
  async #serveOthers(): Promise<void> {
    const { host, years, known, missing } = this.#options;
    const own: Year[] = [];
    for (const year of known()) {
      const { storeId } = year;
      if (years.ofStore(storeId).some(isEdited) || !this.#isDue(storeId)) continue;
      if (await ownAuthority(host, storeId)) own.push(year);
    }
    if (!own.length) return;
    // Without the service nobody else gets here anyway.
    const listed = await host.control<{ items: ControlStore[] }>(listStores.path).catch(() => null);
    for (const year of own) {
      const store = listed?.items.find(({ store_id }) => store_id === year.storeId);
      if (this.#timer && store && hasOtherDevices(store)) await missing(year);
    }
  }

  /** Whether to try now; the next try then waits for its time. */
  #isDue(key: string): boolean {
    const now = performance.now();
    if (now < (this.#missingAgainAt.get(key) ?? 0)) return false;
    this.#missingAgainAt.set(key, now + MISSING_AGAIN_AFTER_MS);
    return true;
  }

  async #checkStore(storeId: string): Promise<void> {
    const { host, years, changed, unhealthy, missing, failed } = this.#options;
    this.#checking.add(storeId);
    try {
      const authority = await checkAuthority({
        host,
        storeId,
        // Once the watch has stopped there is nothing left to renew a lease for.
        years: () => (this.#timer ? years.ofStore(storeId).filter(isEdited) : []),
        changed: () => changed(storeId),
        unhealthy,
      });
      if (!authority) return;
      const needed = await neededYears(years.ofStore(storeId).filter(isEdited));
      for (const ledgerId of new Set([...(authority.open_elsewhere ?? []), ...needed])) {
        const year = { storeId, ledgerId };
        const key = keyFor({ ...year, mode: 'local' });
        if (years.find(key) || !this.#isDue(key)) continue;
        // Nobody waits for the year to open: a large one takes a while, and the lease of all others doesn't wait.
        missing(year).catch(failed);
      }
    } catch (error) {
      failed(error);
    } finally {
      this.#checking.delete(storeId);
    }
  }
}

function hasOtherDevices({ devices, authority }: ControlStore): boolean {
  return devices.some(({ device_id, revoked }) => !revoked && device_id !== authority.primary_device_id);
}

async function neededYears(edited: readonly SessionEntry[]): Promise<string[]> {
  const statuses = await Promise.all(edited.map(({ host }) => readEngineStatus(host).catch(() => null)));
  return statuses.flatMap(status => status?.needed_year || []);
}
