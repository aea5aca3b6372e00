import type { Platform, UpdateLog, Updater } from '../platform/platform';

export const FIRST_CHECK = 60_000;
export const CHECK_EVERY = 4 * 60 * 60_000;

interface DesktopUpdatesOptions {
  platform: Pick<Platform, 'openUpdater'>;
  log: UpdateLog;
  onDownloaded(version: string): void;
}

/** Has the platform look for newer versions, where it can install them. */
export class DesktopUpdates {
  readonly #options: DesktopUpdatesOptions;
  #updater: Updater | null = null;

  constructor(options: DesktopUpdatesOptions) {
    this.#options = options;
  }

  async start(firstCheck = FIRST_CHECK): Promise<void> {
    const { platform, log, onDownloaded } = this.#options;
    const updater = await platform.openUpdater(log).catch(error => {
      log('error', error);
      return null;
    });
    if (!updater) return;
    this.#updater = updater;
    updater.on('downloaded', onDownloaded);
    setTimeout(() => {
      void updater.check();
      setInterval(() => void updater.check(), CHECK_EVERY);
    }, firstCheck);
  }

  /** Has the new version open after the end that is under way, in which everything was saved and backed up. */
  restart(): void {
    this.#updater?.openAgain();
  }
}
