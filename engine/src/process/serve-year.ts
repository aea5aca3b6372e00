import { timingSafeEqual } from 'node:crypto';
import { availableParallelism } from 'node:os';
import { join } from 'node:path';
import { followCompanyGstin } from '@zarvo/native-contract/books/company/company';
import { headerOf, RELAY_JOB_HEADER, RUNTIME_SECRET_HEADER } from '@zarvo/native-contract/headers';
import { OLDER_BOOKS } from '@zarvo/native-contract/older-books';
import { DEVELOPMENT_PAGE_ORIGIN, PAGE_ORIGIN } from '@zarvo/native-contract/page-origin';
import { lockFolder } from '@zarvo/service/folder-lock';
import { type HttpRequest, pathOf } from '@zarvo/service/http-message';
import { startHttpServer } from '@zarvo/service/http-server';
import { watchParent } from '@zarvo/service/parent-watch';
import { Refusal } from '@zarvo/service/refusal';
import { pathSegments, routeFinder } from '@zarvo/service/routes';
import { startBackups } from '../backup/start-backups';
import { mustBeLifted, readableBooks } from '../books-file';
import { isDraftTable } from '../entry-drafts/drafts';
import { deviceAccess, type ManagedConfig } from '../outside/managed-config';
import { WriteGate } from '../outside/write-gate';
import { Books } from './books';
import { encodeForRelay } from './relay-encoding';
import { type RuntimeContext, runtimeRoutes } from './runtime-routes';
import { watchLastYear } from './watch-last-year';

/** An engine that lost its desktop process ends by itself a few seconds later. */
const LOCK_PATIENCE_MS = 20_000;
/** For each of three steps; the desktop process kills an engine that takes longer than 45 s. */
const CLOSE_PATIENCE_MS = 12_000;
/**
 * Pages ask for a long report in three parts, and often for all items beside it. Where that would share a processor's
 * core with the page itself, a fourth reader is only more memory.
 */
const READERS = availableParallelism() > 4 ? 4 : 3;

/** Serves one year until it is told to stop, or until the process that started it is gone. */
export async function serveYear(config: ManagedConfig): Promise<void> {
  // Ctrl+C in a terminal, and its end, reach every process there; the desktop's still asks for a last backup before it
  // ends this.
  for (const signal of ['SIGINT', 'SIGHUP']) process.on(signal, () => undefined);
  const lock = await lockFolder(config.data_dir, LOCK_PATIENCE_MS);
  const isWritable = config.role === 'primary';
  if (mustBeLifted(booksFile(config), isWritable)) {
    lock.release();
    process.exit(OLDER_BOOKS);
  }
  const gate = new WriteGate({
    role: config.role,
    deviceId: config.device_id,
    epoch: config.epoch,
  });
  const books = new Books({
    file: isWritable ? booksFile(config) : readableBooks(booksFile(config)),
    access: deviceAccess(config),
    isWritable,
    readers: READERS,
    gate,
    changed: tables => backups?.changed(tables.every(isDraftTable) ? 'drafts' : 'books'),
  });
  await books.open();
  const backups = isWritable ? await startBackups(config, booksFile(config), gate) : null;
  const lastYear = isWritable ? watchLastYear(booksFile(config), { gate, books }) : null;

  let isEnding = false;
  const shutDown = async () => {
    if (isEnding) return;
    isEnding = true;
    gate.freeze();
    backups?.close();
    lastYear?.end();
    await books.close(CLOSE_PATIENCE_MS);
    lock.release();
    process.exit(0);
  };
  process.on('SIGTERM', () => void shutDown());
  watchParent(() => void shutDown());
  const context: RuntimeContext = { config, gate, books, backups, lastYear, shutDown: () => void shutDown() };
  const findRuntimeRoute = routeFinder(runtimeRoutes);

  const listen = (port: number) =>
    startHttpServer({
      host: config.host,
      port,
      origins: [PAGE_ORIGIN, DEVELOPMENT_PAGE_ORIGIN],
      admit: request => {
        checkSecret(request, config.runtime_secret);
        if (!isForProcess(request)) {
          return {
            maxBodyBytes: books.maxBodyBytes(request),
            answer: async () => encodeForRelay(request, await books.answer(request)),
          };
        }
        const { route, parameters } = findRuntimeRoute(request.method, request.url);
        return {
          maxBodyBytes: route.endpoint.maxBodyBytes,
          answer: () => route.answer(request, parameters, context),
        };
      },
      failed: (error, request) => console.error(`${request.method} ${pathOf(request.url)}:`, error),
    });
  const { port } = await listen(config.port).catch(error => {
    // It was free when the desktop process looked for one; another program was quicker than this start.
    if (error.code === 'EADDRINUSE') return listen(0);
    throw error;
  });
  if (port !== config.port) console.log(JSON.stringify({ port }));
  if (isWritable) void followGstin(books);
}

/** Another year may have had it corrected. Where the control service isn't reached, the next opening asks again. */
async function followGstin(books: Books): Promise<void> {
  const { method, path: url } = followCompanyGstin;
  const request = { method, url, headers: {}, body: new Uint8Array(), caller: '' };
  await books.answer(request).catch(() => undefined);
}

function checkSecret({ headers }: HttpRequest, secret: string): void {
  const expected = Buffer.from(secret);
  const given = Buffer.from(headerOf(headers, RUNTIME_SECRET_HEADER) ?? '');
  if (given.length === expected.length && timingSafeEqual(given, expected)) return;
  throw new Refusal(401, 'This tab has lost its books. Reload it.');
}

/** Steering this process is the desktop's business; other devices may ask for its version, to see how quick it is. */
function isForProcess({ url, headers }: HttpRequest): boolean {
  const [, , product, area] = pathSegments(url);
  if (product !== 'zarvo') return false;
  if (area === 'runtime' && headerOf(headers, RELAY_JOB_HEADER) !== undefined) {
    throw new Refusal(403, 'Only the main device can do this.');
  }
  return area === 'runtime' || area === 'version';
}

function booksFile(config: ManagedConfig): string {
  return join(config.data_dir, 'data.db');
}
