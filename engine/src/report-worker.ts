/*
 * Answers reads on a thread of its own, from a read-only connection to the books named in the
 * worker's data. The set-up function opens the file, checks its tables and gathers the read routes
 * of all areas; the object it returns is what `serveThread` works with from then on.
 */
import { dirname } from 'node:path';
import { workerData } from 'node:worker_threads';
import { followTables, openReadOnly } from '@zarvo/service/database';
import { noteDataFolder } from '@zarvo/service/disk-room';
import { routeFinder } from '@zarvo/service/routes';
import { AREAS } from './areas';
import { requireTables } from './backup/damage';
import { keepFigures } from './figures/kept-figures';
import { online } from './outside/online';
import { serveThread } from './threads/serve-thread';
import type { ThreadBooks } from './threads/thread-message';
import { Unlocks } from './writing/unlocks';

serveThread(() => {
  const { file, access }: ThreadBooks = workerData;
  noteDataFolder(dirname(file));
  const database = openReadOnly(file);
  requireTables(database);
  const use = followTables(database);
  const find = routeFinder(AREAS.flatMap(area => area.reads ?? []));
  // These unlocks belong to this thread and start out empty; they are not the writer's.
  const unlocks = new Unlocks();
  const services = online(access);

  return {
    forWriter: [],
    async answer(request) {
      const { route, parameters } = find('GET', request.url);
      // The time is taken anew for each request, since the thread outlives a single answer.
      return route.answer(request, parameters, { database, now: new Date(), unlocks, online: services });
    },
    tables: () => use.take().read,
    changed: keepFigures(database),
    close: () => database.close(),
  };
});
