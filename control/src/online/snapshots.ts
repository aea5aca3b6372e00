import { randomBytes } from 'node:crypto';
import { mkdir } from 'node:fs/promises';
import { join } from 'node:path';
import { NEWER_BOOKS } from '@zarvo/native-contract/older-books';
import type { SnapshotState } from '@zarvo/native-contract/online/online';
import { ENGINE_WAITS, type EngineProcess } from '@zarvo/native-runtime/engine-process';
import type { EngineProgram } from '@zarvo/native-runtime/engine-program';
import { launchEngine } from '@zarvo/native-runtime/launch-engine';
import type { RunningEngine } from '@zarvo/native-runtime/native-host';
import { discard } from '@zarvo/service/held-files';
import { Refusal } from '@zarvo/service/refusal';
import { messageOf } from '@zarvo/values/message-of';
import type { SignIn } from '../accounts/tokens';
import { DAMAGED_BACKUP, readPageList } from '../backups/pages';
import { putTogether } from '../backups/put-together';
import type { Control } from '../control';
import { newId } from '../secrets';
import { inSteps } from '../steps';
import type { ReadableBackup } from './readable-books';

interface SnapshotsOptions {
  control: Control;
  /** Where the control service is reached; a reader's engine has nothing to ask of it. */
  controlUrl: string;
  program: EngineProgram;
  /** How many backups are open at once, each with an engine of its own. */
  mostOpen?: number;
  idleMs?: number;
}

type Progress = Pick<SnapshotState, 'state' | 'done' | 'total' | 'error'>;

interface OpenSnapshot {
  progress: Progress;
  /** Settles once the backup is ready or has failed. */
  opening: Promise<void>;
  engine: EngineProcess | null;
  /** When each reader, by his sign-in, last asked for something. */
  uses: Map<string, { account: string; at: number }>;
  /** How many requests are being answered. */
  readers: number;
}

const MINUTE_MS = 60_000;
/** Another reader takes the place of one who hasn't asked for anything so long, and he himself at once. */
const GIVES_WAY_AFTER_MS = 2 * MINUTE_MS;

/** Keeps an engine over each backup that somebody reads, so that a long report holds up nobody else. */
export class Snapshots {
  readonly #options: Required<SnapshotsOptions>;
  readonly #open = new Map<string, OpenSnapshot>();
  readonly #closing = new Set<Promise<void>>();
  readonly #idleCheck: NodeJS.Timeout;
  #isClosed = false;

  constructor(options: SnapshotsOptions) {
    this.#options = { mostOpen: 4, idleMs: 15 * MINUTE_MS, ...options };
    this.#idleCheck = setInterval(() => this.closeIdle(), Math.min(MINUTE_MS, this.#options.idleMs));
    this.#idleCheck.unref();
  }

  /** Begins to open the backup where nobody reads it yet; one that failed only when it's asked for `again`. */
  progress(backup: ReadableBackup, reader: SignIn, again = false): Progress {
    const known = this.#open.get(backup.id);
    if (known?.progress.state === 'failed' && again) this.#open.delete(backup.id);
    return this.#snapshot(backup, reader).progress;
  }

  /** Calls the engine of a backup, which is started again after a pause. */
  async read<Answer>(
    backup: ReadableBackup,
    reader: SignIn,
    call: (engine: RunningEngine) => Promise<Answer>,
  ): Promise<Answer> {
    const snapshot = this.#snapshot(backup, reader);
    snapshot.readers += 1;
    try {
      await snapshot.opening;
      if (!snapshot.engine) throw new Refusal(503, snapshot.progress.error);
      return await call(snapshot.engine.engine);
    } finally {
      snapshot.readers -= 1;
      this.#noteUse(snapshot, reader);
    }
  }

  closeIdle(): void {
    for (const [id, snapshot] of this.#open) {
      if (this.#isStill(snapshot) && this.#now() - lastUse(snapshot) >= this.#options.idleMs) {
        this.#end(id, snapshot);
      }
    }
  }

  async close(): Promise<void> {
    this.#isClosed = true;
    clearInterval(this.#idleCheck);
    for (const [id, snapshot] of this.#open) this.#end(id, snapshot);
    await Promise.all(this.#closing);
  }

  #snapshot(backup: ReadableBackup, reader: SignIn): OpenSnapshot {
    const known = this.#open.get(backup.id);
    if (known) {
      this.#noteUse(known, reader);
      return known;
    }
    if (this.#isClosed) throw new Refusal(503, 'Zarvo Online is being closed.');
    this.#makeRoom(reader);
    const progress: Progress = { state: 'downloading', done: 0, total: backup.source_size, error: '' };
    const snapshot: OpenSnapshot = {
      progress,
      opening: Promise.resolve(),
      engine: null,
      uses: new Map(),
      readers: 0,
    };
    this.#noteUse(snapshot, reader);
    snapshot.opening = this.#start(backup, snapshot);
    this.#open.set(backup.id, snapshot);
    return snapshot;
  }

  /**
   * Makes room for another backup where all places are taken. The reader's own earlier one gives way first, then one of
   * somebody who has several, whatever he does with them, and then one that nobody has read lately.
   */
  #makeRoom(reader: SignIn): void {
    // A backup that couldn't be opened takes no place: only its sentence is kept.
    const open = [...this.#open].filter(([, { progress }]) => progress.state !== 'failed');
    if (open.length < this.#options.mostOpen) return;
    open.sort(([, a], [, b]) => lastUse(a) - lastUse(b));
    const still = open.filter(
      ([, snapshot]) => this.#isStill(snapshot) && !this.#isReadByOthers(snapshot, reader),
    );
    const own = still.filter(([, { uses }]) => uses.has(reader.id));
    const placesOf = (account: string) =>
      open.filter(([, { uses }]) => [...uses.values()].some(use => use.account === account)).length;
    /** How many places its readers have; of several readers, the one with the fewest counts. */
    const placesOfReaders = ([, { uses }]: (typeof open)[number]) =>
      Math.min(...[...uses.values()].map(({ account }) => placesOf(account)));
    const spare = open
      .filter(snapshot => placesOfReaders(snapshot) > 1)
      .sort((a, b) => placesOfReaders(b) - placesOfReaders(a));
    const [longest] = [...own, ...spare, ...still];
    if (!longest) {
      throw new Refusal(503, 'All places are taken at the moment. Yours opens as soon as one is free.');
    }
    this.#end(...longest);
  }

  #noteUse({ uses }: OpenSnapshot, { id, account }: SignIn): void {
    uses.set(id, { account: account.id, at: this.#now() });
  }

  async #start(backup: ReadableBackup, snapshot: OpenSnapshot): Promise<void> {
    const { control, controlUrl, program } = this.#options;
    const { progress } = snapshot;
    const folder = join(control.scratch, `online-${newId()}`);
    try {
      // A place is free once its engine has ended.
      await Promise.all(this.#closing);
      const { store_id: store, ledger_id: ledger, page_list: list } = backup;
      const pageList = await inSteps(readPageList(control, { store, ledger, list }));
      const books = join(folder, 'books');
      await mkdir(books, { recursive: true });
      const whole = await putTogether(control, store, pageList, join(books, 'data.db'), bytes => {
        progress.done += bytes;
      });
      if (whole !== backup.sha256) throw new Refusal(409, DAMAGED_BACKUP);
      progress.state = 'starting';
      const engine = await launchEngine({
        program,
        waits: ENGINE_WAITS,
        root: folder,
        // The engine gets an identity that the service doesn't know: with these books nothing can be changed, here or
        // there.
        access: {
          control_url: controlUrl,
          store_id: backup.store_id,
          ledger_id: backup.ledger_id,
          device_id: 'online',
          device_secret: randomBytes(32).toString('base64url'),
          data_dir: books,
        },
        epoch: 0,
        writable: false,
        onStarted: process => {
          // The copy of the books goes with its engine, also after a failed start.
          void process.ended.then(() => this.#forget(backup.id, snapshot, folder));
          snapshot.engine = process;
        },
      });
      snapshot.engine = engine;
      progress.state = 'ready';
    } catch (error) {
      const started = snapshot.engine;
      snapshot.engine = null;
      progress.state = 'failed';
      progress.error = sentenceOf(error);
      if (started) await started.stop().catch(() => undefined);
      else this.#wait(discard(folder, { recursive: true }));
    }
  }

  /** Forgets a backup whose engine has ended, also by itself: the next request starts another one. */
  #forget(id: string, snapshot: OpenSnapshot, folder: string): void {
    if (this.#open.get(id) === snapshot && snapshot.progress.state === 'ready') this.#open.delete(id);
    this.#wait(discard(folder, { recursive: true }));
  }

  #end(id: string, snapshot: OpenSnapshot): void {
    this.#open.delete(id);
    this.#wait(snapshot.opening.then(() => snapshot.engine?.stop()));
  }

  #wait(work: Promise<unknown>): void {
    const closing: Promise<void> = work
      .catch(error => console.error('Closing a backup that was read failed:', error))
      .then(() => void this.#closing.delete(closing));
    this.#closing.add(closing);
  }

  #isStill({ readers, progress }: OpenSnapshot): boolean {
    return readers === 0 && progress.state !== 'downloading' && progress.state !== 'starting';
  }

  #isReadByOthers({ uses }: OpenSnapshot, reader: SignIn): boolean {
    return [...uses].some(([id, { at }]) => id !== reader.id && this.#now() - at < GIVES_WAY_AFTER_MS);
  }

  #now(): number {
    return this.#options.control.now();
  }
}

function lastUse({ uses }: OpenSnapshot): number {
  return Math.max(...[...uses.values()].map(({ at }) => at));
}

/** The sentence for the reader. A failure that has none is for those who run the service. */
function sentenceOf(error: unknown): string {
  if (error instanceof Refusal) return error.message;
  console.error('Opening a backup for a reader failed:', error);
  return messageOf(error).includes(NEWER_BOOKS)
    ? 'These books are of a newer version: whoever runs the service has to update it.'
    : 'The backup could not be opened.';
}
