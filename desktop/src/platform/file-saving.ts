import { writeFile } from 'node:fs/promises';
import { remove } from '@zarvo/service/held-files';
import { SerialQueue } from '@zarvo/service/serial-queue';
import type { Protocol } from 'devtools-protocol';
import type { Host } from './host';
import type { ProtocolSession } from './protocol';

/**
 * Saves files through the system's save dialog, which a browser shows for its downloads. The download itself is empty:
 * of one that fails the browser says no more than of one that the user cancelled, so this process writes the file.
 */
export class FileSaving {
  readonly #browser: ProtocolSession;
  readonly #host: Host;
  /** Lets one dialog show at a time: a download can't tell whose it is. */
  readonly #queue = new SerialQueue();

  constructor(browser: ProtocolSession, host: Host) {
    this.#browser = browser;
    this.#host = host;
  }

  async save(name: string, data: Buffer, type: string): Promise<string | null> {
    const path = await this.#queue.run(() => this.#choosePath(name, type));
    if (path === null) return null;
    // The downloaded file goes first: Windows opens what came as a download in protected view, and overwriting keeps
    // that mark.
    await remove(path);
    await writeFile(path, data);
    return path;
  }

  async #choosePath(name: string, type: string): Promise<string | null> {
    const ended = this.#nextDownload();
    await this.#host.call('download', name, type);
    const { state, filePath } = await ended;
    return state === 'completed' ? (filePath ?? null) : null;
  }

  #nextDownload(): Promise<Protocol.Browser.DownloadProgressEvent> {
    return new Promise(resolve => {
      const begin = (download: Protocol.Browser.DownloadWillBeginEvent): void => {
        if (download.frameId !== this.#host.targetId) return;
        this.#browser.off('Browser.downloadWillBegin', begin);
        const progress = (event: Protocol.Browser.DownloadProgressEvent): void => {
          if (event.guid !== download.guid || event.state === 'inProgress') return;
          this.#browser.off('Browser.downloadProgress', progress);
          resolve(event);
        };
        this.#browser.on('Browser.downloadProgress', progress);
      };
      this.#browser.on('Browser.downloadWillBegin', begin);
    });
  }
}
