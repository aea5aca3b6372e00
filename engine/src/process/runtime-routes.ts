/*
 * Answers the requests by which a running engine is watched and steered: its state, the pausing of
 * writes, news of changes, backups and its end. Each route ties an endpoint of the contract to a
 * short function, and these share one RuntimeContext instead of keeping state of their own.
 */
import {
  awaitChanges,
  backUpBooks,
  freezeBooks,
  readBackupStatus,
  readBuild,
  readRuntimeStatus,
  shutDownEngine,
  tellAuthority,
} from '@zarvo/native-contract/runtime';
import { emptyAnswer } from '@zarvo/service/http-message';
import { Refusal } from '@zarvo/service/refusal';
import { Reply, type Route, route } from '@zarvo/service/routes';
import { pause } from '@zarvo/values/pause';

import type { BackupKeeper } from '../backup/backup-keeper';
import { BUILD } from '../outside/build';
import type { ManagedConfig } from '../outside/managed-config';
import type { WriteGate } from '../outside/write-gate';

import type { Books } from './books';
import type { LastYearWatch } from './watch-last-year';

export interface RuntimeContext {
  config: ManagedConfig;
  gate: WriteGate;
  books: Books;
  /** None for a read-only copy. */
  backups: BackupKeeper | null;
  lastYear: LastYearWatch | null;
  /**
   * Only starts the ending, so the route that calls it doesn't wait for the books to close.
   */
  shutDown(): void;
}

/** The desktop process gives up a question after 20 s. */
const NEWS_WAIT_MS = 15_000;
const GATHER_MS = 100;

/** Answered by the main thread, which never waits for the books. */
export const runtimeRoutes: Route<RuntimeContext>[] = [
  route(readRuntimeStatus, ({ context: { config, gate, lastYear } }) => ({
    ready: true,
    store_id: config.store_id,
    device_id: config.device_id,
    epoch: config.epoch,
    ...gate.state,
    needed_year: lastYear?.neededYear ?? '',
  })),
  route(tellAuthority, ({ body, context: { config, gate, backups } }) => {
    gate.hear(body);
    const isLost = 'authority' in body && body.authority.without_backup?.includes(config.ledger_id);
    if (isLost) backups?.lost();
  }),
  route(awaitChanges, async ({ query, context }) => {
    const { changes } = context.books;
    // At worst 15 s pass here and 100 ms below, which stays under the 20 s after which the
    // question is given up.
    if (!(await changes.next(query.since, NEWS_WAIT_MS))) return new Reply(emptyAnswer());
    // The answer to the save goes first, and often another change follows at once.
    await pause(GATHER_MS);
    return (await changes.next(query.since, 0)) ?? new Reply(emptyAnswer());
  }),
  route(freezeBooks, async ({ context }) => {
    // Freezing comes first, since writesEnded waits just for the writes under way when it is
    // called. One that fails counts as ended too.
    context.gate.freeze();
    await context.books.writesEnded();
  }),
  route(shutDownEngine, ({ context }) => context.shutDown()),
  route(backUpBooks, ({ body, context: { backups } }) => {
    if (!backups) throw new Refusal(405, 'A read-only copy has nothing to back up.');
    return backups.backUp(body.kind);
  }),
  route(readBackupStatus, ({ context: { backups } }) => backups?.status ?? NOTHING_TO_BACK_UP),
  route(readBuild, () => BUILD),
];

/**
 * Can stand below the routes, as it is read only when a request comes.
 */
const NOTHING_TO_BACK_UP = {
  unavailable: true,
  backing_up: false,
  dirty: false,
  assumed: false,
  failures: 0,
  last_error: '',
  dirty_since: '',
  next_at: '',
  last_at: '',
};
