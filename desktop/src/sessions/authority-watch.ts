import { checkAuthority } from '@zarvo/native-runtime/authority-check';
import type { DesktopHost } from '../host/desktop-host';
import type { OpenYears } from './open-years';
import { isEdited, type SessionEntry } from './session-entry';

interface AuthorityWatchOptions {
  host: DesktopHost;
  years: OpenYears;
  everyMs: number;
  changed(storeId: string): Promise<void>;
  unhealthy(entry: SessionEntry): Promise<void>;
  failed(error: unknown): void;
}

/** Looks regularly whether this computer still is the main device of the stores that it edits. */
export class AuthorityWatch {
  readonly #options: AuthorityWatchOptions;
  readonly #checking = new Set<string>();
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

  /** Looks at once, where something is known to have changed. */
  check(): void {
    if (!this.#timer) return;
    for (const storeId of new Set(this.#options.years.edited.map(({ session }) => session.storeId))) {
      if (!this.#checking.has(storeId)) void this.#checkStore(storeId);
    }
  }

  async #checkStore(storeId: string): Promise<void> {
    const { host, years, changed, unhealthy, failed } = this.#options;
    this.#checking.add(storeId);
    try {
      await checkAuthority({
        host,
        storeId,
        // Once the watch has stopped there is nothing left to renew a lease for.
        years: () => (this.#timer ? years.ofStore(storeId).filter(isEdited) : []),
        changed: () => changed(storeId),
        unhealthy,
      });
    } catch (error) {
      failed(error);
    } finally {
      this.#checking.delete(storeId);
    }
  }
}
