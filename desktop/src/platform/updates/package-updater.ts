import { createHash, createPublicKey, type KeyObject } from 'node:crypto';
import { EventEmitter } from 'node:events';
import { createWriteStream } from 'node:fs';
import { join } from 'node:path';
import { pipeline } from 'node:stream/promises';
import { discard } from '@zarvo/service/held-files';
import { requestJson } from '@zarvo/service/http-client';
import type { UpdateLog, Updater, UpdaterEvents } from '../platform';
import { type Installation, isNewer } from './installation';
import { isSigned, type Release, type SignedRelease, SYSTEM } from './release.mjs';

const FEED_TIMEOUT_MS = 30_000;
/** Enough for some fifty megabytes on a slow line, and less than lies between two checks. */
const DOWNLOAD_TIMEOUT_MS = 2 * 60 * 60_000;
const DOWNLOAD = 'update.download';

export interface PackageUpdaterOptions {
  installation: Installation;
  /** The folder on the web that holds the packages and a signed record for each system. */
  feed: string;
  publicKey: string;
  log: UpdateLog;
}

/** Puts newer versions beside the running one. What runs stays as it is until the application has ended. */
export class PackageUpdater extends EventEmitter<UpdaterEvents> implements Updater {
  readonly #installation: Installation;
  readonly #feed: URL;
  readonly #publicKey: KeyObject;
  readonly #log: UpdateLog;
  #downloaded: string | null = null;
  #opensAgain = false;

  constructor({ installation, feed, publicKey, log }: PackageUpdaterOptions) {
    super();
    this.#installation = installation;
    this.#feed = new URL(feed.endsWith('/') ? feed : `${feed}/`);
    this.#publicKey = createPublicKey(publicKey);
    this.#log = log;
  }

  async check(): Promise<void> {
    try {
      const release = await this.#newestRelease();
      const newest = this.#downloaded ?? this.#installation.running;
      if (!isNewer(release.version, newest)) {
        this.#log('info', `Zarvo ${newest} is the newest version`);
        return;
      }
      // An earlier run may have downloaded this version and ended without a chance to switch to it.
      if (!this.#installation.has(release.version)) await this.#download(release);
      this.#downloaded = release.version;
      this.#log('info', `Zarvo ${release.version} has downloaded`);
      this.emit('downloaded', release.version);
    } catch (error) {
      this.#log('error', error);
    }
  }

  openAgain(): void {
    this.#opensAgain = true;
  }

  /** Installs what has downloaded, once everything else of the application has ended. */
  async end(): Promise<void> {
    if (!this.#downloaded) return;
    try {
      await this.#installation.switchTo(this.#downloaded);
      if (this.#opensAgain) await this.#installation.open();
    } catch (error) {
      this.#log('error', error);
    }
  }

  async #newestRelease(): Promise<Release> {
    const { href } = new URL(`${SYSTEM}.json`, this.#feed);
    const release = await requestJson<SignedRelease | null>(href, { timeoutMs: FEED_TIMEOUT_MS });
    if (!release || !isSigned(release, this.#publicKey)) throw new Error(`${href} is not signed by Zarvo`);
    if (release.system !== SYSTEM) throw new Error(`${href} tells of ${release.system}`);
    return release;
  }

  async #download({ version, file, size, sha256 }: Release): Promise<void> {
    const archive = join(this.#installation.folder, DOWNLOAD);
    const hash = createHash('sha256');
    let received = 0;
    async function* checked(chunks: AsyncIterable<Uint8Array>) {
      for await (const chunk of chunks) {
        received += chunk.length;
        if (received > size) break;
        hash.update(chunk);
        yield chunk;
      }
    }
    try {
      const answer = await fetch(new URL(file, this.#feed), {
        signal: AbortSignal.timeout(DOWNLOAD_TIMEOUT_MS),
      });
      if (!answer.ok || !answer.body) throw new Error(`${answer.url} answers ${answer.status}`);
      await pipeline(answer.body, checked, createWriteStream(archive));
      if (received !== size || hash.digest('hex') !== sha256) {
        throw new Error(`${answer.url} is not the file that was signed`);
      }
      await this.#installation.add(version, DOWNLOAD);
    } finally {
      await discard(archive);
    }
  }
}
