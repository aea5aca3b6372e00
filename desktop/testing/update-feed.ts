/*
 * Runs an HTTP server on a free local port that hands out a signed release record and the archive
 * it describes. A test opens the feed, offers a version, and gives the feed's address and public
 * key to what it tests. It must be opened within a running test, whose end closes the server.
 */
import { generateKeyPairSync } from 'node:crypto';
import { once } from 'node:events';
import { createServer, type ServerResponse } from 'node:http';
import { onTestFinished } from 'vitest';
import { type SignedRelease, SYSTEM, signRelease } from '../src/platform/updates/release.mjs';

export function makeKeys() {
  const { privateKey, publicKey } = generateKeyPairSync('ed25519');
  return { privateKey, publicKey: publicKey.export({ type: 'spki', format: 'pem' }).toString() };
}

/** Serves packages and the record of the newest one, as their makers would. */
export class UpdateFeed {
  readonly #keys = makeKeys();
  release: SignedRelease | null = null;
  archive: Buffer = Buffer.alloc(0);
  downloads = 0;
  /** How the archive is sent; a line that breaks sends less of it. */
  send = (response: ServerResponse): void => void response.end(this.archive);
  url = '';

  static async open(): Promise<UpdateFeed> {
    const feed = new UpdateFeed();
    const server = createServer((request, response) => {
      if (request.url === `/${SYSTEM}.json`) {
        // Until something is offered, the answer is the JSON text `null`.
        response.end(JSON.stringify(feed.release));
        return;
      }
      feed.downloads += 1;
      // The full length is announced even if `send` sends less, which lets the receiver notice a
      // broken download.
      response.setHeader('content-length', feed.archive.length);
      feed.send(response);
    }).listen(0, '127.0.0.1');
    await once(server, 'listening');
    onTestFinished(() => {
      server.close();
      // close() alone would leave a half-sent answer's connection open.
      server.closeAllConnections();
    });
    const address = server.address();
    feed.url = `http://127.0.0.1:${typeof address === 'object' ? address?.port : ''}`;
    return feed;
  }

  get publicKey(): string {
    return this.#keys.publicKey;
  }

  /**
   * Signing with a key from another makeKeys() gives a release that doesn't match this feed's
   * publicKey.
   */
  offer(version: string, archive: Buffer, { privateKey } = this.#keys): void {
    this.archive = archive;
    this.release = signRelease({ version, file: 'zarvo.tar.gz', archive }, privateKey);
  }
}
