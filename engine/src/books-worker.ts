/*
 * Runs in a worker thread: opens the books file and hands `serveThread` the functions that answer
 * requests on it. A GET goes to the read routes of the areas, any other method to the one
 * `Writer`. Reads and writes share one database connection, and `tables` tells from its change
 * counter whether anything was really written.
 */
import { workerData } from 'node:worker_threads';
import { followTables, value } from '@zarvo/service/database';
import { routeFinder } from '@zarvo/service/routes';
import { AREAS } from './areas';
import { openBooks } from './books-file';
import { online } from './outside/online';
import { Writer } from './process/writer';
import { JournalFolding } from './threads/journal-folding';
import { serveThread } from './threads/serve-thread';
import type { ThreadBooks } from './threads/thread-message';

// The one connection that writes. It also reads what only it can know, such as the unlocks of the admin PIN.

serveThread(() => {
  const { file, access }: ThreadBooks = workerData;
  const database = openBooks(file);
  const use = followTables(database);
  let changes = 0;
  const now = () => new Date();
  const services = online(access);
  const writes = AREAS.flatMap(area => area.writes ?? []);
  const writer = new Writer({ database, routes: writes, now, online: services });
  const journal = new JournalFolding(database);
  const reads = AREAS.flatMap(area => area.reads ?? []);
  const findRead = routeFinder(reads);

  return {
    forWriter: [...writes, ...reads.filter(({ endpoint }) => endpoint.asksWriter)].map(({ endpoint }) => {
      const { method, path, maxBodyBytes } = endpoint;
      return { method, path, maxBodyBytes };
    }),
    answer(request, paused) {
      // `finally` tells the journal after a refused write as well as after a successful one; a
      // refusal still reaches the caller.
      if (request.method !== 'GET') return writer.write(request, paused).finally(() => journal.saved());
      const { route, parameters } = findRead('GET', request.url);
      return route.answer(request, parameters, {
        database,
        now: now(),
        unlocks: writer.unlocks,
        online: services,
      });
    },
    tables() {
      const { written } = use.take();
      const before = changes;
      // SQLite counts the changed rows over the connection's whole life, so only the difference to
      // the last call matters: 12 and then 15 reports the tables, 15 again reports none.
      changes = Number(value(database, 'SELECT total_changes()'));
      // Statements that found no row to write have changed nothing.
      return changes === before ? [] : written;
    },
    close() {
      // Moves the write-ahead log into the database file and empties it, which needs the
      // connection still open.
      database.pragma('wal_checkpoint(TRUNCATE)');
      database.close();
    },
  };
});
